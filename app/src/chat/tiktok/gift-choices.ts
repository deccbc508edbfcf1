/*
 * Puts what is known of the gifts into words, for one gift or the whole list, and finds the gift
 * that a typed name means. Everything is worked out from the entries passed in, which stay
 * unchanged.
 */
import { counted } from '../../base/core/counted.ts'
import { giftNameKey, type TikTokGiftCatalogEntry } from './gift-pictures.ts'

type Gifts = readonly TikTokGiftCatalogEntry[]

function moment(iso: string): string {
  return new Date(iso).toLocaleString()
}

function priceWords({ catalogCoins }: TikTokGiftCatalogEntry): string {
  // A price of 0 counts as unknown, just like a missing one.
  if (!catalogCoins) return 'Value unavailable'
  return `${catalogCoins} ${catalogCoins === 1 ? 'coin' : 'coins'} per gift · cached catalog price`
}

/** What is known of one gift. */
export function giftCatalogLabel(gift: TikTokGiftCatalogEntry): string {
  const { catalogSource, catalogCoins, receiptCoins, receiptValueAt, eventCount } = gift
  if (catalogSource === 'starter') return 'Starter suggestion · not yet observed'
  const price = priceWords(gift)
  // A value learned from a received gift comes before the catalog's. With 5 received and 1 in the
  // catalog, both are shown, the 5 first.
  if (receiptCoins) {
    const learned = receiptValueAt && `learned ${moment(receiptValueAt)}`
    const value = `Received gift value: ${receiptCoins} coins per gift`
    return [value, learned, catalogCoins && price].filter(Boolean).join(' · ')
  }
  if (catalogSource === 'tiktok') {
    // Only an explicit `false` means no longer listed; an entry without the field counts as
    // listed.
    const listed = gift.catalogAvailable !== false
    return `${listed ? 'From TikTok’s LIVE gift catalog' : 'Previously listed by TikTok'} · cached · ${price}`
  }
  const seen = `Seen in ${counted(eventCount ?? 0, 'observation')}`
  return gift.catalogUpdatedAt ? `${seen} · ${price}` : seen
}

export function giftCatalogSummary(gifts: Gifts): string {
  const count = (has: (gift: TikTokGiftCatalogEntry) => unknown) => gifts.filter(has).length
  const cached = count(({ catalogUpdatedAt }) => catalogUpdatedAt)
  const observed = count(({ eventCount }) => eventCount > 0)
  const valued = count(({ receiptCoins }) => receiptCoins)
  // ISO times of one form sort as text in order of time, so the last is the newest. Missing ones
  // sort to the front.
  const updated = gifts
    .map(({ catalogUpdatedAt }) => catalogUpdatedAt ?? '')
    .sort()
    .at(-1)
  const choices = `${gifts.length} choices · ${cached} cached from TikTok · ${observed} observed on this computer.`
  return [
    choices,
    valued > 0 && `${valued} received gift values learned.`,
    updated && `Last catalog update: ${moment(updated)}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** The gift that a typed name means; nothing when gifts with different ids have that name. */
export function uniqueTikTokGift(gifts: Gifts, name: string): TikTokGiftCatalogEntry | undefined {
  const key = giftNameKey(name)
  const named = gifts.filter((gift) => giftNameKey(gift.name) === key)
  // Ids are counted, not entries: two entries that share an id still mean one gift, and one with
  // an id is preferred.
  const ids = new Set(named.map(({ giftId }) => giftId).filter(Boolean))
  return ids.size > 1 ? undefined : (named.find(({ giftId }) => giftId) ?? named[0])
}
