import type { PageServices } from './services.ts'

/** Asks the main process before a script opens a window, so that a refusal is known at once, as a missing window. */
export function guardNewWindows(services: PageServices): void {
  const open = window.open
  window.open = (address = '', name = '', features = '') => {
    const url = address ? new URL(address, document.baseURI).href : 'about:blank'
    const allowed = services.askNow('open-window', { url, frameName: name, features })
    return allowed === false ? null : open.call(window, address, name, features)
  }
}
