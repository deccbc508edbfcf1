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
    clear(): void {
      clearTimeout(timer)
      timer = undefined
      waiting = []
    },
  }
}
