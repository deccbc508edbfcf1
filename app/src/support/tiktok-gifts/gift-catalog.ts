import { isMoment, list, record } from '../../base/core/normalize.ts'
import { giftNameKey, type TikTokGiftCatalogEntry, tikTokGiftImageUrl } from '../../chat/tiktok/gift-pictures.ts'
import { directGiftReceipt, receivedGiftId } from '../../chat/tiktok/gift-receipts.ts'
import { MOST_COINS, pageCount, pageWords } from '../../chat/tiktok/page-values.ts'
import { newestFirst, parseTikTokGiftCatalog, withStarterNames } from './gift-sightings.ts'

/** One gift of TikTok's own list. */
export interface NativeTikTokGift {
  giftId: string
  name: string
  imageUrl?: string
  /** TikTok's price of one gift. */
  catalogCoins?: number
}

export interface ProviderGift extends NativeTikTokGift {
  /** TikTok's newest list holds it. */
  available: boolean
  /** When a list last held it. */
  seenAt: string
}

/** What somebody paid for one gift. */
export interface ReceiptValue {
  giftId: string
  name?: string
  unitCoins: number
  seenAt: string
}

/** What this computer knows of the gifts on one channel. */
export interface DirectGiftCatalogState {
  version: 1
  /** When TikTok's list was last taken in; empty before the first time. */
  updatedAt: string
  provider: ProviderGift[]
  observations: TikTokGiftCatalogEntry[]
  receiptValues: ReceiptValue[]
}

const MOST_GIFTS_LISTED = 2000
const MOST_GIFTS_KEPT = 5000
const LONGEST_NAME = 100
const GIFT_ID = /^[1-9]\d{0,23}$/

function nativeGift(value: unknown): NativeTikTokGift | undefined {
  const { giftId, name, catalogCoins, imageUrl } = record(value)
  // An emoji can be made of several, which stay together only as TikTok wrote them.
  const words = typeof name === 'string' && name.length <= LONGEST_NAME ? name.trim().replace(/\s+/g, ' ') : ''
  const coins = pageCount(catalogCoins, MOST_COINS)
  if (typeof giftId !== 'string' || !GIFT_ID.test(giftId)) return undefined
  if (!words || /[\u0000-\u001f\u007f]/.test(String(name))) return undefined
  if (catalogCoins !== undefined && !coins) return undefined
  const picture = tikTokGiftImageUrl(imageUrl)
  return { giftId, name: words, ...(picture && { imageUrl: picture }), ...(coins && { catalogCoins: coins }) }
}

/** TikTok's list as the page delivers it. One gift that can't be understood puts the whole list in doubt. */
export function parseNativeGifts(value: unknown): NativeTikTokGift[] {
  const gifts = new Map<string, NativeTikTokGift>()
  const rows = Array.isArray(value) && value.length <= MOST_GIFTS_LISTED ? value : []
  for (const row of rows) {
    const gift = nativeGift(row)
    const known = gift && gifts.get(gift.giftId)
    if (!gift || (known && JSON.stringify(known) !== JSON.stringify(gift))) throw new Error('catalog-format')
    gifts.set(gift.giftId, gift)
  }
  if (gifts.size === 0) throw new Error('catalog-format')
  return [...gifts.values()]
}

function providerGift(value: unknown): ProviderGift | undefined {
  const gift = nativeGift(value)
  const { available, seenAt } = record(value)
  return gift && isMoment(seenAt) ? { ...gift, available: available === true, seenAt } : undefined
}

function receiptValue(value: unknown): ReceiptValue | undefined {
  const { giftId, seenAt, ...saved } = record(value)
  const unitCoins = pageCount(saved.unitCoins, MOST_COINS)
  const name = pageWords(saved.name, LONGEST_NAME)
  if (typeof giftId !== 'string' || !GIFT_ID.test(giftId) || !unitCoins || !isMoment(seenAt)) return undefined
  return { giftId, ...(name && { name }), unitCoins, seenAt }
}

/** Each gift once. */
function byId<Gift extends { giftId: string }>(value: unknown, read: (entry: unknown) => Gift | undefined): Gift[] {
  return [...new Map(list(value, MOST_GIFTS_KEPT, read).map((gift) => [gift.giftId, gift])).values()]
}

export function parseDirectGiftCatalog(stored: unknown): DirectGiftCatalogState {
  const saved = record(stored)
  return {
    version: 1,
    updatedAt: isMoment(saved.updatedAt) ? saved.updatedAt : '',
    provider: byId(saved.provider, providerGift),
    observations: parseTikTokGiftCatalog(saved.observations),
    receiptValues: byId(saved.receiptValues, receiptValue),
  }
}

/** Takes TikTok's newest list in. A gift that it no longer holds stays, and so does a picture that it leaves out. */
export function mergeNativeGiftMetadata(
  catalog: DirectGiftCatalogState,
  gifts: readonly NativeTikTokGift[],
  now: string,
): DirectGiftCatalogState {
  const provider = new Map(catalog.provider.map((gift) => [gift.giftId, { ...gift, available: false }]))
  for (const gift of gifts) {
    const { catalogCoins: _formerPrice, ...known } = provider.get(gift.giftId) ?? {}
    provider.set(gift.giftId, { ...known, ...gift, available: true, seenAt: now })
  }
  if (provider.size > MOST_GIFTS_KEPT) throw new Error('catalog-limit')
  return { ...catalog, updatedAt: now, provider: [...provider.values()] }
}

