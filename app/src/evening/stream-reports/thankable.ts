import type { StreamWords } from '../../chat/chat-rules/stream-words.ts'
import type { DirectGiftNotice } from '../../chat/tiktok/observations.ts'
import { eventViewer } from '../../support/stream-events/event-viewer.ts'
import type { CreditEntry, StreamRecap } from './stream-recap.ts'

/** Whom a row thanks. What earlier versions kept tells it in its sentence alone. */
export const creditViewer = (row: Omit<CreditEntry, 'reference'>) => row.viewer ?? eventViewer(row)

/** The report as it is kept, with the names as they came. */
export function withoutRemoved(recap: StreamRecap, { isRemoved }: Pick<StreamWords, 'isRemoved'>): StreamRecap {
  return thankable(recap, { isRemoved, posted: (viewer) => (typeof viewer === 'string' ? viewer : viewer.name) })
}

/**
 * The report with which the creator thanks in public: nobody whom a platform has removed is in it, and every other name
 * stands there as in a line that is posted. What they gave still counts in its totals.
 */
export function thankable(recap: StreamRecap, words: Pick<StreamWords, 'isRemoved' | 'posted'>): StreamRecap {
  function credit(entry: CreditEntry): CreditEntry[] {
    const viewer = creditViewer(entry)
    if (words.isRemoved(viewer)) return []
    return [viewer.name ? { ...entry, title: entry.title.replace(viewer.name, () => words.posted(viewer)) } : entry]
  }
  function notice(gift: DirectGiftNotice): DirectGiftNotice[] {
    const { senderDisplayName: name, observedAt: at } = gift
    if (!name) return [gift]
    const viewer = { name, platform: 'tiktok', at }
    return words.isRemoved(viewer) ? [] : [{ ...gift, senderDisplayName: words.posted(viewer) }]
  }
  const { credits, analytics } = recap
  const shown = analytics?.directTikTok
  return {
    ...recap,
    ...(credits && { credits: credits.flatMap(credit) }),
    ...(shown && { analytics: { ...analytics, directTikTok: { ...shown, gifts: shown.gifts.flatMap(notice) } } }),
  }
}
