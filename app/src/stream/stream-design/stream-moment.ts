/*
 * Boils an event down to a kind and a size, and names the channel on which the pages of a project
 * share such moments. `momentFor` has `kindOf` choose the kind first, then measures only gifts and
 * payments; other kinds have size 1. The sizes grow with logarithms, so a huge gift doesn't dwarf
 * the rest.
 */
import { LARGEST_MOMENT, MOMENT_EVENT } from '@qiv/events/moment-event'
import { text } from '../../base/core/normalize.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../../support/stream-events/alert-event.ts'

/** Something that happened on stream, for whatever on it wants to react. */
export interface StreamMoment {
  kind: string
  /** From 1 to 3: how much of a thing it is. */
  size: number
}

export { LARGEST_MOMENT, MOMENT_EVENT }

/**
 * Numbers in text, NaN, infinity and negatives all become 0, so the logarithms below get nothing
 * they can't take.
 */
const count = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0)

const subscriptionGifts = ['channel.subscription.gift', 'channel.subscription.gifts']
/**
 * Kept apart from `payments` because only for these does the number of units say how much was
 * paid. The lists of event types are in lower case, as `momentFor` lowers the type before it is
 * looked up.
 */
const cheers = ['bits', 'cheer', 'kicks', 'channel.cheer', 'kicks.gifted']
const payments = [...cheers, 'super chat', 'superchat', 'super sticker', 'supersticker', 'rant']
const paidSupport = ['bits', 'kicks', 'super-chat', 'super-sticker', 'rant']
const subscriptions = [
  ...['subscription', 'resub', 'membership', 'channel.subscribe'],
  ...['new', 'renewal', 'message'].map((kind) => `channel.subscription.${kind}`),
]

/**
 * The order of the checks decides. A bare 'gift' means gifted subscriptions only if it isn't from
 * TikTok and names no support; with 'bits' as its support it falls through to 'bits'. What matches
 * nothing is a 'follow'.
 */
function kindOf({ platform, support }: AlertEvent, type: string, tiktok: boolean): string {
  const paidWith = text(support?.kind, 32)
  if (platform === CONTROL_PLATFORM || type === 'channel points') return 'reward'
  if (type.includes('raid')) return 'raid'
  const givesSubscriptions =
    paidWith.startsWith('gifted-') ||
    subscriptionGifts.includes(type) ||
    /^gift(?:ed)? ?sub/.test(type) ||
    (type === 'gift' && !tiktok && !paidWith)
  if (givesSubscriptions) return 'gift'
  if ([...paidSupport, 'gift'].includes(paidWith) || payments.includes(type) || (tiktok && type === 'gift'))
    return 'bits'
  if (['subscription', 'renewal', 'membership'].includes(paidWith) || subscriptions.includes(type))
    return 'subscription'
  return 'follow'
}

/** Read from what the platform says an event is worth, never from its words: anybody can write "500 gifted subs". */
export function momentFor(event: AlertEvent = {}): StreamMoment {
  const { platform, eventType = '', support, giftQuantity, giftCoins } = event
  const type = eventType.toLowerCase().trim()
  const tiktok = platform?.toLowerCase() === 'tiktok'
  const kind = kindOf(event, type, tiktok)
  const units = Math.max(count(support?.units), count(giftQuantity), 1)
  // `support.coins` is taken as the total, but `giftCoins` is the price of one gift: 100 coins ×
  // 10 gifts = 1000.
  const coins = count(support?.coins) || (tiktok ? count(giftCoins) * units : 0)
  const cents = count(support?.valueCents)
  const cheered = ['bits', 'kicks'].includes(support?.kind ?? '') || cheers.includes(type)

  // Coins come before cents, and cents before units. Sizes start to grow above 10 coins, 500 cents
  // or 100 units: 1000 coins give 1 + log10(100) × 0.5 = 2, and 5000 cents give 1 + log10(10) = 2.
  function paid(): number {
    if (coins) return 1 + Math.log10(Math.max(1, coins / 10)) * 0.5
    if (cents) return 1 + Math.log10(Math.max(1, cents / 500))
    return cheered ? 1 + Math.log10(Math.max(1, units / 100)) : 1
  }
  const size = kind === 'gift' ? 1 + Math.log2(units) * 0.32 : kind === 'bits' ? paid() : 1
  return { kind, size: Math.round(Math.min(LARGEST_MOMENT, Math.max(1, size)) * 100) / 100 }
}

/** The pages of one project in one format hear each other's moments on a channel of this name. */
export function channelName(pathname: string, search: string, width: number, height: number): string {
  const query = new URLSearchParams(search)
  const asked = query.get('format')
  // A format that is asked for beats the shape of the window; a square window counts as landscape.
  const format = asked === 'landscape' || asked === 'portrait' ? asked : height > width ? 'portrait' : 'landscape'
  const project = pathname.split('/')[3] || query.get('project') || 'live'
  return `qiv-spooky-${project}-${format}`
}
