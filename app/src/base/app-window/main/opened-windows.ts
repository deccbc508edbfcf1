import type { BrowserWindow, WebContents } from 'electron'

/** As many as a sign-in needs, and one to look something up. */
const MOST = 3
/** After so long, a window that was allowed won't come any more: its name was in use. */
const APPEARS = 5000

/** The windows that a page has opened, and those that they have opened. They close with it. */
export class OpenedWindows {
  readonly #windows = new Set<BrowserWindow>()
  /** When those were allowed that are about to appear. */
  #allowed: number[] = []

  constructor(page: WebContents) {
    this.follow(page)
    page.on('render-process-gone', () => this.closeAll())
    page.on('destroyed', () => this.closeAll())
  }

  /** Also counts what this page opens. */
  follow(page: WebContents): void {
    page.on('did-create-window', (window) => {
      this.#allowed.shift()
      this.#windows.add(window)
      window.on('closed', () => this.#windows.delete(window))
    })
  }

  /** Whether there is room for one more. Whoever is told so opens it. */
  allowOne(): boolean {
    const now = performance.now()
    this.#allowed = this.#allowed.filter((time) => now - time < APPEARS)
    if (this.#windows.size + this.#allowed.length >= MOST) return false
    this.#allowed.push(now)
    return true
  }

  closeAll(): void {
    for (const window of this.#windows) window.destroy()
  }
}
