import { listText } from '../../base/core/counted.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withFields } from '../overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { lacksFundraiser, wornFields } from '../scene-library/worn-design.ts'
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

function namesOf(scenes: readonly OverlayStudioScene[]): string {
  const names = scenes.map(({ name }) => name)
  const named = names.length > MOST_NAMED + 1 ? names.slice(0, MOST_NAMED) : names
  const more = names.length - named.length
  return listText([...named, ...(more > 0 ? [`${more} more`] : [])])
}

/** Those that don't wear a theme yet, and of them those without the fundraiser that comes with it. */
function bareScenes({ scenes, canvasFormat }: OverlayStudioConfig, theme: StreamDesignSettings) {
  const bare = scenes.filter((scene) => !wears(scene, canvasFormat, theme))
  const without = bare.filter(({ formatLayouts }) => lacksFundraiser(formatLayouts[canvasFormat], 'project', theme))
  return { bare, without }
}

/** Viewers see a stream change its face when only one of its scenes has the new theme. Empty when all have it. */
export function notWornNote(config: OverlayStudioConfig, theme: StreamDesignSettings): string {
  const { bare, without } = bareScenes(config, theme)
  const name = sceneThemeName(theme)
  return [
    bare.length > 0 && `${namesOf(bare)} ${bare.length === 1 ? "doesn't" : "don't"} wear ${name} in these colors yet.`,
    without.length > 0 &&
      `${namesOf(without)} ${without.length === 1 ? 'has' : 'have'} no Extra Life campaign: choose it on the Charity page first.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** Some of the others can wear the theme. */
export function fitsOthers(config: OverlayStudioConfig, theme: StreamDesignSettings): boolean {
  const { bare, without } = bareScenes(config, theme)
  return bare.length > without.length
}

/** All projects in the open format with this theme and what comes with it. What else they show stays. */
export function withThemeForAll(
  config: OverlayStudioConfig,
  theme: StreamDesignSettings,
): Partial<OverlayStudioConfig> {
  const { scenes, canvasFormat } = config
  const { bare, without } = bareScenes(config, theme)
  return {
    scenes: scenes.map((scene) => {
      if (!bare.includes(scene) || without.includes(scene)) return scene
      return withFields(scene, canvasFormat, wornFields(scene.formatLayouts[canvasFormat], 'project', theme))
    }),
  }
}
