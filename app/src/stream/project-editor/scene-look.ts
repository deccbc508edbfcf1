/*
 * Reads and changes the seasonal scene in a project's design: which effects are on, how strong
 * they are and in which format they show. Setters never alter the design they get; they pass their
 * fields through `changed`, which normalizes the result. The readers turn the same design into
 * list entries, short words and notes for the editor. An effect counts as on only if the scene is
 * on, the effect belongs to the design's collection and its control is above 0.
 */
import { otherFormat } from '../overlay-projects/overlay-formats.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { formatNames } from '../overlay-widgets/browser-source.ts'
import { controlsOf, type SceneEffect, sceneEffects } from '../scenes/scene-effects.ts'
import { designCollection } from '../stream-design/design-collections.ts'
import { isSeasonalCollection } from '../stream-design/seasonal-scene.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../stream-design/stream-design.ts'
import type { SceneListEntry } from './scene-entries.ts'

/** What the scene settings change of a project's design. Each answers a new design. */

type Design = StreamDesignSettings
const USUAL_AMOUNT = 50
export type ShowIn = OverlayStudioCanvasFormat | 'both'

export const showInLabels = { both: 'Both', landscape: 'Landscape', portrait: 'Portrait' } as const
const showInMeta = { both: '', landscape: 'landscape only', portrait: 'portrait only' } as const

export function isSeasonal(design: Design | undefined): design is Design {
  return isSeasonalCollection(design?.collection)
}

/** A design stays one whatever is changed in it. */
function changed(design: Design, fields: { [Name in keyof Design]?: Design[Name] | undefined }): Design {
  // A field given as undefined overwrites the old one, which is how a setting is dropped.
  // Normalizing also holds numbers within their bounds.
  return normalizeStreamDesign({ ...design, ...fields })!
}

export function designWithControl(design: Design, control: string, value: number | boolean): Design {
  // `changed` replaces `seasonalControls` as a whole, so the other controls have to be copied in
  // or they would be lost.
  return changed(design, { seasonalControls: { ...controlsOf(design), [control]: value } })
}

export function sceneShowIn({ seasonalShowIn }: Design): ShowIn {
  return seasonalShowIn ?? 'both'
}

export function effectShowIn({ seasonalEffectShowIn }: Design, { control }: SceneEffect): ShowIn {
  return seasonalEffectShowIn?.[control] ?? 'both'
}

/** The whole scene in one format or both, or only one of its effects. */
export function designWithShowIn(design: Design, value: ShowIn, effect?: SceneEffect): Design {
  // "both" is never stored: having no limit means both formats.
  const format = value === 'both' ? undefined : value
  if (!effect) return changed(design, { seasonalShowIn: format })
  // Takes this effect's old limit out first; it comes back only if one format was chosen. The
  // limits of other effects stay.
  const { [effect.control]: _, ...others } = design.seasonalEffectShowIn ?? {}
  return changed(design, { seasonalEffectShowIn: format ? { ...others, [effect.control]: format } : others })
}

export function designWithTwinkle(design: Design, value: 'gentle' | 'steady' | 'sparkle'): Design {
  // "gentle" is the default and is stored as no value at all.
  return changed(design, { seasonalTwinkle: value === 'gentle' ? undefined : value })
}

export function sceneEffectsOn(design: Design | undefined): SceneEffect[] {
  // Switching the scene off leaves the amounts in the design, so they are there again when it is
  // switched on.
  if (!isSeasonal(design) || !design.seasonalScene) return []
  const controls = controlsOf(design)
  return sceneEffects.filter(({ design: collection, control }) => {
    // A control that is missing becomes NaN here, which is not above 0, so its effect is off.
    return collection === design.collection && Number(controls[control]) > 0
  })
}

/**
 * The most flakes for each level. The value of `full` is also the scale for the chosen amount in
 * sceneLimitNote.
 */
const mostFlakes = { light: 120, balanced: 320, full: 700 } as const

/** What the performance level draws less than the creator chose; empty when it draws all of it. */
export function sceneLimitNote(design: Design): string {
  const { collection, seasonalScene, seasonalLevel = 'balanced' } = design
  const { snow, burst, confetti } = controlsOf(design)
  const isWinter = collection === 'winter-lights'
  // The count grows faster than the amount: 50 gives 231 flakes and 100 gives 700. Balanced stops
  // at 320, so it limits the second but not the first.
  const flakes = Math.round((Number(snow ?? 0) / 100) ** 1.6 * mostFlakes.full)
  const snowLess = isWinter && flakes > mostFlakes[seasonalLevel]
  // Winter has its bursts under `burst`, other collections under `confetti`. Any amount above 0
  // counts as limited at the light level.
  const burstsLess = seasonalLevel === 'light' && Number((isWinter ? burst : confetti) ?? 0) > 0
  if (!seasonalScene || (!snowLess && !burstsLess)) return ''
  const what = snowLess && burstsLess ? 'Snow and alert bursts are' : snowLess ? 'Snow is' : 'Alert bursts are'
  // The full level can't get here with snow up to 100: 700 flakes are not more than its limit, and
  // bursts are limited at light only.
  const level = seasonalLevel === 'light' ? 'Light' : 'Balanced'
  return `${what} limited by the ${level} level. Choose a higher level to show more, if your computer can keep up.`
}

