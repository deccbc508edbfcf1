export type { AccountScope } from './account.ts'
export { boundedBytes, boundedText } from './bounded-body.ts'
export { forThePage } from './bridge-host.ts'
export { ChildProgram, ChildPrograms, type ProgramExit } from './child-program.ts'
export {
  ApiRequestError,
  answered,
  confirmed,
  createControlCenterClient,
  isForeignPage,
  isTransient,
  mayBeDone,
  type Said,
} from './control-center-client.ts'
export { type Core, createCore } from './core.ts'
export { creatorFileName } from './creator-file-name.ts'
export { CreatorRecord, type CreatorRecordOptions, type StoredRecord } from './creator-record.ts'
export type { Desktop } from './desktop.ts'
export { type Host, helperProgram } from './host.ts'
export { JsonFiles, replaceFile, type StoredJson } from './json-files.ts'
export { endWith, type Launch } from './launch.ts'
export type { LaunchProfile } from './launch-profile.ts'
export { headOf, MediaFolder } from './media-folder.ts'
export { isOutOfRoom, noRoom } from './not-saved.ts'
export {
  json,
  notFound,
  type OverlayAnswer,
  OverlayRefusal,
  type OverlayRequest,
  OverlayRouter,
  type OverlaySource,
  parseRecord,
  type SourcePart,
  sourcePart,
} from './overlay-router.ts'
export type { ServiceClock } from './service-clock.ts'
export { creatorChanged } from './settings.ts'
export { sha256File } from './sha256-file.ts'
export type { StatusFields } from './status-board.ts'
export { windowsShell } from './windows-shell.ts'
