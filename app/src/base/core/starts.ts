/**
 * Starts that wait for an answer. Whoever stops has the last word: what was asked for before it doesn't begin any more,
 * however late its answer comes.
 */
export class Starts {
  #running = new AbortController()

  /** Take it when a start is asked for; `throwIfAborted` once it could begin. */
  get signal(): AbortSignal {
    return this.#running.signal
  }

  stop(): void {
    this.#running.abort(new Error('It was stopped before it could start.'))
    this.#running = new AbortController()
  }
}
