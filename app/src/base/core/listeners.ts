type Listener<News> = (news: News) => unknown

/**
 * How an earlier feature tells later ones what happened. They add themselves when the app starts them, and hear of it
 * in that order.
 */
export class Listeners<News> {
  readonly #listeners: Listener<News>[] = []
  readonly #failing = new Set<Listener<News>>()

  add(listener: Listener<News>): void {
    this.#listeners.push(listener)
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
        // Once until it works again: some news come several times a second.
        if (!this.#failing.has(listener)) console.error('A part of QIV Tavrin could not follow what happened.', error)
        this.#failing.add(listener)
        failures.push(error)
      }
    }
    return failures
  }
}
