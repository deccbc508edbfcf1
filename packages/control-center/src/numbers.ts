/**
 * The numbers of events, draws and moderator actions. They follow the clock, so they never go back over a restart, and
 * each is handed out once: a reader who was told a position never meets an event at or below it later.
 */
export interface Numbers {
  next(): number
  last(): number
}

export function risingNumbers(from: number, clock: () => number = Date.now): Numbers {
  let last = Math.max(from, clock())
  return {
    next: () => (last = Math.max(last + 1, clock())),
    last: () => last,
  }
}
