export { type AccountScope, creatorChanged } from './account.ts'
export { ApiRequestError, createControlCenterClient, isTransient, type Said } from './control-center-client.ts'
export { type Core, createCore, type Desktop } from './core.ts'
export { creatorFileName } from './creator-file-name.ts'
export { dataFolderFault } from './data-folder.ts'
export { JsonFiles, type StoredJson } from './json-files.ts'
export { type LaunchProfile, resolveTavrinLaunchProfile } from './launch-profile.ts'
export {
  json,
  notFound,
  type OverlayAnswer,
  OverlayRefusal,
  type OverlayRequest,
  OverlayRouter,
  type OverlaySource,
  parseRecord,
  sourcePart,
} from './overlay-router.ts'
export type { StatusFields } from './status-board.ts'
