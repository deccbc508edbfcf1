import { record, type UnknownRecord, wholeNumber } from '../../core/normalize.ts'
import { type Feed, readText } from '../../overlay-server/overlay/poll-feeds.ts'
import { ALERT_SOURCE_HEADER, type AlertSourceFormat } from '../overlay-alert.ts'

const EVERY = 1000

/** Reads what is new for this source, which keeps its own place in each of the three lists. */
export function createEventsFeed(format: AlertSourceFormat, heard: (answer: UnknownRecord) => void): Feed {
  let cursors = { after: 0, testAfter: 0, directAfter: -1 }
  let initialized = false

  return {
    everyMs: EVERY,
    async read() {
      const { after, testAfter, directAfter } = cursors
      const place = `after=${after}&testAfter=${testAfter}&directAfter=${directAfter}`
      const body = await readText(`/events?${place}${initialized ? '' : '&initialize=1'}`, {
        [ALERT_SOURCE_HEADER]: format,
      })
      const answer = record(JSON.parse(body))
      const next = (value: unknown, last: number) => wholeNumber(value, -1, Number.MAX_SAFE_INTEGER, last)
      cursors = {
        after: next(answer.nextAfter, after),
        testAfter: next(answer.testAfter, testAfter),
        directAfter: next(answer.directAfter, directAfter),
      }
      // Before the service has named a place to start from, reading on would bring its whole past.
      initialized ||= answer.providerRead === true
      heard(answer)
    },
  }
}
