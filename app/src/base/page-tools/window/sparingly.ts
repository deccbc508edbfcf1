/**
 * Runs at once, and then at most once within each pause, however often it is asked for: what a raid changes a hundred
 * times a second is drawn or saved with the last change.
 */
export function sparingly(run: () => void, pause: number): () => void {
  let lastRun = Number.NEGATIVE_INFINITY
  let timer: ReturnType<typeof setTimeout> | undefined

  function runNow(): void {
    timer = undefined
    lastRun = performance.now()
    run()
  }

  return () => {
    if (timer) return
    const wait = lastRun + pause - performance.now()
    if (wait > 0) timer = setTimeout(runNow, wait)
    else runNow()
  }
}
