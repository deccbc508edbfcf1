import { untilNextSecond } from '../../../base/core/minutes-and-seconds.ts'
import type { ArcadeResult, ArcadeRound } from '../arcade-round.ts'

const RESULT_MS = 9000
const MOST_WAITING = 5
const SECOND = 1000
/** An answer that took longer was held up by a clock that was set. */
const LATEST_ANSWER = 5 * SECOND
/** A game that the service tells nothing more of has begun long ago. */
const LONGEST_START = 30 * SECOND

export type ArcadeScene =
  { kind: 'round'; round: ArcadeRound; secondsLeft: number } | { kind: 'result'; result: ArcadeResult } | undefined

export interface ArcadeStageOptions {
  now(): number
  /** Something else has the stage for a moment; what was to be read meanwhile is shown afterwards. */
  blocked(): boolean
  draw(scene: ArcadeScene): void
}

export interface ArcadeStageHost {
  /** `round`: nothing while nobody knows whether it has changed. */
  update(round: ArcadeRound | null | undefined, results: readonly ArcadeResult[]): void
  /** Lets each result become what it is now, or go. */
  revise(now: (result: ArcadeResult) => ArcadeResult | undefined): void
  stop(): void
}

/** Decides what the arcade's stage shows: results one after another, else the open round. It rests while there is none. */
export function createArcadeStageHost({ now, blocked, draw }: ArcadeStageOptions): ArcadeStageHost {
  let round: ArcadeRound | null = null
  /** How far this computer's clock is before the service's. */
  let ahead = 0
  let shown: { result: ArcadeResult; left: number } | undefined
  let waiting: ArcadeResult[] = []
  let drawnAt = 0
  let ticking: ReturnType<typeof setTimeout> | undefined

  const timeLeft = ({ closesAt }: ArcadeRound) => Math.max(0, closesAt - (now() - ahead))

  /** Each answer was on its way for a while. The quickest of a round tells best how the clocks stand. */
  function compareClocks({ closesAt, serverNow }: ArcadeRound): void {
    const heard = now() - serverNow
    const isKnown = closesAt === round?.closesAt && Math.abs(heard - ahead) < LATEST_ANSWER
    ahead = isKnown ? Math.min(ahead, heard) : heard
  }

  function sceneNow(): ArcadeScene {
    if (shown) return { kind: 'result', result: shown.result }
    return round ? { kind: 'round', round, secondsLeft: Math.ceil(timeLeft(round) / SECOND) } : undefined
  }

  function next(): void {
    clearTimeout(ticking)
    const passed = now() - drawnAt
    drawnAt = now()
    if (shown && !blocked()) shown.left -= passed
    if (!shown || shown.left <= 0) {
      const result = waiting.shift()
      shown = result && { result, left: RESULT_MS }
    }
    if (round && now() - ahead > round.closesAt + LONGEST_START) round = null
    const scene = sceneNow()
    draw(blocked() ? undefined : scene)
    const left = scene?.kind === 'round' ? timeLeft(scene.round) : 0
    if (scene) ticking = setTimeout(next, left > 0 ? untilNextSecond(left) : SECOND)
  }

  return {
    update(value, results) {
      if (value !== undefined) {
        if (value) compareClocks(value)
        round = value
      }
      waiting = [...waiting, ...results].slice(-MOST_WAITING)
      if (!shown) drawnAt = now()
      next()
    },
    revise(now) {
      waiting = waiting.flatMap((result) => now(result) ?? [])
      const result = shown && now(shown.result)
      shown = result && { ...shown!, result }
    },
    stop() {
      clearTimeout(ticking)
      round = null
      shown = undefined
      waiting = []
      draw(undefined)
    },
  }
}
