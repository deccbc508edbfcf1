/** Shows one thing after another, each for the same time. */
export function inTurnFor<Item>(ms: number, most: number, changed: () => void) {
  let waiting: Item[] = []
  let timer: ReturnType<typeof setTimeout> | undefined

  function next(): void {
    waiting = waiting.slice(1)
    timer = waiting.length > 0 ? setTimeout(next, ms) : undefined
    changed()
  }
  return {
    get shown(): Item | undefined {
      return waiting[0]
    },
    add(item: Item): void {
      if (waiting.length < most) waiting = [...waiting, item]
      timer ??= setTimeout(next, ms)
      changed()
    },
    /** Lets each become what it is now, or go. */
    revise(now: (item: Item) => Item | undefined): void {
      const revised = waiting.flatMap((item) => now(item) ?? [])
      if (revised.length === waiting.length && revised.every((item, place) => item === waiting[place])) return
      waiting = revised
      changed()
    },
    clear(): void {
      clearTimeout(timer)
      timer = undefined
      waiting = []
    },
  }
}
