import { counted, countText } from '../../base/core/counted.ts'
import { isRecord, numberFromText, record } from '../../base/core/normalize.ts'
import type { AlertEvent } from './alert-event.ts'

/** Gifts from one amount to another play media of their own. Amounts are in the platform's unit. */
export interface GiftRange {
  minimum: number
  /** The last amount that belongs to it; without one it has no end. */
  maximum?: number
  soundAssetId?: string
  visualAssetId?: string
}

export const giftRangeLimit = 10
export const giftRangeMaximumAmount = 1_000_000_000

interface Unit {
  one: string
  many: string
  /** Set where the unit is money; amounts are then written as money. */
  money?: string
}

export const giftRangeUnits = {
  twitch: { one: 'Bit', many: 'Bits' },
  kick: { one: 'KICK', many: 'KICKs' },
  tiktok: { one: 'coin', many: 'coins' },
  youtube: { one: 'US dollar', many: 'US dollars', money: 'US$' },
  rumble: { one: 'dollar', many: 'dollars', money: '$' },
} as const satisfies Record<string, Unit>

export type GiftRangePlatform = keyof typeof giftRangeUnits

export const directTikTokSizeNotice =
  'Direct TikTok does not report coin amounts, so size ranges are off while it is your TikTok connection. Every TikTok gift uses this alert.'

export interface GiftTrigger {
  platform?: string
  eventType?: string
  detail?: string
  giftId?: string
}

/** The platform whose own gift alert this is. Only that alert has sizes: a named gift or a general alert has none. */
export function giftRangePlatform(rule: GiftTrigger | undefined): GiftRangePlatform | undefined {
  if (rule?.eventType !== 'gift' || rule.detail || rule.giftId) return undefined
  return Object.hasOwn(giftRangeUnits, rule.platform ?? '') ? (rule.platform as GiftRangePlatform) : undefined
}

/** A whole number above 0, also when it arrived as text. */
function positive(value: unknown): number | undefined {
  const number = numberFromText(value)
  return Number.isSafeInteger(number) && (number as number) > 0 ? (number as number) : undefined
}

function dollars(event: AlertEvent, ...kinds: string[]): number | undefined {
  const { kind, currency, valueCents } = record(event.support)
  if (!kinds.includes(String(kind)) || currency !== 'USD') return undefined
  const cents = positive(valueCents)
  return cents && Math.floor(cents / 100)
}

/** How much was given, in the unit of the platform's ranges; nothing when the event doesn't tell. */
export function giftAmount(event: AlertEvent): number | undefined {
  const gift = String(event.giftName ?? '')
    .trim()
    .toLowerCase()
  if (gift === 'gifted subscription') return undefined
  const quantity = positive(event.giftQuantity)
  switch (String(event.platform ?? '').toLowerCase()) {
    case 'twitch':
      return gift === 'bits' ? quantity : undefined
    case 'kick':
      return /gift|kicks/i.test(event.eventType ?? '') ? quantity : undefined
    case 'tiktok': {
      const coins = positive(event.giftCoins)
      return coins && coins * (quantity ?? 1)
    }
    case 'youtube':
      return dollars(event, 'super-chat', 'super-sticker')
    case 'rumble':
      return dollars(event, 'rant')
    default:
      return undefined
  }
}

function span({ minimum, maximum = Number.POSITIVE_INFINITY }: GiftRange): number {
  return maximum - minimum
}

/** The narrowest range that covers the amount; of two equally narrow ones the higher. */
export function chooseGiftRange(
  ranges: readonly GiftRange[] | undefined,
  amount: number | undefined,
): GiftRange | undefined {
  if (amount === undefined) return undefined
  return ranges
    ?.filter(({ minimum, maximum = Number.POSITIVE_INFINITY }) => minimum <= amount && amount <= maximum)
    .sort((one, other) => (span(one) === span(other) ? other.minimum - one.minimum : span(one) - span(other)))[0]
}

function bound(value: unknown, least: number): number | undefined {
  const number = numberFromText(value)
  const fits = Number.isInteger(number) && (number as number) >= least && (number as number) <= giftRangeMaximumAmount
  return fits ? (number as number) : undefined
}

function assetId(value: unknown): string | undefined {
  return typeof value === 'string' && /^[\w-]{1,100}$/.test(value) ? value : undefined
}

function normalizeGiftRange(value: unknown): GiftRange {
  const given = isRecord(value) ? value : {}
  const minimum = bound(given.minimum, 1)
  if (minimum === undefined) throw new Error('Each size range needs a whole-number starting amount of at least 1.')
  const open = given.maximum === undefined || given.maximum === null || given.maximum === ''
  const maximum = open ? undefined : bound(given.maximum, minimum)
  if (!open && maximum === undefined) {
    throw new Error("A range's upper amount must be a whole number no smaller than its starting amount.")
  }
  const soundAssetId = assetId(given.soundAssetId)
  const visualAssetId = assetId(given.visualAssetId)
  if (!soundAssetId && !visualAssetId) throw new Error('Choose a sound or a picture for each size range.')
  return {
    minimum,
    ...(maximum !== undefined && { maximum }),
    ...(soundAssetId && { soundAssetId }),
    ...(visualAssetId && { visualAssetId }),
  }
}

/** Throws the sentence that tells the creator what is wrong with the first range that can't be kept. */
export function normalizeGiftRanges(value: unknown): GiftRange[] {
  if (value === undefined || value === null) return []
  if (!Array.isArray(value) || value.length > giftRangeLimit) {
    throw new Error(`Use at most ${giftRangeLimit} size ranges.`)
  }
  return value.map(normalizeGiftRange)
}

export function giftRangeLabel({ minimum, maximum }: GiftRange, platform: GiftRangePlatform): string {
  const { one, many, money }: Unit = giftRangeUnits[platform]
  const amount = (value: number) => `${money ?? ''}${countText(value)}`
  const unit = money ? '' : ` ${many}`
  if (maximum === undefined) return `${amount(minimum)}${unit} or more`
  if (money) return `${amount(minimum)}${maximum === minimum ? ' to ' : '–'}${amount(maximum)}.99`
  if (maximum === minimum) return counted(minimum, one, many)
  return `${amount(minimum)}–${amount(maximum)}${unit}`
}

export function giftRangesUnavailable(platform: string, { tiktokDirect = false }: { tiktokDirect?: boolean }): string {
  return platform === 'tiktok' && tiktokDirect ? directTikTokSizeNotice : ''
}
