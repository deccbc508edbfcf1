/** A full redraw happens at least this often, whatever the answers say. */
const FULL_UPDATE_MS = 2000

export interface StudioRedraw {
  /** When the last answer came, by `performance.now()`; the page's start before the first one. */
  readonly studioStateAnsweredAt: number
  /**
   * Takes one answer in. True when the page must be drawn from it; otherwise it isn't even worth parsing. A sponsor's turn
   * ends at a moment of the computer's clock.
   */
  due(body: string, sponsorTurnEnd?: number): boolean
}

/** A browser source asks for its state all through a stream; most answers change nothing and must cost nothing. */
export function createStudioRedraw(): StudioRedraw {
  let studioStateAnsweredAt = performance.now()
  let lastStudioStateBody = ''
  let lastStudioFullUpdateAt = Number.NEGATIVE_INFINITY
  return {
    get studioStateAnsweredAt() {
      return studioStateAnsweredAt
    },
    due(body, sponsorTurnEnd = Number.POSITIVE_INFINITY) {
      const now = performance.now()
      studioStateAnsweredAt = now
      const stale = now - lastStudioFullUpdateAt >= FULL_UPDATE_MS
      if (body === lastStudioStateBody && !stale && Date.now() < sponsorTurnEnd) return false
      lastStudioStateBody = body
      lastStudioFullUpdateAt = now
      return true
    },
  }
}
