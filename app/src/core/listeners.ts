/**
 * How an earlier feature tells later ones what happened. They add themselves when the app starts them, and hear of it
 * in that order.
 */
export class Listeners<News> {
  readonly #listeners: ((news: News) => unknown)[] = []

  add(listener: (news: News) => unknown): void {
    this.#listeners.push(listener)
  }

  /** Each is called once the one before it has finished. One that fails stops nobody; the answer holds the failures. */
  async tell(news: News): Promise<unknown[]> {
    const failures: unknown[] = []
    for (const listener of this.#listeners) {
      try {
        await listener(news)
      } catch (error) {
        failures.push(error)
      }
    }
    return failures
  }
}
