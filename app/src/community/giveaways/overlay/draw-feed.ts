import { record, wholeNumber } from '../../../base/core/normalize.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import type { LocalWheelEvent, WheelEventPage } from '../wheel-event.ts'

const EVERY = 1000

export interface DrawTakers {
  drawn(events: readonly LocalWheelEvent[]): void
  /** Draws up to this one are to leave the stream. */
  hidden(through: number): void
  /** The app has started anew, and knows nothing of the draws before. */
  forgotten(): void
}

/** Reads the creator's draws. A page that has just loaded also gets what is going on. */
export function createDrawFeed({ drawn, hidden, forgotten }: DrawTakers): Feed {
  let after = 0

  async function ask(): Promise<WheelEventPage> {
    const answer = record(JSON.parse(await readText(`/wheel-events?after=${after}`)))
    return {
      events: Array.isArray(answer.events) ? answer.events : [],
      nextAfter: wholeNumber(answer.nextAfter, 0, Number.MAX_SAFE_INTEGER, after),
      hiddenThrough: wholeNumber(answer.hiddenThrough, 0, Number.MAX_SAFE_INTEGER, 0),
    }
  }

  return {
    everyMs: EVERY,
    async read() {
      let page = await ask()
      if (page.nextAfter < after) {
        after = 0
        forgotten()
        page = await ask()
      }
      after = page.nextAfter
      hidden(page.hiddenThrough)
      drawn(page.events)
    },
  }
}
