type Listener<News> = (news: News) => unknown

/**
 * How an earlier feature tells later ones what happened. They add themselves when the app starts them, and hear of it
 * in that order.
 */
export class Listeners<News = void> {
  #listeners: readonly Listener<News>[] = []
  readonly #failing = new Set<Listener<News>>()

  /** Answers how to stop listening. */
  readonly add = (listener: Listener<News>): (() => void) => {
    this.#listeners = [...this.#listeners, listener]
    return () => {
      this.#listeners = this.#listeners.filter((other) => other !== listener)
      this.#failing.delete(listener)
    }
  }

  /**
   * Each is called once the one before it has finished, so those that never wait all hear it before this returns. One
   * that fails stops nobody; the answer holds the failures.
   */
  async tell(news: News): Promise<unknown[]> {
    const failures: unknown[] = []
    for (const listener of this.#listeners) {
      try {
        const work = listener(news)
        if (work instanceof Promise) await work
        this.#failing.delete(listener)
      } catch (error) {
        this.#note(listener, error)
        failures.push(error)
      }
    }
    return failures
  }

  /** For news that only ask for drawing: all have heard it, and the failures are known, when this returns. */
  tellNow(news: News): unknown[] {
    const failures: unknown[] = []
    for (const listener of this.#listeners) {
      try {
        listener(news)
        this.#failing.delete(listener)
      } catch (error) {
        this.#note(listener, error)
        failures.push(error)
      }
    }
    return failures
  }

  /** Once until it works again: some news come several times a second. */
  #note(listener: Listener<News>, error: unknown): void {
    if (!this.#failing.has(listener)) console.error('A part of QIV Tavrin could not follow what happened.', error)
    this.#failing.add(listener)
  }
}
