import { afterAll, vi } from 'vitest'

// Test files share their workers: a clock that one has stopped, or what it has put in a global's place, would stay for
// the next.
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})
