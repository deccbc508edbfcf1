import { afterAll, vi } from 'vitest'

// Test files share their workers: a clock that one has stopped, what it has put in a global's place, and what a module
// remembers would stay for the next.
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.resetModules()
})
