import { isRecord, record } from '../../base/core/normalize.ts'
import { type PlatformId, platformNames, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { countable } from './support-kinds.ts'
import type { Support } from './support-page.ts'

/** What support is worth to the creator, in US cents. No amount is ever converted between currencies. */
export interface SubValues extends Record<PriceKey, number> {
  version: 2
  /** The timer and the subscription goal count support by its value. Goals for money always do. */
  enabled: boolean
  /** What the subathon's timer gains. */
  secondsPerCent: number
}

export type PriceKey =
  | 'twitchSubCents'
  | 'twitchTier2Cents'
  | 'twitchTier3Cents'
  | 'kickSubCents'
  | 'youtubeSubCents'
  | 'rumbleSubCents'
  | 'tiktokSubCents'
  | 'bitCents'
  | 'kickCents'
  | 'coinCents'

export const defaultSubValues: Readonly<SubValues> = {
  version: 2,
  enabled: false,
  secondsPerCent: 1,
  twitchSubCents: 499,
  twitchTier2Cents: 999,
  twitchTier3Cents: 2499,
  kickSubCents: 499,
  youtubeSubCents: 499,
  rumbleSubCents: 500,
  tiktokSubCents: 999,
  bitCents: 1,
  kickCents: 1,
  coinCents: 1,
}

/** The prices as the creator reads them, in the order of the form. */
export const subValueFields: readonly { key: PriceKey; label: string; hint: string }[] = [
  { key: 'twitchSubCents', label: 'Twitch Tier 1 sub (cents)', hint: '$4.99 = 499 seconds' },
  { key: 'twitchTier2Cents', label: 'Twitch Tier 2 sub (cents)', hint: '$9.99' },
  { key: 'twitchTier3Cents', label: 'Twitch Tier 3 sub (cents)', hint: '$24.99' },
  { key: 'kickSubCents', label: 'Kick sub (cents)', hint: '$4.99' },
  {
    key: 'youtubeSubCents',
    label: 'YouTube membership (cents)',
    hint: '$4.99 · Super Chats count by US-dollar amount',
  },
  { key: 'rumbleSubCents', label: 'Rumble sub (cents)', hint: '$5.00 · Rants count by amount' },
  { key: 'tiktokSubCents', label: 'TikTok Super Fan (cents)', hint: '$9.99' },
  { key: 'bitCents', label: 'Cents per Twitch Bit', hint: '1 Bit = 1¢' },
  { key: 'kickCents', label: 'Cents per Kick KICK', hint: '1 KICK ≈ 1¢' },
  { key: 'coinCents', label: 'Cents per TikTok coin', hint: '1 coin ≈ 1¢' },
]

const subPrices: Readonly<Record<PlatformId, PriceKey>> = {
  twitch: 'twitchSubCents',
  kick: 'kickSubCents',
  youtube: 'youtubeSubCents',
  tiktok: 'tiktokSubCents',
  rumble: 'rumbleSubCents',
}

/** Where subscriptions that a platform didn't report can be added by hand. */
export const quickAddPlatforms = supportedSourcePlatforms.map((platform) => ({
  platform,
  label: platformNames[platform],
  price: subPrices[platform],
}))

const MOST_SECONDS_PER_CENT = 60
const MOST_CENTS = 1_000_000

function isRate(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= MOST_SECONDS_PER_CENT
}

function isPrice(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 1 && (value as number) <= MOST_CENTS
}

/** The saved table. What is missing or out of bounds is as if the creator had never changed it. */
export function subValues(value?: unknown): SubValues {
  const saved = record(value)
  const values: SubValues = { ...defaultSubValues, enabled: saved.enabled === true }
  if (isRate(saved.secondsPerCent)) values.secondsPerCent = saved.secondsPerCent
  for (const { key } of subValueFields) {
    const price = saved[key]
    if (isPrice(price)) values[key] = price
  }
  return values
}

/** The table that a creator saves. Refuses it where `subValues` would put another number in the place of theirs. */
export function validateSubValuesInput(value: unknown): SubValues {
  if (!isRecord(value) || typeof value.enabled !== 'boolean') {
    throw new Error('Choose whether to count support automatically.')
  }
  if (!isRate(value.secondsPerCent)) throw new Error('Enter 0 to 60 seconds per cent.')
  const wrong = subValueFields.find(({ key }) => !isPrice(value[key]))
  if (wrong) throw new Error(`Enter a whole number of cents from 1 to 1,000,000 for ${wrong.label}.`)
  return subValues(value)
}

/** The price of one subscription. */
export function platformSubCents(values: SubValues, platform: unknown): number | null {
  const found = quickAddPlatforms.find((offered) => offered.platform === platform)
  return found ? values[found.price] : null
}

const subKinds = new Set(['subscription', 'renewal', 'gifted-subscription', 'membership', 'gifted-membership'])

/** What support is worth in whole cents; nothing where no amount can be trusted. */
export function supportCents(values: SubValues, platform: string, support: Support): number | null {
  const cents = countable(support.units) ? worth(values, platform, support) : undefined
  return countable(cents) ? cents : null
}

function worth(values: SubValues, platform: string, support: Support): number | undefined {
  const { kind, units, coins, tier, valueCents, currency } = support
  if (platform === 'twitch' && subKinds.has(kind)) {
    if (tier === 3) return units * values.twitchTier3Cents
    return units * (tier === 2 ? values.twitchTier2Cents : values.twitchSubCents)
  }
  if (platform === 'tiktok' && kind !== 'subscription') {
    return kind === 'gift' && countable(coins) ? coins * values.coinCents : undefined
  }
  if (subKinds.has(kind)) return units * (platformSubCents(values, platform) ?? 0)
  if (platform === 'twitch' && kind === 'bits') return units * values.bitCents
  if (platform === 'kick' && kind === 'kicks') return units * values.kickCents
  const paid = platform === 'youtube' && (kind === 'super-chat' || kind === 'super-sticker') && currency === 'USD'
  return paid || (platform === 'rumble' && kind === 'rant') ? valueCents : undefined
}

/** Support as the fraction `units / per` of one subscription, exactly. */
export function subEquivalent(
  values: SubValues,
  platform: string,
  support: Support,
): { units: number; per: number } | null {
  const units = supportCents(values, platform, support)
  const per = platformSubCents(values, platform)
  return units === null || per === null ? null : { units, per }
}

/** What cents add to the subathon's timer. */
export function centsMilliseconds(values: SubValues, cents: number): number {
  return Math.round(cents * values.secondsPerCent * 1000)
}
