import type { Core } from '../../../base/core/main/index.ts'
import type { StreamRound } from '../../../base/core/status.ts'

/** What a feature has on stream; nothing while it has nothing there. */
export type ReadRound = () => Omit<StreamRound, 'feature'> | undefined

/**
 * What viewers take part in on stream now, and until when. Each feature answers for itself; the main window is told of
 * every change, whoever caused it.
 */
export interface Rounds {
  readonly now: readonly StreamRound[]
  /** `changed` is to be called whenever the feature would answer something else, but for time that has passed. */
  provide(feature: StreamRound['feature'], read: ReadRound): { changed(): void }
}

export function startRounds({ status }: Pick<Core, 'status'>): Rounds {
  const readers = new Map<StreamRound['feature'], ReadRound>()
  let end: NodeJS.Timeout | undefined
  let told = '[]'

  function now(): StreamRound[] {
    return [...readers].flatMap(([feature, read]) => {
      const round = read()
      return round ? { feature, ...round } : []
    })
  }

  /** Tells the window, also when the first of them has left by itself. A queue says so with each viewer who joins. */
  function tell(): void {
    clearTimeout(end)
    const rounds = now()
    const news = JSON.stringify(rounds)
    if (news !== told) status.emit()
    told = news
    const ends = rounds.flatMap(({ until }) => until ?? [])
    if (ends.length > 0) end = setTimeout(tell, Math.max(0, Math.min(...ends) - Date.now()) + 1)
  }

  status.provide({ streamRounds: now })
  return {
    get now() {
      return now()
    },
    provide(feature, read) {
      readers.set(feature, read)
      return { changed: tell }
    },
  }
}
