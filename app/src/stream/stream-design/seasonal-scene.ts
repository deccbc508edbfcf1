import { boundedNumber, isRecord, record } from '../../base/core/normalize.ts'

/** As the canvas of a project has them. */
export type DesignFormat = 'landscape' | 'portrait'

/** Amounts from 0 to 100, where 0 is off, and parts that are there or not. */
export type SeasonalControls = Record<string, number | boolean>

/** The collections that draw a scene behind the widgets, with all that it has. */
export const seasonalControlDefaults = {
  'winter-lights': { snow: 50, wind: 30, burst: 50, lights: true, ornaments: true, frost: true, drift: true },
  'new-year': { fireworks: 50, confetti: 50, gears: true, stars: true },
} as const satisfies Record<string, SeasonalControls>

export type SeasonalCollection = keyof typeof seasonalControlDefaults
export const seasonalSceneCollections = Object.keys(seasonalControlDefaults) as SeasonalCollection[]

/** Kept only once the creator has set them. */
export const seasonalOptionalControls: Readonly<Record<SeasonalCollection, readonly string[]>> = {
  'winter-lights': ['speed', 'flake'],
  'new-year': [],
}

/** What can be limited to one format. */
export const seasonalEffectControls = ['snow', 'burst', 'fireworks', 'confetti'] as const
export type SeasonalEffectControl = (typeof seasonalEffectControls)[number]
export type SeasonalEffectShowIn = Partial<Record<SeasonalEffectControl, DesignFormat>>

export function isSeasonalCollection(id: unknown): id is SeasonalCollection {
  return seasonalSceneCollections.includes(id as SeasonalCollection)
}

const amount = (value: unknown, usual: number) => Math.round(boundedNumber(value, 0, 100, usual))

export function normalizeSeasonalControls(collection: string, value: unknown): SeasonalControls | undefined {
  if (!isSeasonalCollection(collection)) return undefined
  const saved = record(value)
  const controls: SeasonalControls = {}
  for (const [name, usual] of Object.entries(seasonalControlDefaults[collection])) {
    const own = saved[name]
    controls[name] = typeof usual === 'number' ? amount(own, usual) : typeof own === 'boolean' ? own : usual
  }
  for (const name of seasonalOptionalControls[collection]) {
    if (Number.isFinite(saved[name])) controls[name] = amount(saved[name], 0)
  }
  return controls
}

export function normalizeSeasonalEffectShowIn(value: unknown): SeasonalEffectShowIn | undefined {
  if (!isRecord(value)) return undefined
  const kept = seasonalEffectControls.filter((name) => value[name] === 'landscape' || value[name] === 'portrait')
  return kept.length ? Object.fromEntries(kept.map((name) => [name, value[name] as DesignFormat])) : undefined
}
