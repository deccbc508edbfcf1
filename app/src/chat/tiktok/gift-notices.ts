import { isRecord, list } from '../../base/core/normalize.ts'
import { tikTokGiftImageUrl } from './gift-pictures.ts'
import type { DirectGiftNotice, DirectSupportNotice } from './observations.ts'
import { isRowKey, MOST_GIFTS, pageCount, pageWords } from './page-values.ts'

const MOST_NOTICES = 20

/** The newest notices of one look at the page. Those that can't be what they say are left out. */
function newest<Notice>(value: unknown, read: (notice: Record<string, unknown>) => Notice | undefined): Notice[] {
  if (!Array.isArray(value)) return []
  return list(value.slice(-MOST_NOTICES), MOST_NOTICES, (notice) => (isRecord(notice) ? read(notice) : undefined))
}

/** The time in its ISO form; nothing for one that doesn't parse or lies further ahead than clocks differ. */
function noticeTime(value: unknown, latest: number): string | undefined {
  const at = typeof value === 'string' ? Date.parse(value) : Number.NaN
  return at <= latest ? new Date(at).toISOString() : undefined
}

/** A notice as it was kept, by whatever clock. */
export function keptGiftNotice(value: unknown): DirectGiftNotice | undefined {
  return directGiftNotices([value], Number.POSITIVE_INFINITY)[0]
}

export function directGiftNotices(value: unknown, now = Date.now()): DirectGiftNotice[] {
  return newest(value, (notice) => {
    const giftName = pageWords(notice.giftName, 100)
    const senderDisplayName = pageWords(notice.senderDisplayName, 80)
    const displayedQuantity = pageCount(notice.displayedQuantity, MOST_GIFTS)
    const observedAt = noticeTime(notice.observedAt, now + 5000)
    if (!giftName || !displayedQuantity || !observedAt) return undefined
    return {
      giftName,
      ...(senderDisplayName && { senderDisplayName }),
      displayedQuantity,
      imageUrl: tikTokGiftImageUrl(notice.imageUrl),
      observedAt,
      ...(isRowKey(notice.rowKey) && { rowKey: notice.rowKey }),
    }
  })
}

/** The same for one notice however often it is shown: its number grows while a streak goes on. */
export function giftNoticeKey({ giftName, observedAt, senderDisplayName = '' }: DirectGiftNotice): string {
  return JSON.stringify([giftName, observedAt, senderDisplayName])
}

/** Notices of subscriptions and follows. */
export function directSupportNotices(value: unknown, now = Date.now()): DirectSupportNotice[] {
  return newest(value, (notice) => {
    const text = pageWords(notice.text, 300)
    const observedAt = noticeTime(notice.observedAt, now + 2000)
    return text && observedAt ? { text, observedAt } : undefined
  })
}
