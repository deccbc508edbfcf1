/*
 * Builds the mixer panel for the studio and feeds it through callbacks, so the panel reads the
 * current creator, devices and scenes at the moment it asks. Loading, renewing, applying and
 * saving go straight to the bridge. A change in the mixer goes back through the studio's
 * listeners, which redraw the page.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { normalizeBroadcastMedia } from '../../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioFormatLayout } from '../../../stream/overlay-projects/overlay-project.ts'
import type { devicesBridge } from '../../devices/bridge.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { findDevice } from '../../devices/device-inventory.ts'
import { MEDIA_CHANNEL } from '../../devices/mixer.ts'
import { BroadcastMixerPanel } from '../../devices/window/index.ts'
import { shownCaptures } from '../../readiness/shown-captures.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { StudioState } from './studio-state.ts'

export type SoundBridge = Pick<
  BridgeOf<typeof devicesBridge>,
  'broadcastMixer' | 'renewBroadcastMixer' | 'applyBroadcastMixer' | 'saveBroadcastMixer'
>

/** The films and songs of one format that viewers hear, by their channels in the mixer. None when they can't be read. */
function heardMedia({ mediaLayers }: OverlayStudioFormatLayout): [channel: string, name: string][] {
  try {
    const heard = normalizeBroadcastMedia(mediaLayers).filter(
      ({ visible, muted, volume }) => visible && !muted && volume > 0,
    )
    return heard.map(({ library, assetId, name }) => [`${MEDIA_CHANNEL}${library}:${assetId}`, name])
  } catch {
    // Only this format comes out empty; in dual mode the other canvas still lists what it plays.
    return []
  }
}

/** The Audio Mixer of what the studio puts on air next. */
export function createStudioMixer(studio: StudioState, bridge: SoundBridge, inputs: ReadyInputs): BroadcastMixerPanel {
  const layoutsOf = (scene: StudioState['scene']) =>
    scene ? canvasesOf(studio.now.mode).map((canvas) => scene.formatLayouts[canvas]) : []
  return new BroadcastMixerPanel({
    creator: () => studio.creator,
    inventory: () => studio.now.inventory,
    discover: () => inputs.refresh(),
    load: () => bridge.broadcastMixer(),
    renew: () => bridge.renewBroadcastMixer(),
    apply: (mixer) => bridge.applyBroadcastMixer(mixer),
    save: (mixer) => bridge.saveBroadcastMixer(mixer),
    displayRoles() {
      const { data, inventory } = studio.now
      // Covers the second prepared scene too, whereas `media` below looks at the chosen scene
      // alone.
      const scenes = data?.config.scenes.filter(({ id }) => studio.startSceneIds.includes(id)) ?? []
      const captures = scenes.flatMap(layoutsOf).flatMap(shownCaptures)
      // A screen that the inventory lacks stays in the list as undefined, so the result has one
      // entry per capture.
      return captures.map(({ deviceId }) => inventory && findDevice(inventory, 'display', deviceId)?.role)
    },
    // The map is keyed by channel: a song on both the landscape and the portrait canvas gives two
    // pairs but one entry, under the name read last.
    media: () => Array.from(new Map(layoutsOf(studio.scene).flatMap(heardMedia)), ([id, name]) => ({ id, name })),
    onChange: () => studio.changed.tellNow(),
  })
}
