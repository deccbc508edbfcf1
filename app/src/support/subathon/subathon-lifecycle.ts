import type { PlatformId } from '../../base/core/platforms.ts'
import { observePlatformStreams, type PlatformStreams } from '../../evening/stream-session/platform-streams.ts'
import { type SubathonState, type TimerAction, timerAction } from './subathon-timer.ts'

/** The app pauses the timer: it keeps its time, and only the creator lets it run again. The same state where it needn't. */
export function suspendSubathon(state: SubathonState, now: number, disabledAt: number = now): SubathonState {
  const { mode, recoveryRequired, lastFeedAt } = state
  if (mode === 'stopped' || (mode === 'paused' && recoveryRequired)) return state
  // Never before support that was already counted, never in the future.
  const at = Number.isNaN(disabledAt) ? now : Math.min(now, Math.max(lastFeedAt, disabledAt))
  return { ...(mode === 'running' ? timerAction(state, 'pause', at) : state), recoveryRequired: true }
}

const needsModule: readonly TimerAction[] = ['start', 'resume', 'adjust', 'quick-add']

export function requireSubathonEnabled(enabled: boolean, action: TimerAction): void {
  if (enabled || !needsModule.includes(action)) return
  throw new Error('Subathon is disabled. Enable it in Feature Library before starting, resuming or adding time.')
}

/** Tells whether the stream that a timer belongs to is over. */
export class SubathonStreamLifecycle {
  #scope = ''
  #streams: PlatformStreams = {}

  clear(): void {
    this.#scope = ''
    this.#streams = {}
  }

  /** Nobody can tell any more whether the stream is over there. */
  leaveOut(platform: PlatformId): void {
    delete this.#streams[platform]
  }

  /**
   * `scope` names the run and the stream that are watched; another one begins from nothing. The platforms that are
   * `expected` must be offline too.
   */
  observe(scope: string, rows: unknown, now = Date.now(), expected: ReadonlySet<PlatformId> = new Set()): boolean {
    if (scope !== this.#scope) this.#streams = {}
    this.#scope = scope
    const { states, ended } = observePlatformStreams(this.#streams, rows, now, expected)
    this.#streams = states
    return ended
  }
}
