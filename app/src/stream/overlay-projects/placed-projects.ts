import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { withLayoutFields } from './project-layout.ts'
import { canvasFormats } from './widget-placement.ts'
import { withAllPlaced, withNewcomersPlaced } from './widget-places.ts'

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

/** What is stored, with a box for everything that its projects show. */
export function placedProjects(stored: OverlayStudioConfig): OverlayStudioConfig {
  return withBoxes(stored, withAllPlaced)
}

/** Any stored value as the app works with it; an empty one gives what a new creator has. */
export function readProjects(stored: unknown): OverlayStudioConfig {
  return placedProjects(normalizeOverlayStudioConfig(stored))
}

/** What somebody has changed, with a box for everything that it switches on. */
export function changedProjects(config: OverlayStudioConfig): OverlayStudioConfig {
  return withBoxes(config, withNewcomersPlaced)
}
