/** Milliseconds of work before the page gets its turn: well within one frame, whatever else that frame brings. */
const PORTION = 8
/** When more items wait, the oldest are dropped: a page that was held up for so long can't catch up. */
const MOST_WAITING = 5000

/**
 * Takes each item in its order, but only some at a time, so that a hundred lines that come at once never hold up a
 * frame. Timers would slow down in a window that nobody sees, so the turns are passed on by messages.
 */
export function inPortions<Item>(take: (item: Item) => void): (item: Item) => void {
  const { port1, port2 } = new MessageChannel()
  const waiting: Item[] = []

  port1.onmessage = () => {
    const end = performance.now() + PORTION
    try {
      while (waiting.length > 0 && performance.now() < end) take(waiting.shift()!)
    } finally {
      if (waiting.length > 0) port2.postMessage('')
    }
  }

  return (item) => {
    if (waiting.length >= MOST_WAITING) waiting.shift()
    waiting.push(item)
    if (waiting.length === 1) port2.postMessage('')
  }
}
