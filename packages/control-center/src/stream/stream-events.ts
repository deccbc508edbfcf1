/*
 * Translates an event into the alert that tells of it, led by a table that gives each kind its
 * platforms, wording and type of support. `alertOf` looks up the kind and lets `supportOf` work
 * out what the event is worth; optional fields without a value are left out altogether.
 * `eventChoices` walks the same table, so a kind added there is offered as a choice too, with
 * numbers from `EXAMPLES` where it has some.
 */
import { type Alert, PLATFORM_NAMES, type Platform, type Support, type SupportKind } from '../contract.ts'
import { loginOf } from '../creator.ts'

/** What happened on a stream, in the words of whoever stirs it. */
export interface StreamEvent {
  platform: string
  kind: string
  name: string
  /**
   * A quantity for most kinds, such as gifted subscriptions or Bits; for a raid, the number of
   * viewers.
   */
  count: number
  gift?: string
  /**
   * The price of a single gift. `giftCoins` passes it on as it is, while the support holds the
   * total: 5 gifts of 1 coin make 5.
   */
  coins?: number
  /**
   * Shown in the titles of Super Chats, stickers and rants, and counted as value for those alone.
   */
  cents?: number
  tier?: number
  text?: string
  /** A purchase with the same one is the same purchase, reported again. */
  order?: string
}

interface Kind {
  /**
   * Used to list the choices; `alertOf` doesn't check an event's platform against it.
   */
  platforms: readonly string[]
  eventType: string
  giftName?: string
  /**
   * Follows, raids and purchases have none, so their alerts carry no `support`.
   */
  support?: SupportKind
  title: (event: StreamEvent) => string
  /** The number is the size of one event, such as a raid's viewers, and not how often it happened. */
  single?: true
}

const plural = (count: number, one: string, many = `${one}s`) => (count === 1 ? one : many)
/**
 * 500 cents become "$5.00", and a missing amount "$0.00".
 */
const money = ({ cents = 0 }: StreamEvent) => `$${(cents / 100).toFixed(2)}`

/** The kinds, with the words by which the assistant tells them apart. */
export const STREAM_EVENT_KINDS: Record<string, Kind> = {
  follow: { platforms: ['twitch', 'kick', 'tiktok'], eventType: 'Follow', title: ({ name }) => `${name} followed` },
  sub: {
    platforms: ['twitch', 'kick', 'tiktok', 'rumble'],
    eventType: 'Subscription',
    support: 'subscription',
    title: ({ name }) => `${name} subscribed`,
  },
  resub: {
    platforms: ['twitch', 'kick', 'tiktok', 'rumble'],
    eventType: 'Subscription',
    support: 'renewal',
    title: ({ name }) => `${name} resubscribed`,
  },
  giftsub: {
    platforms: ['twitch', 'kick'],
    eventType: 'Gift',
    giftName: 'Gifted Subscription',
    support: 'gifted-subscription',
    title: ({ name, count }) => `${name} gifted ${count} ${plural(count, 'subscription')}`,
  },
  member: {
    platforms: ['youtube'],
    eventType: 'Membership',
    support: 'membership',
    title: ({ name }) => `${name} became a member`,
  },
  giftmember: {
    platforms: ['youtube'],
    eventType: 'Membership',
    giftName: 'YouTube Membership',
    support: 'gifted-membership',
    title: ({ name, count }) => `${name} gifted ${count} ${plural(count, 'membership')}`,
  },
  bits: {
    platforms: ['twitch'],
    eventType: 'Gift',
    giftName: 'Bits',
    support: 'bits',
    title: ({ name, count }) => `${name} cheered ${count} ${plural(count, 'Bit')}!`,
  },
  kicks: {
    platforms: ['kick'],
    eventType: 'KICKs',
    giftName: 'Kicks',
    support: 'kicks',
    title: ({ name, count }) => `${name} sent ${count} ${plural(count, 'KICK')}`,
  },
  superchat: {
    platforms: ['youtube'],
    eventType: 'Super Chat',
    giftName: 'Super Chat',
    support: 'super-chat',
    single: true,
    title: (event) => `${event.name} sent a ${money(event)} Super Chat`,
  },
  sticker: {
    platforms: ['youtube'],
    eventType: 'Super Chat',
    giftName: 'Super Sticker',
    support: 'super-sticker',
    single: true,
    title: (event) => `${event.name} sent a ${money(event)} Super Sticker`,
  },
  rant: {
    platforms: ['rumble'],
    eventType: 'Rant',
    giftName: 'Rant',
    support: 'rant',
    single: true,
    title: (event) => `${event.name} sent a ${money(event)} Rant`,
  },
  gift: {
    platforms: ['tiktok', 'youtube'],
    eventType: 'Gift',
    support: 'gift',
    // `||` also replaces an empty gift name. `alertOf` uses the same fallback for `giftName`, and
    // the two must stay alike or title and gift would disagree.
    title: ({ name, count, gift }) => `${name} sent ${count} ${gift || 'Rose'}`,
  },
  raid: {
    platforms: ['twitch', 'kick'],
    eventType: 'Raid',
    single: true,
    title: ({ name, count }) => `${name} is raiding with ${count} ${plural(count, 'viewer')}`,
  },
  purchase: {
    platforms: ['shopify', 'woocommerce', 'fourthwall', 'spring', 'printful'],
    eventType: 'purchase',
    title: ({ name, gift }) => `${name} bought ${gift || 'something from the shop'}`,
  },
}

