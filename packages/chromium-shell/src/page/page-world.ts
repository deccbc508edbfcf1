import { linkWorlds } from './world-link.ts'

function deepFreeze(value: unknown): unknown {
  if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value)) {
    for (const item of Object.values(value)) deepFreeze(item)
    Object.freeze(value)
  }
  return value
}

/** Runs in the page's own world before its scripts: takes what the preload script's world exposes. */
export function openPageWorld(greeting: string): void {
  document.addEventListener(
    greeting,
    (event) => {
      event.stopImmediatePropagation()
      const port = (event as MouseEvent).relatedTarget!
      linkWorlds(port, 'page', 'preload', (name, value) => {
        Object.defineProperty(window, name, { value: deepFreeze(value), enumerable: true })
      })
    },
    { once: true },
  )
}
