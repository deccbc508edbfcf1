import type { AlertEvent } from '../../support/stream-events/alert-event.ts'

/** One gift of the creator's TikTok gift list. */
export interface TikTokGiftCatalogEntry {
  /** Empty for a gift that is known by its name alone. */
  giftId: string
  name: string
  /** Of one gift; 0 while unknown. */
  coinValue: number
  imageUrl?: string
  /** ISO time; empty for a gift that nobody has sent yet. */
  firstSeenAt: string
  lastSeenAt: string
  eventCount: number
  catalogSource: 'observed' | 'tiktok' | 'starter'
  /** False for a gift that TikTok listed before and no longer does. */
  catalogAvailable?: boolean
  /** When TikTok's list last held it. */
  catalogUpdatedAt?: string
  /** TikTok's price of one gift. */
  catalogCoins?: number
  /** The coins of one gift as somebody sent it, and when. */
  receiptCoins?: number
  receiptValueAt?: string
}

const LONGEST_ADDRESS = 2000
const pictureDomains = [
  'tiktokcdn.com',
  'tiktokcdn-us.com',
  'tiktokcdn-eu.com',
  'ttwstatic.com',
  'ibyteimg.com',
  'byteimg.com',
]

/** The picture's address in its normal form when it lies on TikTok's own image hosts; else empty. */
export function tikTokGiftImageUrl(value: unknown): string {
  if (typeof value !== 'string' || value.length > LONGEST_ADDRESS || !URL.canParse(value)) return ''
  const { protocol, username, password, host, href } = new URL(value)
  // `host` holds the port unless it is the usual one.
  const trusted = pictureDomains.some((domain) => host === domain || host.endsWith(`.${domain}`))
  return protocol === 'https:' && !username && !password && trusted ? href : ''
}

/** Two gift names that read alike have the same key. */
export function giftNameKey(name: unknown): string {
  return String(name ?? '')
    .replace(/\p{Cf}/gu, '')
    .trim()
    .replace(/\s+/g, ' ')
    .toLowerCase()
}

export function isTikTokGift({ platform, eventType }: AlertEvent): boolean {
  return platform?.toLowerCase() === 'tiktok' && eventType?.toLowerCase() === 'gift'
}

/** The picture of the gift that an alert is about; empty when the list doesn't know exactly which gift that is. */
export function resolveTikTokGiftImage(event: AlertEvent, gifts: readonly TikTokGiftCatalogEntry[]): string {
  const known = isTikTokGift(event) ? entriesOf(event, gifts) : []
  return tikTokGiftImageUrl(known.find(({ imageUrl }) => imageUrl)?.imageUrl)
}

/** What one such gift costs, as far as the list knows exactly which gift it is. A LIVE's page doesn't say it. */
export function listedGiftCoins(
  gift: Pick<AlertEvent, 'giftId' | 'giftName'>,
  gifts: readonly TikTokGiftCatalogEntry[],
): number | undefined {
  const prices = entriesOf(gift, gifts).map(
    ({ receiptCoins, catalogCoins, coinValue }) => receiptCoins ?? catalogCoins ?? coinValue,
  )
  return prices.find((coins) => coins > 0)
}

function entriesOf(
  { giftId: wanted = '', giftName }: Pick<AlertEvent, 'giftId' | 'giftName'>,
  gifts: readonly TikTokGiftCatalogEntry[],
): readonly TikTokGiftCatalogEntry[] {
  const id = wanted.trim()
  if (id) return gifts.filter(({ giftId }) => giftId === id).slice(0, 1)
  const name = giftNameKey(giftName)
  const named = name ? gifts.filter((gift) => giftNameKey(gift.name) === name) : []
  const ids = new Set(named.map(({ giftId }) => giftId).filter(Boolean))
  return ids.size > 1 ? [] : named
}
