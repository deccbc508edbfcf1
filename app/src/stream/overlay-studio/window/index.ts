export type { CreatorBrand } from './creator-brand.ts'
export { mountCreatorBrand } from './mount-creator-brand.ts'
export { mountStudio, type Studio } from './mount-studio.ts'
export { createOtherFormatNotice } from './other-format-notice.ts'
export { sharedPlaceNote } from './shared-place.ts'
export { createStudioBar } from './studio-bar.ts'
export {
  createProjectsGate,
  projectsOpen,
  type StudioCard,
  type StudioTools,
  sideBySide,
  stacked,
} from './studio-card.ts'
