import { isRecord, record } from './normalize.ts'

/** What a TikTok LIVE counts. The window hears of its viewers in a way of their own. */
const tiktokCounters = ['chatObservations', 'giftNoticeUpdates', 'viewerDisplayText', 'viewerDisplayAt']

/** Between two lines, a chat waits for the next. */
export const isReading = (state: unknown) => state === 'waiting' || state === 'receiving'

/**
 * What changes with every poll or line of a chat shows nowhere by itself, so it never causes a push. Only a chat's first
 * line is news.
 */
function withoutCounters(snapshot: unknown): unknown {
  if (!isRecord(snapshot) || !isRecord(snapshot.readerHealth)) return snapshot
  const readers = Object.entries(snapshot.readerHealth).map(([platform, health]) => {
    if (!isRecord(health)) return [platform, health]
    const { diagnostics: _, lastMessageAt, ...shown } = health
    if (!isReading(shown.state)) return [platform, shown]
    return [platform, { stalled: shown.stalled, reads: Boolean(lastMessageAt) }]
  })
  const tiktok = Object.entries(record(snapshot.directTikTok)).filter(([name]) => !tiktokCounters.includes(name))
  return { ...snapshot, readerHealth: Object.fromEntries(readers), directTikTok: Object.fromEntries(tiktok) }
}

/** Lets a snapshot through only when it differs from the last one that it let through. */
export class StatusEmissionGate {
  #last = ''

  shouldEmit(snapshot: unknown): boolean {
    const body = JSON.stringify(withoutCounters(snapshot))
    if (body === this.#last) return false
    this.#last = body
    return true
  }

  reset(): void {
    this.#last = ''
  }
}
