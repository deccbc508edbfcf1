import type { NativeCaptureWindow } from './native-windows.ts'

interface AutoCaptureOptions {
  /** Shows that window, or nothing at all. */
  replace(window: NativeCaptureWindow | undefined): Promise<void>
  /** Told of each step that failed, and whether something of the last window may still be seen. */
  failure(step: 'blank' | 'window'): void
}

/** Follows the newest fullscreen window, one step after another. Between two windows viewers see neither. */
export class BroadcastAutoCapture {
  readonly #options: AutoCaptureOptions
  #wanted: NativeCaptureWindow | undefined
  #running = false
  #closed = false

  constructor(options: AutoCaptureOptions) {
    this.#options = options
  }

  target(window: NativeCaptureWindow): void {
    if (this.#closed) return
    this.#wanted = window
    if (!this.#running) void this.#follow()
  }

  close(): void {
    this.#closed = true
    this.#wanted = undefined
  }

  async #follow(): Promise<void> {
    this.#running = true
    while (this.#wanted) {
      const window = this.#wanted
      this.#wanted = undefined
      const blank = await this.#step('blank', undefined)
      // A newer one may have come meanwhile, or the output has ended.
      if (blank && !this.#wanted && !this.#closed && window.window !== '0') await this.#step('window', window)
    }
    this.#running = false
  }

  /** The watcher tells a change only once, so a newer window is shown even after a step that failed. */
  async #step(step: 'blank' | 'window', window: NativeCaptureWindow | undefined): Promise<boolean> {
    try {
      await this.#options.replace(window)
      return true
    } catch {
      if (!this.#closed) this.#options.failure(step)
      return false
    }
  }
}
