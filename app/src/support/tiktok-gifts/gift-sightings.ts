/*
 * Keeps a list of seen gifts through functions that take one list and return another, leaving
 * their input as it was. Saved entries and fresh sightings both go through `sighting`, which
 * rebuilds or rejects them; the result is sorted by last sighting and held to `MOST_SEEN`.
 * `withStarterNames` has to come last, because its suggestions have empty dates that `newestFirst`
 * can't order.
 */
import { boundedNumber, isMoment, isRecord, text } from '../../base/core/normalize.ts'
import { giftNameKey, type TikTokGiftCatalogEntry, tikTokGiftImageUrl } from '../../chat/tiktok/gift-pictures.ts'

/** One sighting of a gift. */
export interface TikTokGiftObservation {
  name: string
  giftId?: string
  coinValue?: number
  imageUrl?: string
  /** ISO time; now without one. */
  seenAt?: string
}

const MOST_SEEN = 500
const LONGEST_WORDS = 100

/** Names to choose from before anybody has sent a gift. They claim nothing about the gifts of any region. */
export const TIKTOK_GIFT_STARTER_NAMES: readonly string[] = [
  ...['Rose', 'TikTok', 'Heart Me', 'Finger Heart', 'Love You', 'Hand Hearts', 'Thumbs Up', 'GG', 'Ice Cream Cone'],
  ...['Coffee', 'Doughnut', 'Perfume', 'Paper Crane', 'Panda', 'Corgi', 'Hi Bear', 'Tiny Diny', 'Confetti'],
  ...['Hat and Mustache', 'Garland Headpiece', 'Sunglasses', 'Money Gun', 'Train', 'Sports Car', 'Swan', 'Gold Mine'],
  ...['Galaxy', 'Planet', 'Interstellar', 'Yacht', 'Lion', 'Phoenix', 'Dragon Flame', 'Whale Diving'],
  ...['Castle Fantasy', 'TikTok Universe'],
]

/**
 * Spaces are collapsed before the cut, so "Hi \n Bear" becomes "Hi Bear" and padding doesn't use
 * up the limit.
 */
export function giftName(value: unknown): string {
  return text(text(value, Infinity).trim().replace(/\s+/g, ' '), LONGEST_WORDS)
}

export function giftId(value: unknown): string {
  return text(text(value, Infinity).trim(), LONGEST_WORDS)
}

/**
 * Builds the entry field by field, so unknown properties of saved data are dropped. Without a name
 * or two valid times there is no entry, and the callers skip it.
 */
function sighting(value: unknown): TikTokGiftCatalogEntry | undefined {
  if (!isRecord(value)) return undefined
  const name = giftName(value.name)
  const { firstSeenAt, lastSeenAt } = value
  if (!name || !isMoment(firstSeenAt) || !isMoment(lastSeenAt)) return undefined
  const imageUrl = tikTokGiftImageUrl(value.imageUrl)
  return {
    giftId: giftId(value.giftId),
    name,
    coinValue: Math.floor(boundedNumber(value.coinValue, 0, Number.MAX_SAFE_INTEGER, 0)),
    ...(imageUrl && { imageUrl }),
    firstSeenAt,
    lastSeenAt,
    eventCount: Math.floor(boundedNumber(value.eventCount, 1, Number.MAX_SAFE_INTEGER, 1)),
    catalogSource: 'observed',
  }
}

export function newestFirst(gifts: readonly TikTokGiftCatalogEntry[]): TikTokGiftCatalogEntry[] {
  return gifts.toSorted((a, b) => Date.parse(b.lastSeenAt) - Date.parse(a.lastSeenAt))
}

/** The gifts that were seen on this computer, the newest first. */
export function parseTikTokGiftCatalog(value: unknown): TikTokGiftCatalogEntry[] {
  if (!Array.isArray(value)) return []
  return newestFirst(value.flatMap((entry) => sighting(entry) ?? [])).slice(0, MOST_SEEN)
}

/** The list with one more sighting. A gift with an id is never taken for one with another id. */
export function rememberTikTokGift(
  seen: readonly TikTokGiftCatalogEntry[],
  gift: TikTokGiftObservation,
): TikTokGiftCatalogEntry[] {
  const seenAt = isMoment(gift.seenAt) ? gift.seenAt : new Date().toISOString()
  // An observation has no `eventCount`, so a first sighting counts as 1.
  const seenNow = sighting({ ...gift, firstSeenAt: seenAt, lastSeenAt: seenAt })
  if (!seenNow) return [...seen]
  const key = giftNameKey(seenNow.name)
  // Ids decide only when both sides have one; otherwise the names do. With Rose 5655 in the list,
  // a Rose without an id joins it, while a Rose with id 7 becomes an entry of its own.
  const known = seen.find((entry) =>
    entry.giftId && seenNow.giftId ? entry.giftId === seenNow.giftId : giftNameKey(entry.name) === key,
  )
  if (!known) return newestFirst([...seen, seenNow]).slice(0, MOST_SEEN)
  // The order of the spreads matters: the new sighting wins, but a picture it lacks isn't a
  // property at all, so the known one survives. An empty id and a value of 0 mean unknown and must
  // not replace what is known.
  const merged = {
    ...known,
    ...seenNow,
    giftId: seenNow.giftId || known.giftId,
    coinValue: seenNow.coinValue || known.coinValue,
    firstSeenAt: known.firstSeenAt,
    eventCount: known.eventCount + 1,
  }
  return newestFirst(seen.map((entry) => (entry === known ? merged : entry)))
}

/** The list, followed by the suggestions that nothing in it is called. */
export function withStarterNames(gifts: readonly TikTokGiftCatalogEntry[]): TikTokGiftCatalogEntry[] {
  // Compared by key and not by spelling, so a seen gift isn't suggested a second time.
  const names = new Set(gifts.map(({ name }) => giftNameKey(name)))
  const starters = TIKTOK_GIFT_STARTER_NAMES.filter((name) => !names.has(giftNameKey(name))).map((name) => ({
    giftId: '',
    name,
    coinValue: 0,
    firstSeenAt: '',
    lastSeenAt: '',
    eventCount: 0,
    catalogSource: 'starter' as const,
  }))
  return [...gifts, ...starters]
}
