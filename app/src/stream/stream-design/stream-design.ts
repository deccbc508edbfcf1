/*
 * Turns whatever was saved as a design into complete `StreamDesignSettings`, and makes the first
 * design of a collection. Both ways end in `normalizeStreamDesign`, which looks up the collection,
 * takes missing colours from its first palette and other gaps from fixed fallbacks, and adds
 * groups of fields for the collections that have them. `streamDesignForCollection` only assembles
 * a starting record and hands it on, so new and saved designs obey the same limits. A collection
 * that isn't found gives undefined in both.
 */
import {
  colour,
  flag,
  isRecord,
  listed,
  type UnknownRecord,
  wholeNumber,
  withoutAbsent,
} from '../../base/core/normalize.ts'
import { type DesignCollectionId, designCollection } from './design-collections.ts'
import {
  type DesignFormat,
  isSeasonalCollection,
  normalizeSeasonalControls,
  normalizeSeasonalEffectShowIn,
  type SeasonalControls,
  type SeasonalEffectShowIn,
} from './seasonal-scene.ts'

/**
 * These lists are both the type of a field and the choices given to `listed`, so one edit changes
 * what compiles and what is accepted from a saved design.
 */
export const designFonts = ['arial', 'verdana', 'georgia', 'trebuchet', 'mono'] as const
export const designParts = ['all', 'frames', 'widgets'] as const
export const seasonalLevels = ['light', 'balanced', 'full'] as const

/** The look of a project, or of one of its widgets. Designs are compared as text, so the fields keep their order. */
export interface StreamDesignSettings {
  collection: DesignCollectionId
  font?: (typeof designFonts)[number]
  textColor?: string
  backgroundColor?: string
  primary: string
  secondary: string
  glow: number
  /** The width of frames, in pixels. */
  thickness: number
  motion: boolean
  /** Goals that are reached are celebrated. */
  celebrations: boolean
  /**
   * The `extraLife` fields are read only for the collection 'extra-life'. A design that is
   * normalized under another collection loses them.
   */
  extraLifeReactions?: boolean
  extraLifeArtwork?: boolean
  extraLifeCelebrationMotion?: boolean
  extraLifeThemedAlerts?: boolean
  extraLifeStyle?: 'game-day' | 'hospital'
  spookyReactions?: boolean
  spookyRewards?: boolean
  spookyIntensity?: 'subtle' | 'balanced' | 'bold'
  /** In seconds. */
  spookyFrequency?: number
  seasonalScene?: boolean
  seasonalLevel?: (typeof seasonalLevels)[number]
  seasonalControls?: SeasonalControls
  /** Lights twinkle gently without it. */
  seasonalTwinkle?: 'steady' | 'sparkle'
  /** The only format that shows the scene. */
  seasonalShowIn?: DesignFormat
  seasonalEffectShowIn?: SeasonalEffectShowIn
  motionStyle: 'shimmer' | 'trail' | 'pulse'
  /** In seconds. */
  motionSpeed: number
  /** What wears the design. */
  parts: (typeof designParts)[number]
}

/**
 * Being listed here does two things: the `spooky` fields of a saved design are kept, and a new
 * design starts with motion, reactions and rewards on and dresses all parts. The seasonal fields
 * depend on `isSeasonalCollection` instead.
 */
export const animatedCollections: readonly DesignCollectionId[] = [
  'midnight-halloween',
  'winter-lights',
  'autumn-glow',
  'new-year',
]
const heavyFrames: readonly string[] = ['fire-ice', 'ember-forge', 'arctic-glass']

/** How wide the frames of a collection are at first, in pixels. */
export function usualThickness(collection: string): number {
  return heavyFrames.includes(collection) ? 12 : 5
}

/**
 * Spread into new designs only. A saved 'extra-life' design without a thickness falls back to
 * `usualThickness`, which gives 5, and not to the 3 here.
 */
export const extraLifeDesignDefaults = {
  motion: true,
  celebrations: true,
  extraLifeArtwork: true,
  extraLifeReactions: true,
  extraLifeCelebrationMotion: true,
  extraLifeThemedAlerts: true,
  extraLifeStyle: 'hospital',
  primary: '#2589a2',
  secondary: '#d9af43',
  font: 'arial',
  glow: 12,
  thickness: 3,
} as const satisfies Partial<StreamDesignSettings>

