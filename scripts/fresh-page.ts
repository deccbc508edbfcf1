import { threadId } from 'node:worker_threads'
import { afterAll } from 'vitest'

/** Runs before each test file of the pages, which share one page to save the time of making it. */
for (const { name } of [...document.documentElement.attributes]) document.documentElement.removeAttribute(name)
document.head.replaceChildren()
document.body.replaceWith(document.createElement('body'))
document.adoptedStyleSheets = []
localStorage.clear()
sessionStorage.clear()

/** The worker's own, kept from file to file. */
const worker = globalThis as typeof globalThis & { pageTimers?: Set<NodeJS.Timeout> }
const { BroadcastChannel, clearTimeout } = worker

/** The workers are threads of one process, and a channel would reach the pages of all of them. */
class OwnChannel extends BroadcastChannel {
  constructor(name: string) {
    super(`${threadId} ${name}`)
  }
}

function keepTimers(): Set<NodeJS.Timeout> {
  const timers = new Set<NodeJS.Timeout>()
  const kept = (start: CallableFunction) =>
    new Proxy(start, {
      apply(_start, page, given) {
        const timer: NodeJS.Timeout = Reflect.apply(start, page, given)
        timers.add(timer)
        return timer
      },
    })
  Object.assign(worker, { setTimeout: kept(setTimeout), setInterval: kept(setInterval) })
  return timers
}

// A page that closes takes its timers along. Here they would find the next file's page, or none.
if (!worker.pageTimers) {
  worker.pageTimers = keepTimers()
  worker.BroadcastChannel = OwnChannel
}
const timers = worker.pageTimers
afterAll(() => {
  for (const timer of timers) clearTimeout(timer)
  timers.clear()
})