/**
 * Learns from a completed gift what one such gift is worth. Answers the same catalog when there is nothing new in it, so
 * that gifts of one price are saved once.
 */
export function mergeNativeReceiptValue(
  catalog: DirectGiftCatalogState,
  value: unknown,
  now: number,
): DirectGiftCatalogState {
  const receipt = directGiftReceipt(value)
  if (!receipt?.coins || Math.abs(now - receipt.createdAt) > 120_000 || Math.abs(now - receipt.observedAt) > 10_000) {
    return catalog
  }
  const giftId = receivedGiftId(receipt)
  const unitCoins = receipt.coins / receipt.quantity
  if (!GIFT_ID.test(giftId) || !Number.isInteger(unitCoins)) return catalog

  const known = catalog.receiptValues.find((row) => row.giftId === giftId)
  const name = receipt.giftName ?? known?.name
  const same = known?.unitCoins === unitCoins && known.name === name
  const age = known ? receipt.createdAt - Date.parse(known.seenAt) : 1
  // Of two gifts sent in one moment with different values, nobody knows which holds.
  const doubtful = age === 0 && (known?.unitCoins !== unitCoins || known.name !== undefined)
  if (same || age < 0 || doubtful) return catalog
  const others = catalog.receiptValues.filter((row) => row !== known)
  if (others.length >= MOST_GIFTS_KEPT) return catalog
  const learned = { giftId, ...(name && { name }), unitCoins, seenAt: new Date(receipt.createdAt).toISOString() }
  return { ...catalog, receiptValues: [...others, learned] }
}

/** The gifts to choose from: TikTok's own, then those only seen here, then suggestions. */
export function directGiftCatalogChoices(catalog: DirectGiftCatalogState): TikTokGiftCatalogEntry[] {
  const seen = new Map(catalog.observations.toReversed().map((gift) => [sightingKey(gift), gift]))
  const providerNames = countNames(catalog.provider)
  const provider = catalog.provider
    .toSorted((a, b) => Number(b.available) - Number(a.available) || a.name.localeCompare(b.name))
    .map((gift) => {
      const name = giftNameKey(gift.name)
      const keys = [`id:${gift.giftId}`, ...(providerNames.get(name) === 1 ? [`name:${name}`] : [])]
      const key = keys.find((candidate) => seen.has(candidate)) ?? ''
      const sighting = seen.get(key)
      seen.delete(key)
      return providerChoice(gift, sighting)
    })
  const choices = [...provider, ...newestFirst([...seen.values()])]
  return withStarterNames(withReceivedValues(choices, catalog.receiptValues))
}

function sightingKey({ giftId, name }: TikTokGiftCatalogEntry): string {
  return giftId ? `id:${giftId}` : `name:${giftNameKey(name)}`
}

function countNames(gifts: readonly { name?: string }[]): Map<string, number> {
  const names = new Map<string, number>()
  for (const { name } of gifts) names.set(giftNameKey(name), (names.get(giftNameKey(name)) ?? 0) + 1)
  return names
}

function providerChoice(gift: ProviderGift, sighting?: TikTokGiftCatalogEntry): TikTokGiftCatalogEntry {
  const { giftId, name, available, seenAt, catalogCoins } = gift
  const newer = sighting?.imageUrl && Date.parse(sighting.lastSeenAt) > Date.parse(seenAt)
  const imageUrl = (newer ? sighting.imageUrl : gift.imageUrl) ?? sighting?.imageUrl
  return {
    ...(sighting ?? unseen),
    giftId,
    name,
    ...(imageUrl && { imageUrl }),
    catalogSource: sighting ? 'observed' : 'tiktok',
    catalogAvailable: available,
    catalogUpdatedAt: seenAt,
    ...(catalogCoins && { catalogCoins }),
  }
}

const unseen = { coinValue: 0, firstSeenAt: '', lastSeenAt: '', eventCount: 0 }

function withReceivedValues(
  gifts: readonly TikTokGiftCatalogEntry[],
  values: readonly ReceiptValue[],
): TikTokGiftCatalogEntry[] {
  const choices = [...gifts]
  const at = new Map(choices.map((gift, index) => [sightingKey(gift), index] as const).toReversed())
  const valueNames = countNames(values)
  for (const { giftId, name, unitCoins, seenAt } of values) {
    const key = giftNameKey(name)
    // A gift that was only ever seen by its name is this one, unless another one is called the same.
    const named = key && valueNames.get(key) === 1 ? at.get(`name:${key}`) : undefined
    const index = at.get(`id:${giftId}`) ?? named ?? choices.length
    const known = choices[index] ?? { ...unseen, name: name ?? `TikTok gift #${giftId}`, catalogSource: 'observed' }
    choices[index] = { ...known, giftId, receiptCoins: unitCoins, receiptValueAt: seenAt }
  }
  return choices
}

const sentences: Readonly<Record<string, string>> = {
  connection: 'The gift list isn’t ready. Connect TikTok during a LIVE, then refresh again.',
  unconfirmed: 'TikTok didn’t confirm its gift list. Your cached gifts are kept; try again in a moment.',
  'catalog-format': 'TikTok’s gift list couldn’t be read. Your cached gifts are kept.',
  'catalog-limit': 'TikTok’s gift list is longer than Tavrin can keep. Your cached gifts are kept.',
}

export function giftCatalogError(code: unknown): string {
  const known = typeof code === 'string' && Object.hasOwn(sentences, code) ? sentences[code] : undefined
  return known ?? sentences.unconfirmed!
}
