import { isRecord, withoutAbsent } from '../../base/core/normalize.ts'
import type { DirectGiftReceipt } from './observations.ts'
import { MOST_COINS, MOST_GIFTS, pageCount, pageWords } from './page-values.ts'

/**
 * A completed gift as those who count it get it. They keep its key, so that the same gift never counts again, even after
 * a restart of the app.
 */
export interface KeyedGiftReceipt extends Omit<DirectGiftReceipt, 'id' | 'giftName'> {
  /** The SHA-256 of the receipt's id: 64 hexadecimal digits. */
  key: string
}

const RECEIPT_ID = /^\d{1,30}:\d{1,30}:(\d{1,30}):[gm]\d{1,30}$/

/** The receipt as far as it can be trusted; nothing when it doesn't say which gifts, how many and when. */
export function directGiftReceipt(value: unknown): DirectGiftReceipt | undefined {
  if (!isRecord(value)) return undefined
  const { id, createdAt, observedAt } = value
  const quantity = pageCount(value.quantity, MOST_GIFTS)
  if (typeof id !== 'string' || !RECEIPT_ID.test(id) || !quantity) return undefined
  if (!isMoment(createdAt) || !isMoment(observedAt)) return undefined
  return withoutAbsent({
    id,
    giftName: pageWords(value.giftName, 100) || undefined,
    quantity,
    coins: pageCount(value.coins, MOST_COINS),
    createdAt,
    observedAt,
  }) as DirectGiftReceipt
}

function isMoment(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}

/** TikTok's number for the gift. */
export function receivedGiftId({ id }: Pick<DirectGiftReceipt, 'id'>): string {
  return RECEIPT_ID.exec(id)?.[1] ?? ''
}

const rejections = new Map<unknown, string>([
  ['gift-data', ' The native gift record was missing; profile data alone is insufficient.'],
  ['gift-id', ' The native gift identity was missing or inconsistent.'],
  ['message-id', ' The native receipt identity was missing or unsupported.'],
  ['room-id', ' The native room identity was missing or unsupported.'],
  ['sender-id', ' The native sender identity was missing or unsupported.'],
  ['quantity', ' The native gift quantity was missing or invalid.'],
  ['time', ' The native gift send time was missing or outside the accepted time window.'],
  ['gift-name', ' The native gift name did not match the visible gift.'],
  ['sender-name', ' The native display name did not match the visible sender.'],
  ['display-quantity', ' The native gift quantity did not match the visible quantity.'],
  ['gift-type', ' The native gift type was missing or unsupported.'],
  ['streak-id', ' A streak identity was missing; the purchase group cannot be deduplicated.'],
  ['recipient', ' The gift recipient could not be matched to this creator; co-host gifts are excluded.'],
  ['ambiguous', ' Conflicting native gift records were found in the same row.'],
  ['fields', ' More than one native field failed validation.'],
])

/** Why the last gift didn't count, to follow the sentence that says so; empty for an unknown reason. */
export function nativeGiftRejectionMessage(reason: unknown): string {
  return rejections.get(reason) ?? ''
}

const captures = new Map<unknown, string>([
  ['native-rejected', 'The last TikTok gift was not added.'],
  ['native-unavailable', 'TikTok showed a gift notice without a complete native receipt. No timer time was added.'],
  ['pending-streak', 'The latest TikTok gift streak is still in progress. Time is added after native completion.'],
  ['captured', 'A completed native gift was captured; timer acceptance is not yet confirmed.'],
])

/** What became of the newest gift; empty for an unknown state. */
export function nativeGiftCaptureMessage(state: unknown, reason: unknown): string {
  const sentence = captures.get(state) ?? ''
  if (state !== 'native-rejected') return sentence
  return sentence + (nativeGiftRejectionMessage(reason) || ' Native receipt validation failed.')
}
