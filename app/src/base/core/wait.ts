/** A pause on ordinary timers, so that tests with fake timers can pass it. */
export function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds))
}

/** What the work comes to, or a failure with this sentence when it takes longer. The work itself goes on unheard. */
export function within<Result>(limit: number, work: Promise<Result>, sentence: string): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(sentence)), limit)
    work.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

/** What the work comes to, or the signal's reason once that is aborted. The work itself goes on unheard. */
export function unlessAborted<Result>(signal: AbortSignal, work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(signal.reason)
    if (signal.aborted) stop()
    signal.addEventListener('abort', stop, { once: true })
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop))
  })
}
