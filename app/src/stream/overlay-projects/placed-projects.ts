import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { withLayoutFields } from './project-layout.ts'
import { canvasFormats } from './widget-placement.ts'
import { withAllPlaced } from './widget-places.ts'

/** The configuration with a box for everything that its projects show. */
export function placedProjects(config: OverlayStudioConfig): OverlayStudioConfig {
  let placed = config
  for (const { id, formatLayouts } of config.scenes) {
    for (const format of canvasFormats) {
      const { widgets } = withAllPlaced(formatLayouts[format])
      if (widgets !== formatLayouts[format].widgets) {
        placed = { ...placed, ...withLayoutFields(placed, id, format, { widgets }) }
      }
    }
  }
  return placed
}

/** Any stored value as the app works with it; an empty one gives what a new creator has. */
export function readProjects(stored: unknown): OverlayStudioConfig {
  return placedProjects(normalizeOverlayStudioConfig(stored))
}
