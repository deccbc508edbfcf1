import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { BroadcastPlan } from '../../devices/broadcast-plan.ts'

/**
 * Credits are first thought of at the end of a stream, when no edit reaches its copy any more. So their frame waits in
 * it, empty: whether names roll there, the page asks anew. What the creator has taken off a picture stays off it.
 */
export function withCreditsPlace(saved: OverlayStudioConfig, { scenes }: BroadcastPlan): OverlayStudioConfig {
  let config = saved
  for (const { id, canvases } of scenes) {
    for (const { format, scene } of canvases) {
      const layout = scene.formatLayouts[format]
      if (layout.hiddenWidgetIds.includes('credits')) continue
      config = { ...config, ...withLayoutFields(config, id, format, withWidgetShown(layout, 'credits', true)) }
    }
  }
  return config
}
