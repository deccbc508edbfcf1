import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { whenNeeded } from '../../base/core/when-needed.ts'
import type { SubscriptionGoalStatus } from './bridge.ts'
import { hundredths } from './sub-equivalents.ts'
import { goalProgress } from './subscription-goal.ts'

/** The first support of a burst waits for the others. */
const GATHERED = 5_000
const BETWEEN = 10_000
/** What is older is no news any more. */
const LIVES = 15_000
const MOST_SAID = 64

export interface GoalProgressSpeechOptions {
  /** Whether the goal of this creator may be spoken of now, with these settings. */
  eligible(creatorId: string, revision: number): boolean
  /** Queues a sentence; `canSpeak` is asked again just before it is heard. */
  announce(text: string, canSpeak: () => boolean): void
}

export interface GoalProgressSpeech {
  receive(status: SubscriptionGoalStatus): void
  cancel(): void
}

interface Line {
  creatorId: string
  revision: number
  text: string
  at: number
}

const numbers = whenNeeded(() => new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 }))

/** Says how far the subscription goal has come: one sentence for a burst of support, and none that is no longer true. */
export function createGoalProgressSpeech({ eligible, announce }: GoalProgressSpeechOptions): GoalProgressSpeech {
  let scope = ''
  let pending: Line | undefined
  /** The latest line that was handed over: only that one may be heard. */
  let active: Line | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let lastSaid = Number.NEGATIVE_INFINITY
  const said = new Set<string>()

  const holds = ({ creatorId, revision, at }: Line) => Date.now() - at <= LIVES && eligible(creatorId, revision)

  function cancel(): void {
    clearTimeout(timer)
    timer = undefined
    pending = undefined
    active = undefined
  }

  function say(): void {
    timer = undefined
    const line = pending
    pending = undefined
    if (!line || !holds(line)) return
    active = line
    lastSaid = performance.now()
    announce(line.text, () => active === line && holds(line))
  }

  return {
    receive({ creatorId, moduleEnabled, state, automaticProgress }) {
      if (creatorId !== scope) {
        cancel()
        scope = creatorId
        lastSaid = Number.NEGATIVE_INFINITY
        said.clear()
      }
      const { revision, target, label } = state
      if (!moduleEnabled || !state.collecting || !eligible(creatorId, revision)) return cancel()
      if (!automaticProgress || Date.now() - automaticProgress.at > LIVES) return
      const progress = hundredths(goalProgress(state))
      const key = JSON.stringify([revision, progress, target])
      if (progress <= hundredths(automaticProgress.from) || said.has(key)) return
      said.add(key)
      forgetOldest(said, MOST_SAID)
      active = undefined
      const text = `Thank you for the support! We are now at ${numbers().format(progress)} out of ${numbers().format(target)} sub equivalents toward ${label}.`
      pending = { creatorId, revision, text, at: automaticProgress.at }
      timer ??= setTimeout(say, Math.max(GATHERED, BETWEEN - (performance.now() - lastSaid)))
    },
    cancel,
  }
}
