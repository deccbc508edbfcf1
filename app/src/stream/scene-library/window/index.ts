export { DesignPanel, type DesignParts } from './design-panel.ts'
export type { SceneLibraryOptions } from './library-options.ts'
export { addStarterPieces } from './scene-cards.ts'
export { SceneLibrary } from './scene-library.ts'
