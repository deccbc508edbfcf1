import { record } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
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

/** An older reading says nothing of now. */
const FRESH_MS = 120_000
/** A platform is often offline for a moment in the middle of a stream. */
const CERTAIN_MS = 30_000

interface Reading {
  status: string
  at: number
  /** When the platform was first found offline, in an unbroken row. */
  offlineSince: number | undefined
}

const statuses = ['live', 'offline', 'unavailable', 'error']

/**
 * Tells from what platforms report whether the stream is over: every platform that was live, or should be, has been
 * offline for a while, by readings that are each new.
 */
export class SubathonStreamLifecycle {
  #scope = ''
  readonly #live = new Set<PlatformId>()
  readonly #readings = new Map<PlatformId, Reading>()

  clear(): void {
    this.#scope = ''
    this.#live.clear()
    this.#readings.clear()
  }

  /** `scope` names the run and the stream that are watched; another one begins from nothing. */
  observe(scope: string, rows: unknown, now = Date.now(), expected: ReadonlySet<PlatformId> = new Set()): boolean {
    if (scope !== this.#scope) {
      this.clear()
      this.#scope = scope
    }
    if (!Array.isArray(rows)) return false
    for (const row of rows) this.#take(record(row), now)
    const watched = [...new Set([...this.#live, ...expected])]
    return this.#live.size > 0 && watched.every((platform) => this.#isOver(platform, now))
  }

  #take({ platform, status, checkedAt, lastKnown }: Record<string, unknown>, now: number): void {
    const at = Date.parse(String(checkedAt))
    if (!isPlatform(platform) || !statuses.includes(String(status)) || lastKnown === true) return
    const before = this.#readings.get(platform)
    // What was said before is no second reading.
    if (!(at <= now && now - at <= FRESH_MS) || (before && before.at >= at)) return
    if (status === 'live') this.#live.add(platform)
    const goesOn = before?.status === 'offline' && at - before.at <= FRESH_MS
    const offlineSince = status === 'offline' ? (goesOn ? (before.offlineSince ?? before.at) : at) : undefined
    this.#readings.set(platform, { status: String(status), at, offlineSince })
  }

  #isOver(platform: PlatformId, now: number): boolean {
    const { at = 0, offlineSince } = this.#readings.get(platform) ?? {}
    return offlineSince !== undefined && at - offlineSince >= CERTAIN_MS && now - at <= FRESH_MS
  }
}
