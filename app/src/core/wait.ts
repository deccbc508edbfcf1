/** A pause on the platform's own timers, which tests can turn. */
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
