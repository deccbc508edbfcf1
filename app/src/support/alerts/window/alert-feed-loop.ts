import { Listeners } from '../../../base/core/listeners.ts'
import type { AlertPollResult } from '../alert-poll.ts'
import type { AlertUpdates } from './alert-updates.ts'

/** Short, since the invitation to a points drop is only spoken while recent answers say that viewers can still enter. */
const BETWEEN_POLLS = 2000
/** The service hands out its events a page at a time. After so many there may be more, and support may be among them. */
const FLOOD = 50

/** One answer of the alert feed, for the creator who is still connected. */
export interface AlertFeedAnswer {
  creatorId: string
  answer: AlertPollResult
  /** How long the answer took. */
  ageMilliseconds: number
}

/** What the main window hears of the stream while a session runs. */
export interface AlertFeedNews {
  readonly answered: Listeners<AlertFeedAnswer>
  /** Nobody knows any more what happens on the stream: no session runs, or the feed doesn't answer. */
  readonly lost: Listeners<void>
}

/** Asks for new stream events while a session runs, one question at a time. */
export function startAlertFeedLoop(
  pollAlerts: (after: number, initialize: boolean) => Promise<AlertPollResult>,
  updates: AlertUpdates,
): AlertFeedNews {
  const answered = new Listeners<AlertFeedAnswer>()
  const lost = new Listeners<void>()
  let alertCursor = { creatorId: '', at: 0 }
  let alertPollInitialized = false
  let alertPollBusy = false

  /** Answers whether more events may wait behind these. */
  async function ask(creatorId: string, generation: number): Promise<boolean> {
    if (alertCursor.creatorId !== creatorId) {
      // Another creator's feed has cursors of its own.
      alertCursor = { creatorId, at: 0 }
      alertPollInitialized = false
    }
    const asked = performance.now()
    const answer = await pollAlerts(alertCursor.at, !alertPollInitialized)
    updates.syncAlertDeliveryScope()
    if (updates.generation !== generation) return false
    updates.showAlertDeliveryResult(creatorId, generation, true)
    alertPollInitialized = true
    const hasMoved = answer.cursor > alertCursor.at
    alertCursor.at = Math.max(alertCursor.at, answer.cursor)
    void answered.tell({ creatorId, answer, ageMilliseconds: performance.now() - asked })
    return hasMoved && answer.events.length >= FLOOD
  }

  async function pollTavrinShoutouts(): Promise<void> {
    updates.syncAlertDeliveryScope()
    if (alertPollBusy) return
    const { scope, generation } = updates
    if (!scope) {
      alertPollInitialized = false
      void lost.tell()
      return
    }
    alertPollBusy = true
    let hasMore = false
    try {
      hasMore = await ask(scope, generation)
    } catch {
      // The header says so, and the next question repeats this one.
      void lost.tell()
      updates.showAlertDeliveryResult(scope, generation, false)
    } finally {
      alertPollBusy = false
    }
    if (hasMore) void pollTavrinShoutouts()
  }

  setInterval(() => void pollTavrinShoutouts(), BETWEEN_POLLS)
  return { answered, lost }
}
