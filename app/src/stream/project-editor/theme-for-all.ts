import { listText } from '../../base/core/counted.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withEachLayout } from '../overlay-projects/project-layout.ts'
import { designFields } from '../scene-library/library-designs.ts'
import { lacksFundraiser, wornFields } from '../scene-library/worn-design.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import { sceneThemeName } from './scene-look.ts'

const MOST_NAMED = 3

type Theme = StreamDesignSettings

function wears({ design }: OverlayStudioFormatLayout, theme: Theme): boolean {
  const { collection, primary, secondary } = normalizeStreamDesign(design) ?? {}
  return collection === theme.collection && primary === theme.primary && secondary === theme.secondary
}

function namesOf(scenes: readonly OverlayStudioScene[]): string {
  const names = scenes.map(({ name }) => name)
  const named = names.length > MOST_NAMED + 1 ? names.slice(0, MOST_NAMED) : names
  const more = names.length - named.length
  return listText([...named, ...(more > 0 ? [`${more} more`] : [])])
}

/** Viewers see a stream change its face when only one of its scenes has the new theme. Empty when all have it. */
export function notWornNote({ scenes, canvasFormat }: OverlayStudioConfig, theme: Theme): string {
  const bare = scenes.filter(({ formatLayouts }) => !wears(formatLayouts[canvasFormat], theme))
  const without = bare.filter(({ formatLayouts }) => lacksFundraiser(formatLayouts[canvasFormat], 'project', theme))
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
function canWear(layout: OverlayStudioFormatLayout, theme: Theme): boolean {
  return !wears(layout, theme) && !lacksFundraiser(layout, 'project', theme)
}

/** Some scene can wear the theme that doesn't yet, in one of its formats. */
export function fitsOthers({ scenes }: OverlayStudioConfig, theme: Theme): boolean {
  return scenes.some(({ formatLayouts }) => Object.values(formatLayouts).some((layout) => canWear(layout, theme)))
}

/**
 * All projects, in both formats, with this theme and what comes with it. What else they show stays, and a fundraiser that is
 * switched off there stays off: its link may be last year's.
 */
export function withThemeForAll({ scenes }: OverlayStudioConfig, theme: Theme): Partial<OverlayStudioConfig> {
  function worn(layout: OverlayStudioFormatLayout) {
    if (!canWear(layout, theme)) return {}
    return layout.charityEnabled ? wornFields(layout, 'project', theme) : designFields('project', theme)
  }
  return { scenes: scenes.map((scene) => withEachLayout(scene, worn)) }
}
