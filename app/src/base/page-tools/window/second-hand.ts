/**
 * When the page changes what changes every second. Drawing it takes nearly as long for one line as for all of them, so
 * clocks and a busy chat turn together.
 */
class SecondHand {
  #turn = 0

  /** For a countdown, whose seconds end when they must: the others follow it. */
  follow(untilChange: number): void {
    this.#turn = (performance.now() + untilChange) % 1000
  }

  /** Milliseconds, never more than a second. */
  get untilTurn(): number {
    return 1000 - ((performance.now() - this.#turn + 1000) % 1000)
  }
}

export const secondHand = new SecondHand()
