import type { PlatformId } from '../../base/core/platforms.ts'

export interface SupportKindEntry {
  label: string
  /** Units for which a rule of the subathon adds its seconds once. */
  per: number
  /** What such a rule adds until the creator says otherwise. */
  seconds: number
}

/** What viewers pay for, as the service's feed names it. */
export const supportKinds = {
  subscription: { label: 'Subscriptions', per: 1, seconds: 600 },
  renewal: { label: 'Renewal / resub events', per: 1, seconds: 600 },
  'gifted-subscription': { label: 'Gifted subscriptions', per: 1, seconds: 600 },
  bits: { label: 'Bits', per: 1, seconds: 1 },
  kicks: { label: 'KICKs', per: 1, seconds: 1 },
  coins: { label: 'Coins (gift value)', per: 1, seconds: 1 },
  membership: { label: 'New memberships', per: 1, seconds: 600 },
  'gifted-membership': { label: 'Gifted memberships', per: 1, seconds: 600 },
  'super-chat': { label: 'Super Chats (per event)', per: 1, seconds: 600 },
  'super-sticker': { label: 'Super Stickers (per event)', per: 1, seconds: 600 },
  rant: { label: 'Rumble Rants (per event)', per: 1, seconds: 600 },
  gift: { label: 'Completed gifts (per gift)', per: 1, seconds: 10 },
} as const satisfies Record<string, SupportKindEntry>

export type SupportKind = keyof typeof supportKinds

export const supportLabels = Object.fromEntries(
  Object.entries(supportKinds).map(([kind, { label }]) => [kind, label]),
) as Readonly<Record<SupportKind, string>>

/** What each platform can send. The order is that of the subathon's saved rules. */
export const subathonCapabilities: Readonly<Record<PlatformId, readonly SupportKind[]>> = {
  rumble: ['subscription', 'rant'],
  twitch: ['subscription', 'renewal', 'gifted-subscription', 'bits'],
  kick: ['subscription', 'renewal', 'gifted-subscription', 'kicks'],
  youtube: ['membership', 'gifted-membership', 'super-chat', 'super-sticker', 'gift'],
  tiktok: ['subscription', 'coins', 'gift'],
}

const MOST_UNITS = 100_000_000

/** Whether a number of units, coins or cents can be trusted to count. */
export function countable(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 1 && (value as number) <= MOST_UNITS
}

const subscriptionKinds: Readonly<Record<PlatformId, readonly SupportKind[]>> = {
  twitch: ['subscription', 'renewal', 'gifted-subscription'],
  kick: ['subscription', 'renewal', 'gifted-subscription'],
  youtube: ['membership', 'gifted-membership'],
  rumble: ['subscription'],
  tiktok: ['subscription'],
}

/** How many subscriptions such support is; 0 for everything else. */
export function subscriptionUnits(platform: string, kind: string, units: unknown): number {
  const kinds: readonly string[] = subscriptionKinds[platform as PlatformId] ?? []
  return countable(units) && kinds.includes(kind) ? units : 0
}
