import { record } from '../../base/core/normalize.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { withLayoutFields } from './project-layout.ts'
import { canvasFormats } from './widget-placement.ts'
import { earlierBreakPlaces, withAllPlaced, withNewcomersPlaced } from './widget-places.ts'

function withBoxes(config: OverlayStudioConfig, place: typeof withAllPlaced): OverlayStudioConfig {
  let placed = config
  for (const { id, formatLayouts } of config.scenes) {
    for (const format of canvasFormats) {
      const { widgets } = place(formatLayouts[format])
      if (widgets !== formatLayouts[format].widgets) {
        placed = { ...placed, ...withLayoutFields(placed, id, format, { widgets }) }
      }
    }
  }
  return placed
}

/**
 * Any stored value as the app works with it, with a box for everything that its projects show; an empty one gives what a
 * new creator has. `config`: the stored value, when it is normalized already.
 */
export function readProjects(stored: unknown, config = normalizeOverlayStudioConfig(stored)): OverlayStudioConfig {
  const isSaved = record(stored).scenes !== undefined
  return withBoxes(config, (layout) => withAllPlaced(layout, isSaved ? earlierBreakPlaces(layout) : undefined))
}

/** What somebody has changed, with a box for everything that it switches on. */
export function changedProjects(config: OverlayStudioConfig): OverlayStudioConfig {
  return withBoxes(config, withNewcomersPlaced)
}
