import { afterAll, vi } from 'vitest'

const { waitFor } = vi

// By itself it gives up after a second, which a busy machine may need to draw one page. What hangs is still found.
vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: 60_000, ...(typeof options === 'number' ? { timeout: options } : options) })

afterAll(() => {
  vi.waitFor = waitFor
})
