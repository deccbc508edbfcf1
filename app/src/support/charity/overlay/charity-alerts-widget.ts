import { record, type UnknownRecord } from '../../../base/core/normalize.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import type { WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { playAlerts } from '../../alerts/overlay/alert-arrivals.ts'
import { CHARITY_EVENTS } from '../charity-alert-event.ts'

const EVERY = 2000

/**
 * What of a feed's answer is new to a page. The first answer of each feed is history: after a reload, a restart of the app
 * or a change of campaign nothing plays twice.
 */
export class CharityCursor {
  #feed = ''
  #cursor = 0
  /** A donation may be confirmed between the page's start and its first question. */
  #at = Date.now()

  get query(): { feed: string; after: string; at: string } {
    return { feed: this.#feed, after: String(this.#cursor), at: String(this.#at) }
  }

  /** Nobody sees the page. What happens until they do is celebrated elsewhere, or never. */
  rest(): void {
    this.#feed = ''
    this.#at = Date.now()
  }

  take({ feed, cursor, events, at }: UnknownRecord): readonly unknown[] {
    // A page that isn't on air gets another answer, which says nothing of donations.
    if (typeof feed !== 'string' || typeof cursor !== 'number') return []
    const known = feed !== '' && feed === this.#feed
    const isNew = (event: unknown) => Number(record(event).cursor) > this.#cursor
    const fresh = known && Array.isArray(events) ? events.filter(isNew) : []
    this.#feed = feed
    this.#cursor = cursor
    this.#at = Number(at) || 0
    return fresh
  }
}

/** Brings donations to the creator's fundraiser to the page's alert box. It shows nothing itself. */
export const charityAlertsWidget: WidgetEntry = {
  create({ format }) {
    const cursor = new CharityCursor()
    let project = ''
    const feed: Feed = {
      everyMs: EVERY,
      async read() {
        if (document.hidden) cursor.rest()
        if (!project) return
        const query = new URLSearchParams({ project, format, ...cursor.query })
        const answer = record(JSON.parse(await readText(`${CHARITY_EVENTS}?${query}`)))
        playAlerts(cursor.take(answer), answer.revised)
      },
    }
    return {
      feeds: [feed],
      update({ activeScene }) {
        project = activeScene
      },
      show() {},
      lost() {},
      dispose() {},
    }
  },
}
