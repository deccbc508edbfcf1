import { afterEach, beforeEach, vi } from 'vitest'

/** Gives every test timers of its own. What this returns lets time pass while nothing else can run. */
export function fakeBusyClock(): (milliseconds: number) => void {
  let blocked = 0
  beforeEach(() => {
    vi.useFakeTimers()
    blocked = 0
    const now = performance.now.bind(performance)
    vi.spyOn(performance, 'now').mockImplementation(() => now() + blocked)
  })
  afterEach(() => {
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
  return (milliseconds) => {
    blocked += milliseconds
  }
}
