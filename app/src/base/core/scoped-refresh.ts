export type ScopedRefresh = <Result>(scope: object, work: () => Promise<Result>) => Promise<Result>

/**
 * Lets concurrent refreshes of one account session share one piece of work. Nothing is kept once it settles, so a
 * retry after a failure starts at once, and a replaced session never waits for the old one.
 */
export function createScopedRefresh(): ScopedRefresh {
  const running = new WeakMap<object, Promise<unknown>>()
  return <Result>(scope: object, work: () => Promise<Result>) => {
    const joined = running.get(scope)
    if (joined) return joined as Promise<Result>
    const started = Promise.resolve().then(work)
    running.set(scope, started)
    const release = () => {
      if (running.get(scope) === started) running.delete(scope)
    }
    started.then(release, release)
    return started
  }
}
