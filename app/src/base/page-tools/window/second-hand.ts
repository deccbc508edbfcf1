/**
 * When the page changes what changes every second. Drawing it takes nearly as long for one line as for all of them, so
 * clocks, a busy chat and everything that needn't be there at once turn together.
 */
class SecondHand {
  #turn = 0
  readonly #waiting = new Set<() => void>()

  /** For a countdown, whose seconds end when they must: the others follow it. */
  follow(untilChange: number): void {
    this.#turn = (performance.now() + untilChange) % 1000
  }

  /** Milliseconds, never more than a second. */
  get untilTurn(): number {
    return 1000 - ((performance.now() - this.#turn + 1000) % 1000)
  }

  /** Draws it with the next turn, once however often it is asked for. */
  join(draw: () => void): void {
    if (this.#waiting.has(draw)) return
    this.#waiting.add(draw)
    setTimeout(() => {
      this.#waiting.delete(draw)
      draw()
    }, this.untilTurn)
  }
}

export const secondHand = new SecondHand()