/** What the theme could show besides. */
export function sceneEffectsOff(design: Design | undefined): SceneEffect[] {
  // With the scene off nothing is on, so all effects of the theme are listed here, also those that
  // still have an amount.
  const on = sceneEffectsOn(design)
  return sceneEffects.filter((effect) => effect.design === design?.collection && !on.includes(effect))
}

/** Switches the scene on with it. */
export function designWithEffect(design: Design, { control }: SceneEffect): Design {
  // An amount that was kept is used again; 0 or a missing one becomes the usual 50.
  const amount = Number(controlsOf(design)[control]) || USUAL_AMOUNT
  return changed({ ...design, seasonalScene: true }, { seasonalControls: { ...controlsOf(design), [control]: amount } })
}

export function sceneEffectEntries(design: Design | undefined): SceneListEntry[] {
  // The `!` below holds because a missing design has no effects, so the callback doesn't run for
  // it. The label for both formats is empty and falls back to "effect".
  return sceneEffectsOn(design).map((effect) => ({
    key: `effect:${effect.id}`,
    label: effect.name,
    kind: 'effect',
    meta: showInMeta[effectShowIn(design!, effect)] || 'effect',
  }))
}

export function sceneThemeName(design: Design | undefined): string {
  return designCollection(design?.collection)?.name ?? 'Your project look'
}

/** Each format wears a design of its own. Says how this one comes to the other format, if its scene is to show there. */
export function otherFormatNote(design: Design, other: OverlayStudioCanvasFormat, worn: Design | undefined): string {
  const showIn = sceneShowIn(design)
  // Nothing to say if the other format already wears this collection, or if the scene is limited
  // to the format that is open.
  if (worn?.collection === design.collection || (showIn !== 'both' && showIn !== other)) return ''
  const name = sceneThemeName(design)
  const there = formatNames[other]
  return worn
    ? `${there} wears ${sceneThemeName(worn)}, not ${name}. To change it, open ${there} and choose “Change theme”.`
    : `${there} doesn't wear ${name} yet. Open ${there} and choose “Add missing ${otherFormat(other)} artwork & widgets”.`
}

/** Says in a format without a theme how it comes by the other format's. */
export function missingThemeNote(format: OverlayStudioCanvasFormat, there: Design | undefined): string {
  // The other format has no theme either, so there is nothing to bring over.
  if (!there) return ''
  return `${formatNames[format]} doesn't wear ${sceneThemeName(there)} yet. Choose “Add missing ${otherFormat(format)} artwork & widgets”, or another theme.`
}

/**
 * A least amount of 5 stays above 0, which sceneEffectsOn reads as switched off.
 */
export const effectFields = [
  { key: 'amount', label: 'Amount', least: 5, usual: 0 },
  { key: 'speed', label: 'Speed', least: 0, usual: 50 },
  { key: 'flake', label: 'Flake size', least: 0, usual: 50 },
  { key: 'wind', label: 'Wind', least: 0, usual: 0 },
] as const
export type EffectField = (typeof effectFields)[number]['key']

/**
 * Each list needs four words, from weak to strong, as sceneEffectWord picks by an index from 0 to
 * 3.
 */
const words: Readonly<Record<EffectField, readonly string[]>> = {
  amount: ['A little', 'Some', 'Plenty', 'Lots'],
  speed: ['Drifting', 'Gentle', 'Steady', 'Fast'],
  flake: ['Tiny', 'Small', 'Medium', 'Large'],
  wind: ['Still', 'Breezy', 'Windy', 'Gusty'],
}
const snowfall = ['A little', 'Some', 'Plenty', 'Blizzard']

/** A number from 0 to 100 as a person would say it. */
export function sceneEffectWord(kind: EffectField, value: number, effect: string): string {
  if (kind === 'amount' && value <= 0) return 'None'
  const list = kind === 'amount' && effect === 'snow' ? snowfall : words[kind]
  // Dividing by a little over 25 keeps 25, 50 and 75 in the lower step: 50 gives index 1, 51 gives
  // 2. 100 gives 3, and values outside the range are held to the first or last word.
  return list[Math.min(3, Math.max(0, Math.floor(value / 25.25)))]!
}
