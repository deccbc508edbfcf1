import { Loan } from '../../../base/page-tools/window/index.ts'
import type { LivePlace } from '../live-places.ts'
import type { CompactPanel } from './compact-panel.ts'
import type { LiveConsole } from './live-console.ts'

export interface CompactLiveOptions {
  panel: CompactPanel
  console: LiveConsole
  headerLines: HTMLElement
  /** Makes the window narrow, or what it was before. */
  resize(compact: boolean): Promise<void>
  /** The window has changed: nothing is borrowed by the Live screen any more, or not yet again. */
  changed(compact: boolean): void
}

/** Turns the window into a narrow column beside the game and back, with the very things that the Live screen shows. */
export class CompactLive {
  readonly #options: CompactLiveOptions
  readonly #loan = new Loan()
  #on = false
  #changing: Promise<void> | undefined

  constructor(options: CompactLiveOptions) {
    this.#options = options
  }

  get on(): boolean {
    return this.#on
  }

  /** Fails, and leaves everything where it is, when the window can't be resized. */
  async set(on: boolean): Promise<void> {
    // Whoever opens a page meanwhile needs the window as it will be.
    while (this.#changing) await this.#changing.catch(() => {})
    if (on === this.#on) return
    this.#changing = this.#change(on)
    try {
      await this.#changing
    } finally {
      this.#changing = undefined
    }
  }

  async #change(on: boolean): Promise<void> {
    await this.#options.resize(on)
    this.#on = on
    if (on) this.#enter()
    else this.#leave()
  }

  #enter(): void {
    const { panel, console, headerLines, changed } = this.#options
    console.setShown(false)
    this.#loan.take(headerLines, panel.lines)
    for (const [place, host] of Object.entries(panel.hosts) as [LivePlace, HTMLElement][]) {
      for (const node of console.standingIn(place)) this.#loan.take(node, host)
    }
    panel.show(true)
    changed(true)
  }

  #leave(): void {
    const { panel, changed } = this.#options
    panel.closeTools(false)
    this.#loan.giveBack()
    panel.show(false)
    changed(false)
  }
}
