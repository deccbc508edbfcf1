export type { EditedScene, SaveScene } from './layer-desk.ts'
export { BroadcastLayerPanel, type BroadcastLayerPanelOptions } from './layer-panel.ts'
export { BroadcastMediaPanel, type BroadcastMediaPanelOptions } from './media-panel.ts'
