export { creatorFolder } from './creator-folder.ts'
export { withStudioAsset } from './media-import.ts'
export type { OverlayProjectStore } from './overlay-project-store.ts'
export { type StudioMedia, startOverlayProjects, studioMedia } from './overlay-projects.ts'
