export { outputPage } from './output-pages.ts'
export { type OverlayWidgets, startOverlayWidgets } from './overlay-widgets.ts'
