const MOST = 500
/** No card waits longer. */
const KEPT = 90_000

/** Whose cards, or which ones, the browser sources have to take back. */
export class TakenBack<Item> {
  #items: { item: Item; until: number }[] = []

  add(item: Item): void {
    this.#items = [...this.#items, { item, until: performance.now() + KEPT }].slice(-MOST)
  }

  latest(): Item[] {
    this.#items = this.#items.filter(({ until }) => until > performance.now())
    return this.#items.map(({ item }) => item)
  }

  clear(): void {
    this.#items = []
  }
}
