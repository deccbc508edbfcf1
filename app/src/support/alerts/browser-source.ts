/** Below it lies one "Alerts & Giveaways" browser source a project; `?format=` says in which of its two formats. */
export const ALERTS_PAGE = '/browser/alerts-giveaways/'

/** A source asks every second; one that was heard of within this time is there. */
const HEARD_MS = 5000

export function sourceConnected(seenAt: number, now: number): boolean {
  return seenAt > 0 && now - seenAt < HEARD_MS
}
