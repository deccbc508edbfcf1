/** What can run at a time. Two of them never run together, and nothing is set up anew beneath any of them. */
export type BroadcastWork = 'preview' | 'live' | 'recording'

/** One change of what the broadcaster stands on: its encoder or its outputs. */
export interface BroadcastSetup {
  /** Quitting the app calls it off. */
  readonly signal: AbortSignal
  release(): void
}

/** Keeps apart what must not happen at once. */
export class BroadcastActivity {
  readonly #running = new Map<BroadcastWork, () => boolean>()
  #setup: { abort: AbortController; done: Promise<void> } | undefined

  /** The feature that does this work says whether it is at it, or can't tell whether its programs have ended. */
  provide(work: BroadcastWork, running: () => boolean): void {
    this.#running.set(work, running)
  }

  runs(...work: readonly BroadcastWork[]): boolean {
    return work.some((name) => this.#running.get(name)?.())
  }

  get settingUp(): boolean {
    return this.#setup !== undefined
  }

  /** Nothing while another setup is under way. */
  claim(): BroadcastSetup | undefined {
    if (this.#setup) return undefined
    const abort = new AbortController()
    const { promise: done, resolve } = Promise.withResolvers<void>()
    const setup = { abort, done }
    this.#setup = setup
    return {
      signal: abort.signal,
      release: () => {
        if (this.#setup === setup) this.#setup = undefined
        resolve()
      },
    }
  }

  async endSetup(): Promise<void> {
    this.#setup?.abort.abort()
    await this.#setup?.done
  }
}
