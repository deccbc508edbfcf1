import { threadId } from 'node:worker_threads'
import { afterAll } from 'vitest'

/** Runs before each test file of the pages, which share one page to save the time of making it. */
for (const { name } of [...document.documentElement.attributes]) document.documentElement.removeAttribute(name)
document.head.replaceChildren()
document.body.replaceWith(document.createElement('body'))
document.adoptedStyleSheets = []
history.replaceState(null, '', '/')
localStorage.clear()
sessionStorage.clear()

/** The worker's own, kept from file to file. */
const worker = globalThis as typeof globalThis & { pageListeners?: (() => void)[] }
const { BroadcastChannel } = worker

/** The workers are threads of one process, and a channel would reach the pages of all of them. */
class OwnChannel extends BroadcastChannel {
  constructor(name: string) {
    super(`${threadId} ${name}`)
  }
}

/** Each entry takes a listener from the page or its window. */
function keepListeners(): (() => void)[] {
  const listeners: (() => void)[] = []
  for (const target of [document, worker] as EventTarget[]) {
    const { addEventListener, removeEventListener } = target
    target.addEventListener = (...given) => {
      listeners.push(() => removeEventListener.apply(target, given))
      addEventListener.apply(target, given)
    }
  }
  return listeners
}

// A page that closes takes its listeners along. Here they would hear the next file's page.
if (!worker.pageListeners) {
  worker.pageListeners = keepListeners()
  worker.BroadcastChannel = OwnChannel
}
const { pageListeners } = worker
afterAll(() => {
  for (const forget of pageListeners.splice(0)) forget()
})
