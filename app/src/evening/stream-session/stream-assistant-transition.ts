import { inTurn } from '../../base/core/in-turn.ts'

export interface TransitionOptions {
  /** The creator whom the window shows. */
  owner(): string
  /** Whether the session is on now. */
  active(): boolean
  /** Ends the session when it is on, else starts it. `compact`: a start may shrink the window to the compact Live mode. */
  change(compact: boolean): Promise<void>
}

/** The one way to start or end a session: one change at a time, each decided on what the one before it left. */
export class StreamAssistantTransition {
  readonly #options: TransitionOptions
  readonly #inTurn = inTurn()

  constructor(options: TransitionOptions) {
    this.#options = options
  }

  /** Settles once the change is done, or was no longer wanted. Fails only when this change itself failed. */
  request(
    owner: string,
    active: boolean,
    stillCurrent: () => Promise<boolean> = async () => true,
    compact = true,
  ): Promise<void> {
    return this.#inTurn(() => this.#take(owner, active, stillCurrent, compact))
  }

  /** Other work on the session waits for its turn, too. */
  takeTurn(work: () => Promise<void>): Promise<void> {
    return this.#inTurn(work)
  }

  async #take(owner: string, active: boolean, stillCurrent: () => Promise<boolean>, compact: boolean): Promise<void> {
    const options = this.#options
    if (options.owner() !== owner || !(await stillCurrent())) return
    if (options.owner() !== owner || options.active() === active) return
    await options.change(compact)
  }
}
