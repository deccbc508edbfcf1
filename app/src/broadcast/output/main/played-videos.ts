/*
 * Goes through every canvas of the plan's scenes and hides the layers whose ids match its media
 * from the `studio` library, leaving the plan's own snapshot as it was.
 */
import { normalizeBroadcastMedia } from '../../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'

/** The plan's projects without the videos that the output plays as scene media: each would be seen twice. */
export function withoutPlayedVideos({ scenes, snapshot }: BroadcastPlan): OverlayStudioConfig {
  let config = snapshot
  for (const { id, canvases } of scenes) {
    for (const { format, scene } of canvases) {
      const played = normalizeBroadcastMedia(scene.mediaLayers).filter(({ library }) => library === 'studio')
      if (played.length === 0) continue
      const layers = scene.formatLayouts[format].layers.map((layer) =>
        played.some(({ assetId }) => assetId === layer.id) ? { ...layer, visible: false } : layer,
      )
      // Builds on the result so far, so that changes to several scenes and formats add up. With
      // nothing played, the snapshot itself is returned.
      config = { ...config, ...withLayoutFields(config, id, format, { layers }) }
    }
  }
  return config
}
