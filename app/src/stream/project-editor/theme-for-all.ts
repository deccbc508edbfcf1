import { listText } from '../../base/core/counted.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withFields } from '../overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { designFields } from '../scene-library/library-designs.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import { sceneThemeName } from './scene-look.ts'

const MOST_NAMED = 3

function wears(
  { formatLayouts }: OverlayStudioScene,
  format: OverlayStudioCanvasFormat,
  theme: StreamDesignSettings,
): boolean {
  const { collection, primary, secondary } = normalizeStreamDesign(formatLayouts[format].design) ?? {}
  return collection === theme.collection && primary === theme.primary && secondary === theme.secondary
}

/** Viewers see a stream change its face when only one of its scenes has the new theme. Empty when all have it. */
export function notWornNote({ scenes, canvasFormat }: OverlayStudioConfig, theme: StreamDesignSettings): string {
  const bare = scenes.filter((scene) => !wears(scene, canvasFormat, theme)).map(({ name }) => name)
  if (bare.length === 0) return ''
  const named = bare.length > MOST_NAMED + 1 ? bare.slice(0, MOST_NAMED) : bare
  const more = bare.length - named.length
  const names = listText([...named, ...(more > 0 ? [`${more} more`] : [])])
  return `${names} ${bare.length === 1 ? "doesn't" : "don't"} wear ${sceneThemeName(theme)} in these colors yet.`
}

/** All projects in the open format with this theme. What else they show stays. */
export function withThemeForAll(
  config: OverlayStudioConfig,
  theme: StreamDesignSettings,
): Partial<OverlayStudioConfig> {
  const { scenes, canvasFormat } = config
  const fields = designFields('project', theme)
  return {
    scenes: scenes.map((scene) =>
      wears(scene, canvasFormat, theme) ? scene : withFields(scene, canvasFormat, fields),
    ),
  }
}
