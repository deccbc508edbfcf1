export type { MixerDeskOptions } from './mixer-desk.ts'
export { BroadcastMixerPanel } from './mixer-panel.ts'