function extraLifeFields(saved: UnknownRecord) {
  return {
    extraLifeReactions: flag(saved.extraLifeReactions),
    extraLifeArtwork: flag(saved.extraLifeArtwork),
    extraLifeCelebrationMotion: flag(saved.extraLifeCelebrationMotion),
    extraLifeThemedAlerts: flag(saved.extraLifeThemedAlerts),
    extraLifeStyle: listed(saved.extraLifeStyle, ['game-day', 'hospital', undefined], undefined),
  }
}

function animatedFields(saved: UnknownRecord) {
  return {
    spookyReactions: flag(saved.spookyReactions),
    spookyRewards: flag(saved.spookyRewards),
    spookyIntensity: listed(saved.spookyIntensity, ['subtle', 'balanced', 'bold'], 'balanced'),
    spookyFrequency: wholeNumber(saved.spookyFrequency, 10, 90, 30),
  }
}

/**
 * Twinkle and format have undefined among their choices, so that "not chosen" survives; the level
 * has a fallback of its own, 'balanced'.
 */
function seasonalFields(collection: string, saved: UnknownRecord) {
  return {
    seasonalScene: flag(saved.seasonalScene),
    seasonalLevel: listed(saved.seasonalLevel, seasonalLevels, 'balanced'),
    seasonalControls: normalizeSeasonalControls(collection, saved.seasonalControls),
    seasonalTwinkle: listed(saved.seasonalTwinkle, ['steady', 'sparkle', undefined], undefined),
    seasonalShowIn: listed(saved.seasonalShowIn, ['landscape', 'portrait', undefined], undefined),
    seasonalEffectShowIn: normalizeSeasonalEffectShowIn(saved.seasonalEffectShowIn),
  }
}

/** Nothing for what names no collection: then there is no design. */
export function normalizeStreamDesign(value: unknown): StreamDesignSettings | undefined {
  const known = isRecord(value) ? designCollection(value.collection) : undefined
  // The second `isRecord` is for the compiler: `known` being set doesn't tell it that `value` is a
  // record.
  if (!isRecord(value) || !known) return undefined
  const { id } = known
  const [{ primary, secondary }] = known.palettes
  // This literal sets the order of the fields, whatever order the saved record has. Moving a line
  // would change the text of a design whose values are the same. A group that doesn't apply
  // spreads `false`, which adds nothing.
  return withoutAbsent({
    collection: id,
    font: listed(value.font, [...designFonts, undefined], undefined),
    textColor: colour(value.textColor, undefined),
    backgroundColor: colour(value.backgroundColor, undefined),
    primary: colour(value.primary, primary),
    secondary: colour(value.secondary, secondary),
    glow: wholeNumber(value.glow, 0, 100, 35),
    thickness: wholeNumber(value.thickness, 1, 16, usualThickness(id)),
    motion: flag(value.motion),
    celebrations: flag(value.celebrations),
    ...(id === 'extra-life' && extraLifeFields(value)),
    ...(animatedCollections.includes(id) && animatedFields(value)),
    ...(isSeasonalCollection(id) && seasonalFields(id, value)),
    motionStyle: listed(value.motionStyle, ['shimmer', 'trail', 'pulse'], 'shimmer'),
    motionSpeed: wholeNumber(value.motionSpeed, 2, 12, 6),
    parts: listed(value.parts, designParts, 'all'),
  }) as StreamDesignSettings
}

/** What a collection starts with. A plain look dresses the same parts as the one before it. */
export function streamDesignForCollection(id: string, parts = 'all'): StreamDesignSettings | undefined {
  const known = designCollection(id)
  if (!known) return undefined
  const animated = animatedCollections.includes(known.id)
  // Later entries win, so the colours of 'extra-life' replace those of its palette. For
  // 'winter-lights' after a look for 'frames', `parts` becomes 'all'; glow and thickness aren't
  // given here and come back from normalizing as 35 and 5.
  return normalizeStreamDesign({
    ...known.palettes[0],
    ...(id === 'extra-life' && extraLifeDesignDefaults),
    collection: id,
    parts: animated ? 'all' : parts,
    ...(animated && { motion: true, spookyReactions: true, spookyRewards: true }),
    ...(isSeasonalCollection(id) && { seasonalScene: true }),
  })
}
