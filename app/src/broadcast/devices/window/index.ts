/*
 * Places the capture choices card in the studio, giving it the studio's editing state and a way to
 * list devices over the bridge. The mixer panel and its options type are passed on from here too.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { devicesBridge } from '../bridge.ts'
import { CaptureChoicesCard } from './capture-choices-card.ts'

export type { MixerDeskOptions } from './mixer-desk.ts'
export { BroadcastMixerPanel } from './mixer-panel.ts'

/** Lets a creator choose what a broadcast captures where they arrange the scene. */
export function mountCaptureChoices(
  { tools: { editing }, place }: Studio,
  bridge: Pick<BridgeOf<typeof devicesBridge>, 'listBroadcastDevices'>,
): void {
  place(() => new CaptureChoicesCard({ editing, discover: () => bridge.listBroadcastDevices() }), ['overlay-editor'], 4)
}
