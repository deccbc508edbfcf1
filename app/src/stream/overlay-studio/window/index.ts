export type { CreatorBrand } from './creator-brand.ts'
export { mountCreatorBrand } from './mount-creator-brand.ts'
export { mountStudio, type Studio } from './mount-studio.ts'
export type { StudioCard, StudioTools } from './studio-card.ts'