/**
 * Only these kinds get a `valueCents`; cents sent along with another kind are ignored.
 */
const PAID_IN_CENTS = new Set<SupportKind>(['super-chat', 'super-sticker', 'rant'])
/** Renewals are told apart only where the platform says so. */
const TELLS_RENEWALS = new Set(['twitch', 'kick'])

/**
 * The kind must stand in the table, since an unknown one throws here. The platform may be unknown
 * and is then shown as it was given.
 */
export function alertOf(event: StreamEvent, id: number): Alert {
  const kind = STREAM_EVENT_KINDS[event.kind]!
  const support = supportOf(event, kind)
  // A fixed name from the table wins over the event's own. Only the kind "gift" takes its name
  // from the event, so what was bought in a shop appears in the title alone.
  const giftName = kind.giftName ?? (event.kind === 'gift' ? event.gift || 'Rose' : undefined)
  return {
    id,
    platform: PLATFORM_NAMES[event.platform as Platform] ?? event.platform,
    eventType: event.platform === 'kick' && event.kind === 'raid' ? 'Incoming Raid' : kind.eventType,
    title: kind.title(event),
    message: event.text ?? '',
    createdAt: new Date().toISOString(),
    senderName: event.name,
    senderUsername: loginOf(event.name),
    ...(giftName && { giftName }),
    ...(kind.eventType !== 'Follow' && { giftQuantity: kind.single ? 1 : event.count }),
    ...(event.coins && { giftCoins: event.coins }),
    ...(event.kind === 'gift' && { giftId: loginOf(giftName!) }),
    ...(support && { support }),
    ...(event.order && { orderId: event.order }),
  }
}

function supportOf(event: StreamEvent, kind: Kind): Support | undefined {
  if (!kind.support) return undefined
  // A resub on TikTok or Rumble is therefore counted as a plain subscription, although its title
  // still says "resubscribed".
  const renewal = kind.support === 'renewal'
  // Five gifted subscriptions give 5 units, while a Super Chat is 1 unit whatever its count, with
  // 500 cents as its value in USD. Coins, tier and cents of zero are left out like missing ones.
  return {
    kind: renewal && !TELLS_RENEWALS.has(event.platform) ? 'subscription' : kind.support,
    units: kind.single ? 1 : event.count,
    ...(event.coins && { coins: event.coins * event.count }),
    ...(event.tier && { tier: event.tier as 1 | 2 | 3 }),
    ...(event.cents && PAID_IN_CENTS.has(kind.support) && { valueCents: event.cents, currency: 'USD' }),
  }
}

/**
 * Kinds without an entry, such as follow and member, are fine: spreading `undefined` adds nothing
 * to the example.
 */
const EXAMPLES: Record<string, Partial<StreamEvent>> = {
  sub: { tier: 1 },
  resub: { tier: 1, text: 'Still here!' },
  bits: { count: 100 },
  kicks: { count: 100 },
  superchat: { cents: 500, text: 'Great stream!' },
  sticker: { cents: 200 },
  rant: { cents: 500, text: 'Great stream!' },
  gift: { gift: 'Rose', coins: 1, count: 5 },
  giftsub: { count: 5 },
  giftmember: { count: 5 },
  raid: { count: 25 },
  purchase: { gift: 'a mug', order: '' },
}

interface EventChoice {
  /**
   * Platform and kind with a space between them, such as "twitch bits", which keeps choices apart
   * when platforms share a kind.
   */
  value: string
  name: string
  example: Pick<StreamEvent, 'platform' | 'kind'> & Partial<StreamEvent>
}

/** Every kind on every platform, with usual numbers. */
export function eventChoices(): EventChoice[] {
  // A kind gives one choice for each of its platforms, so "gift" yields "tiktok gift" and "youtube
  // gift". Resubs are named "Renewal" because they share the event type "Subscription" with new
  // ones and would otherwise look the same in the list.
  return Object.entries(STREAM_EVENT_KINDS).flatMap(([kind, { platforms, eventType, giftName }]) =>
    platforms.map((platform) => ({
      value: `${platform} ${kind}`,
      name: `${PLATFORM_NAMES[platform as Platform] ?? platform}: ${kind === 'resub' ? 'Renewal' : (giftName ?? eventType)}`,
      example: { platform, kind, ...EXAMPLES[kind] },
    })),
  )
}
