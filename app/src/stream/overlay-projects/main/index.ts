export type { OverlayProjectStore } from './overlay-project-store.ts'
export { startOverlayProjects } from './overlay-projects.ts'
