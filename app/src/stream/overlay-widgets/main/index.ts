export { outputPage } from './output-pages.ts'
export { type OverlayWidgets, startOverlayWidgets } from './overlay-widgets.ts'
export { type LiveQuestion, studioConfig } from './studio-state-route.ts'
