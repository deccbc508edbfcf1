import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'

/** A page that was silent for longer showed nothing that anybody knows of. */
const LONGEST_SILENCE = 30_000
/** A page that is seen asks at least so often, also beside a game. */
const ASKS_WITHIN = 2000
/** Pages beside each other ask several times in this time. */
const BESIDE = 3000

/** All sources of one project and format are one page. */
export interface SeenPage {
  project: string
  format: OverlayStudioCanvasFormat
  /** The broadcast whose page it is; empty for streaming software. Its sponsors may have changed since it was prepared. */
  run: string
}

/** What a page shows at one moment. */
export interface OnScreen {
  /** Empty while none is on screen. */
  sponsor: string
  /** How many milliseconds its turn still lasts. */
  left: number
}

interface Look extends OnScreen {
  page: SeenPage
  at: number
}

/** What one look at a page adds to the counts. */
export interface SeenSince {
  /** Who was on screen since the last look, and for how many milliseconds. */
  spent: { sponsor: string; ms: number }[]
  /** Who has come on screen. */
  appeared?: string
}

/**
 * Tells from the looks at a stream's pages how long each sponsor was on screen. A sponsor's time counts once in each
 * format, however many pages show them, and only between two looks.
 */
export class ScreenTime {
  readonly #looks = new Map<string, Look>()
  /** Until when the time of each sponsor has been counted, by format. */
  readonly #countedUntil = new Map<string, number>()

  /** `now` only ever goes forward. */
  see(page: SeenPage, { sponsor, left }: OnScreen, now: number): SeenSince {
    const known = this.#looks.get(keyOf(page))
    const last = known && now - known.at <= LONGEST_SILENCE ? known : undefined
    const spent = last ? this.#spentSince(last, sponsor, now) : []
    const appeared = sponsor !== '' && last?.sponsor !== sponsor && !this.#isBeside(page, sponsor, now)
    this.#looks.set(keyOf(page), { page, sponsor, left, at: now })
    return { spent, ...(appeared && { appeared: sponsor }) }
  }

  /** The page shows no sponsors any more. */
  lose(page: SeenPage): void {
    this.#looks.delete(keyOf(page))
  }

  /** A source of the page is in a scene that isn't on air. Another one may still show it, and would ask often. */
  hide(page: SeenPage, now: number): void {
    const last = this.#looks.get(keyOf(page))
    if (last && now - last.at > ASKS_WITHIN) this.lose(page)
  }

  /** The turn may have changed between the two looks. */
  #spentSince(last: Look, sponsor: string, now: number): SeenSince['spent'] {
    if (!last.sponsor) return []
    const changed = Math.min(now, last.at + last.left)
    const turns = [
      { sponsor: last.sponsor, from: last.at, to: changed },
      { sponsor, from: changed, to: now },
    ]
    return turns.flatMap((turn) => {
      const key = `${last.page.format} ${turn.sponsor}`
      const from = Math.max(turn.from, this.#countedUntil.get(key) ?? 0)
      if (!turn.sponsor || turn.to <= from) return []
      this.#countedUntil.set(key, turn.to)
      return [{ sponsor: turn.sponsor, ms: turn.to - from }]
    })
  }

  #isBeside(page: SeenPage, sponsor: string, now: number): boolean {
    return [...this.#looks].some(
      ([key, { page: other, at, sponsor: shown }]) =>
        key !== keyOf(page) && other.format === page.format && shown === sponsor && now - at <= BESIDE,
    )
  }
}

const keyOf = ({ project, format, run }: SeenPage) => `${format} ${project} ${run}`
