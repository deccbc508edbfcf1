export interface DeliveryHold<Item> {
  /** Keeps the items while the project is unknown. False once released: the caller then delivers them itself. */
  hold(items: readonly Item[]): boolean
  discard(predicate: (item: Item) => boolean): void
  /** The held items that are still fresh, once. */
  release(): Item[]
  readonly size: number
}

/**
 * Keeps alerts, reward cards and reveals that reach a page before it has read its project, whose placement says whether
 * they are shown on that page at all.
 */
export function createStartupDeliveryHold<Item>(limit = 20, maxAgeMs = 10_000): DeliveryHold<Item> {
  let held: { item: Item; at: number }[] = []
  let released = false
  return {
    hold(items) {
      if (released) return false
      const at = Date.now()
      held = [...held, ...items.map((item) => ({ item, at }))].slice(-limit)
      return true
    },
    discard(predicate) {
      held = held.filter(({ item }) => !predicate(item))
    },
    release() {
      released = true
      const now = Date.now()
      const fresh = held.filter(({ at }) => now - at <= maxAgeMs).map(({ item }) => item)
      held = []
      return fresh
    },
    get size() {
      return held.length
    },
  }
}
