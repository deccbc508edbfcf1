/*
 * Holds the sentences that tell how the timer and its support collection fare, and picks the one
 * about TikTok gifts. giftHealth first checks that the timer takes support at all, then weighs the
 * latest recent outcome from the page against the latest from the timer. It keeps nothing itself:
 * state, outcomes and time come from the caller.
 */
import { directTimerAcceptsSupport, type SubathonState } from '../subathon-timer.ts'

export const health = {
  connected: 'Supporter event service connected. Enabled triggers need their platform connections.',
  delayed:
    'Supporter-event collection is delayed. The timer continues locally; check platform connections and service availability.',
  tooLong:
    'Collection was offline beyond the one-day event history. Review missed support before resuming; Resume skips older events.',
  streamEnded:
    'Stream ended. Subathon paused with remaining time and history kept. Resume it when your next stream is ready.',
  asleep: 'This computer was asleep, so the timer is paused with the time it had. Resume it when your stream goes on.',
  restarted: 'Supporter history began anew at the service. The timer kept its time and counts new support.',
  recovery: 'Subathon is paused with its saved time. Resume it when your next stream is ready.',
  idle: 'Supporter-event collection begins when you start the timer.',
} as const

const FRESH_MS = 120_000

/** What became of one TikTok gift. */
export interface GiftOutcome {
  at: number
  /** "capture" comes from the page, "count" from the timer. */
  kind: 'capture' | 'count'
  session: number
  message: string
  /** Told in place of what was counted before it. */
  urgent?: boolean
}

const noGifts =
  'Gift timing is not active in the saved timer state; review enabled rules, saved rates and Resume if recovery is required.'
const noGiftYet = 'Waiting for an accepted completed native gift receipt. Recent Support notices alone cannot add time.'

/** How TikTok's gifts fare, in a sentence. */
export function giftHealth(state: SubathonState, outcomes: readonly GiftOutcome[], now: number): string {
  if (!directTimerAcceptsSupport(state, now)) return noGifts
  // An outcome exactly 120,000 ms old is already dropped. The searches below need the list ordered
  // from oldest to newest.
  const fresh = outcomes.filter(({ at, session }) => session === state.session && now - at < FRESH_MS)
  const capture = fresh.findLast(({ kind }) => kind === 'capture')
  const count = fresh.findLast(({ kind }) => kind === 'count')
  // With a count at 10,000, an urgent capture at 10,000 or 15,000 wins, while one at 5,000 yields.
  // A capture that isn't urgent shows only where no fresh count exists.
  if (capture?.urgent && (!count || capture.at >= count.at)) return capture.message
  return (count ?? capture)?.message ?? noGiftYet
}
