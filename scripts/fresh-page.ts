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
const worker = globalThis as typeof globalThis & { leftByPage?: (() => void)[] }
const { BroadcastChannel, clearTimeout } = worker

/** The workers are threads of one process, and a channel would reach the pages of all of them. */
class OwnChannel extends BroadcastChannel {
  constructor(name: string) {
    super(`${threadId} ${name}`)
  }
}

/** Each entry ends a timer, or takes a listener from the page or its window. */
function keepTrack(): (() => void)[] {
  const left: (() => void)[] = []
  const kept = (start: CallableFunction) =>
    new Proxy(start, {
      apply(_start, page, given) {
        const timer: NodeJS.Timeout = Reflect.apply(start, page, given)
        left.push(() => clearTimeout(timer))
        return timer
      },
    })
  Object.assign(worker, { setTimeout: kept(setTimeout), setInterval: kept(setInterval) })
  for (const target of [document, worker] as EventTarget[]) {
    const { addEventListener, removeEventListener } = target
    target.addEventListener = (...given) => {
      left.push(() => removeEventListener.apply(target, given))
      addEventListener.apply(target, given)
    }
  }
  return left
}

// A page that closes takes its timers and listeners along. Here they would find the next file's page, or none.
if (!worker.leftByPage) {
  worker.leftByPage = keepTrack()
  worker.BroadcastChannel = OwnChannel
}
const left = worker.leftByPage
afterAll(() => {
  for (const end of left.splice(0)) end()
})
