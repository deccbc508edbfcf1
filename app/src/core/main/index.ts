export { type Account, type AccountScope, creatorChanged } from './account.ts'
export type { BridgeHost } from './bridge-host.ts'
export {
  type ApiOptions,
  ApiRequestError,
  type ControlCenterClient,
  createControlCenterClient,
  isTransient,
  type Said,
} from './control-center-client.ts'
export { type Core, type CoreOptions, createCore, type Desktop, type MessageBox } from './core.ts'
export { creatorFileName } from './creator-file-name.ts'
export { dataFolderFault } from './data-folder.ts'
export { JsonFiles, type StoredJson } from './json-files.ts'
export { type LaunchProfile, resolveTavrinLaunchProfile } from './launch-profile.ts'
export {
  json,
  notFound,
  type OverlayAnswer,
  type OverlayHandler,
  OverlayRefusal,
  type OverlayRequest,
  OverlayRouter,
  type OverlaySource,
  parseRecord,
  type SourcePart,
  sourcePart,
} from './overlay-router.ts'
export { type ProtectedStorage, protectedStorage, secureStorageUnavailable } from './protected-storage.ts'
export type { ClosingTask, SavingTask } from './quit-order.ts'
export { Settings } from './settings.ts'
export type { StatusBoard, StatusFields } from './status-board.ts'
