import { afterAll, vi } from 'vitest'

/** The worker's own, kept from file to file. */
const worker = globalThis as typeof globalThis & { waitingTimers?: Set<NodeJS.Timeout> }
const { clearTimeout } = worker

function keepTimers(): Set<NodeJS.Timeout> {
  const waiting = new Set<NodeJS.Timeout>()
  const kept = (start: CallableFunction, once: boolean) =>
    new Proxy(start, {
      apply(_start, page, [ring, ...given]) {
        const rung = (...input: unknown[]) => {
          if (once) waiting.delete(timer)
          ring(...input)
        }
        const timer: NodeJS.Timeout = Reflect.apply(start, page, [rung, ...given])
        waiting.add(timer)
        return timer
      },
    })
  Object.assign(worker, { setTimeout: kept(setTimeout, true), setInterval: kept(setInterval, false) })
  return waiting
}

worker.waitingTimers ??= keepTimers()
const { waitingTimers } = worker

// Test files share their workers: a clock that one has stopped, a timer that still waits, what was put in a global's place,
// and what a module remembers would stay for the next.
afterAll(() => {
  vi.useRealTimers()
  for (const timer of waitingTimers) clearTimeout(timer)
  waitingTimers.clear()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.resetModules()
})
