import { giftNameKey } from '../tiktok/gift-pictures.ts'
import type { DirectGiftReceipt, GiftReceiptCapture } from '../tiktok/observations.ts'
import { MOST_COINS, MOST_GIFTS, pageCount, pageWords } from '../tiktok/page-values.ts'
import type { PageRow } from './page-bridge.ts'
import { STREAK_GIFT } from './page-map.ts'

const OLDEST_GIFT = 120_000
const CLOCK_LEAD = 10_000

/** What the record behind a gift's row comes to. */
export interface GiftReading {
  capture: GiftReceiptCapture
  /** Also for a streak that is still going on, with the gifts sent so far. */
  receipt?: DirectGiftReceipt
  finished: boolean
}

const isId = (value: string | undefined) => /^\d{1,30}$/.test(value ?? '')

/** A whole number above zero, however the page groups its digits; 0 for anything else, such as "1.2K". */
export function countOf(words: string | undefined): number {
  const digits = (words ?? '').replace(/^[x×]\s*/i, '').replace(/(?<=\d)[.,\s](?=\d{3}\b)/g, '')
  return /^\d{1,15}$/.test(digits) ? Number(digits) : 0
}

function faults({ shown, record = {} }: PageRow, handle: string, now: number): string[] {
  const { giftId, messageId, roomId, userId, quantity, createdAt, giftName, giftType, streakId, recipient, name } =
    record
  const count = Number(quantity)
  const sent = Number(createdAt)
  const shownCount = countOf(shown.quantity)
  const checks: Record<string, boolean> = {
    'gift-id': isId(giftId),
    'message-id': isId(messageId),
    'room-id': isId(roomId),
    'sender-id': isId(userId),
    quantity: pageCount(count, MOST_GIFTS) !== undefined,
    time: sent >= now - OLDEST_GIFT && sent <= now + CLOCK_LEAD,
    'gift-name': !shown.gift || !giftName || giftNameKey(shown.gift) === giftNameKey(giftName),
    'sender-name': !shown.name || !name || pageWords(shown.name, 100) === pageWords(name, 100),
    'gift-type': /^\d{1,3}$/.test(giftType ?? ''),
    'streak-id': giftType !== STREAK_GIFT || isId(streakId),
    recipient: !recipient || recipient.toLowerCase() === handle.toLowerCase(),
    // The picture on the page may still be counting up to what was sent.
    'display-quantity': shownCount === 0 || shownCount <= count,
  }
  return Object.keys(checks).filter((name) => !checks[name])
}

/** Reads the record behind a gift. What the page shows is never enough: it has neither a value nor an end. */
export function readGift(row: PageRow, handle: string, now = Date.now()): GiftReading {
  const refused = (state: GiftReceiptCapture['state'], reason = '') => ({ capture: { state, reason }, finished: false })
  const { record } = row
  if (!record) return refused('native-unavailable')
  if (!record.giftId && !record.quantity) return refused('native-rejected', 'gift-data')
  const [fault, ...more] = faults(row, handle, now)
  if (fault) return refused('native-rejected', more.length > 0 ? 'fields' : fault)

  const streak = record.giftType === STREAK_GIFT
  const finished = !streak || record.finished === '1'
  const quantity = Number(record.quantity)
  const coins = pageCount(Number(record.giftCoins) * quantity, MOST_COINS)
  const purchase = streak ? `g${record.streakId}` : `m${record.messageId}`
  return {
    capture: { state: finished ? 'captured' : 'pending-streak', reason: '' },
    finished,
    receipt: {
      id: `${record.roomId}:${record.userId}:${record.giftId}:${purchase}`,
      ...(record.giftName && { giftName: record.giftName }),
      quantity,
      ...(coins && { coins }),
      createdAt: Number(record.createdAt),
      observedAt: now,
    },
  }
}
