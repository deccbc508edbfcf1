/*
 * Waits in the page's world for one greeting event, links this world to the shell's through the
 * node it carries, and then sorts what arrives: the services start the window, capture and web
 * view parts, while everything else becomes a frozen, read-only property of window.
 */
import { captureDesktop } from './desktop-capture.ts'
import { guardNewWindows } from './new-windows.ts'
import { type PageServices, SERVICES } from './services.ts'
import { startWebViews } from './web-view.ts'
import { linkWorlds } from './world-link.ts'

function deepFreeze(value: unknown): unknown {
  // Freezing a typed array that has elements throws, so views of bytes stay as they are.
  if (typeof value === 'object' && value !== null && !ArrayBuffer.isView(value)) {
    for (const item of Object.values(value)) deepFreeze(item)
    Object.freeze(value)
  }
  return value
}

function startServices(services: PageServices): void {
  guardNewWindows(services)
  captureDesktop(services)
  if (services.webViews) startWebViews(services)
}

function exposed(name: string, value: unknown): void {
  if (name === SERVICES) startServices(value as PageServices)
  else Object.defineProperty(window, name, { value: deepFreeze(value), enumerable: true })
}

/** Runs in the page's own world before its scripts, and meets the shell's world there. */
export function openPageWorld(greeting: string): void {
  const meet = (event: Event) => {
    event.stopImmediatePropagation()
    linkWorlds((event as MouseEvent).relatedTarget!, 'page', 'shell', exposed)
  }
  document.addEventListener(greeting, meet, { once: true })
}
