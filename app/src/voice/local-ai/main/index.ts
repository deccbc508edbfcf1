export { readOwnResources } from './computer-check.ts'
export { type OwnerPreview, startOwnerPreview } from './owner-preview.ts'
