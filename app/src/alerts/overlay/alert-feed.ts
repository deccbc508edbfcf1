import { list, record, wholeNumber } from '../../core/normalize.ts'
import { type Feed, readText } from '../../overlay-server/overlay/poll-feeds.ts'
import { ALERT_SOURCE_HEADER, type AlertSourceFormat } from '../overlay-alert.ts'
import type { AlertWidget } from './alert-widget.ts'
import { normalizePageAlert } from './page-alert.ts'

const EVERY = 1000
const MOST_ALERTS = 500

/** Reads the alerts that are new for this source, which keeps its own place in each of the three lists. */
export function createAlertFeed(format: AlertSourceFormat, { show, miss }: Pick<AlertWidget, 'show' | 'miss'>): Feed {
  let cursors = { after: 0, testAfter: 0, directAfter: -1 }
  let initialized = false
  let wasHidden = document.hidden
  document.addEventListener('visibilitychange', () => {
    wasHidden ||= document.hidden
  })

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
      const alerts = list(answer.events, MOST_ALERTS, normalizePageAlert)
      const missed = wasHidden
      wasHidden = document.hidden
      if (missed) miss(alerts)
      else show(alerts)
    },
  }
}
