import { record, text, type UnknownRecord, wholeNumber } from '../../../base/core/normalize.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { SOURCE_AGE_HEADER } from '../overlay-alert.ts'
import { NOT_SHOWN_YET } from './alert-queue.ts'

const EVERY = 1000
const LONGEST_CREATOR = 64

/** Reads what is new for this source, with a cursor for the service's events, the tests and the TikTok notices. */
export function createEventsFeed(heard: (answer: UnknownRecord) => void): Feed {
  let cursors = { after: 0, testAfter: 0, directAfter: -1 }
  /** By `performance.now`. */
  let opened = 0
  let initialized = false
  /** Whose events the cursor counts; before the first of them, who was in force when the page began. */
  let creator = ''

  /**
   * Where nobody answers, the app may be about to start anew, and counts what begins on this computer from 0 then. One that
   * refuses or takes too long still runs, and would send again what has played.
   */
  function lost(error: unknown): never {
    const isGone = error instanceof TypeError
    if (isGone) cursors = { ...cursors, testAfter: 0, directAfter: Math.min(cursors.directAfter, 0) }
    throw error
  }

  return {
    everyMs: EVERY,
    async read() {
      // Viewers see it only from now on. What the scene before it could no longer show is news, too.
      if (document.hidden) opened = performance.now() - NOT_SHOWN_YET
      const { after, testAfter, directAfter } = cursors
      const place = `after=${after}&testAfter=${testAfter}&directAfter=${directAfter}`
      const whose = creator && `&creator=${creator}`
      const body = await readText(`/events?${place}${whose}${initialized ? '' : '&initialize=1'}`, {
        [SOURCE_AGE_HEADER]: String(Math.round(performance.now() - opened)),
      }).catch(lost)
      const answer = record(JSON.parse(body))
      const next = (value: unknown, last: number) => wholeNumber(value, -1, Number.MAX_SAFE_INTEGER, last)
      cursors = {
        after: next(answer.nextAfter, after),
        testAfter: next(answer.testAfter, testAfter),
        directAfter: next(answer.directAfter, directAfter),
      }
      // Until the service has answered once there is no cursor to go on from, and it would send old events.
      initialized ||= answer.providerRead === true
      if (answer.providerRead === true || !creator) creator = text(answer.creator, LONGEST_CREATOR)
      heard(answer)
    },
  }
}
