import type { OverlayStudioConfig, OverlayStudioTheme } from './overlay-studio-config.ts'
import { type ProjectLayout, projectOf, withLayoutFields } from './project-layout.ts'
import { canvasFormats } from './widget-placement.ts'

/** What to save so that both formats of the open project have these fields. */
export function inBothFormats(
  config: OverlayStudioConfig,
  fields: Partial<ProjectLayout>,
): Partial<OverlayStudioConfig> {
  let changed: Partial<OverlayStudioConfig> = {}
  for (const format of canvasFormats) {
    changed = { ...changed, ...withLayoutFields({ ...config, ...changed }, config.activeScene, format, fields) }
  }
  return changed
}

/**
 * What to save so that the open project wears a theme, in both of its formats: whoever watches on a phone sees the same
 * stream. A design would go on hiding it.
 */
export function withTheme(config: OverlayStudioConfig, theme: OverlayStudioTheme): Partial<OverlayStudioConfig> {
  return inBothFormats(config, { theme, design: undefined })
}

/** The same for a whole look of the open layout: what it says of themes holds for both formats, the rest for this one. */
export function withLook(config: OverlayStudioConfig, look: Partial<ProjectLayout>): Partial<OverlayStudioConfig> {
  const { id, canvasFormat, formatLayouts } = projectOf(config, config.activeScene)
  const { theme, design } = formatLayouts[canvasFormat]
  const isChosen = look.theme && (look.theme !== theme || (design && !look.design))
  const themed = isChosen ? withTheme(config, look.theme!) : {}
  return { ...themed, ...withLayoutFields({ ...config, ...themed }, id, canvasFormat, look) }
}
