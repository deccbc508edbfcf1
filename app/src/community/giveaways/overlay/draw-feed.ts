import { record, wholeNumber } from '../../../base/core/normalize.ts'
import { type Feed, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import type { LocalWheelEvent, WheelEventPage } from '../wheel-event.ts'

const EVERY = 1000

export interface DrawTakers {
  /** Takes the draw that is on screen already, told anew with other names. False for any other. */
  renamed(event: LocalWheelEvent): boolean
  drawn(events: readonly LocalWheelEvent[]): void
  /** Draws up to this one are to leave the stream. */
  hidden(through: number): void
  /** The app has started anew, and knows nothing of the draws before. */
  forgotten(): void
}

/** Reads the creator's draws. A page that has just loaded or come on air also gets what is going on. */
export function createDrawFeed({ renamed, drawn, hidden, forgotten }: DrawTakers): Feed {
  let after = 0
  /** The last draw that the page has had. */
  let last = 0

  /** Nothing while a broadcast has another scene on air: what is drawn until then is revealed there. */
  async function ask(): Promise<WheelEventPage | undefined> {
    const answer = record(JSON.parse(await readText(`/wheel-events?after=${after}`)))
    if (answer.nextAfter === undefined) return undefined
    return {
      events: Array.isArray(answer.events) ? answer.events : [],
      nextAfter: wholeNumber(answer.nextAfter, 0, Number.MAX_SAFE_INTEGER, last),
      hiddenThrough: wholeNumber(answer.hiddenThrough, 0, Number.MAX_SAFE_INTEGER, 0),
    }
  }

  return {
    everyMs: EVERY,
    async read() {
      let page = await ask()
      if (page && page.nextAfter < last) {
        after = last = 0
        forgotten()
        page = await ask()
      }
      after = page?.nextAfter ?? 0
      if (!page) return
      const news = page.events.filter((event) => event.id > last && !renamed(event))
      last = after
      hidden(page.hiddenThrough)
      drawn(news)
    },
  }
}
