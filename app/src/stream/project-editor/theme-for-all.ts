import { listText } from '../../base/core/counted.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withFields } from '../overlay-projects/project-layout.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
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

/** A layout can wear the theme, and doesn't yet. */
function canWear(scene: OverlayStudioScene, format: OverlayStudioCanvasFormat, theme: StreamDesignSettings): boolean {
  return !wears(scene, format, theme) && !lacksFundraiser(scene.formatLayouts[format], 'project', theme)
}

/** Some scene can wear the theme that doesn't yet, in one of its formats. */
export function fitsOthers({ scenes }: OverlayStudioConfig, theme: StreamDesignSettings): boolean {
  return scenes.some((scene) => canvasFormats.some((format) => canWear(scene, format, theme)))
}

/** All projects, in both formats, with this theme and what comes with it. What else they show stays. */
export function withThemeForAll(
  { scenes }: OverlayStudioConfig,
  theme: StreamDesignSettings,
): Partial<OverlayStudioConfig> {
  const dressed = (scene: OverlayStudioScene, format: OverlayStudioCanvasFormat) =>
    canWear(scene, format, theme)
      ? withFields(scene, format, wornFields(scene.formatLayouts[format], 'project', theme))
      : scene
  return { scenes: scenes.map((scene) => canvasFormats.reduce(dressed, scene)) }
}
