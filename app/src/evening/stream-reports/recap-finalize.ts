import { finishStreamRecap, newestRecaps } from './recap-session.ts'
import type { StoredRecaps, StreamRecap } from './stream-recap.ts'

const TIMER_IN_DOUBT =
  'The report was saved, but the Subathon pause could not be confirmed. Check the timer before your next stream.'

export interface RecapFinalizerHost {
  state(): StoredRecaps
  /** Throws when the report may no longer be ended. */
  check(): void
  pauseTimer(): Promise<unknown>
  save(candidate: StoredRecaps): Promise<void>
  /** The report has ended. */
  changed(warning: string): void
  /** When the report ended; now, unless it says so. */
  endAt?(active: StreamRecap): string
  now?(): string
}

/** Ends the open report. It is saved first and only then leaves its place, so a failure loses nothing. */
export function recapFinalizer(host: RecapFinalizerHost): () => Promise<StoredRecaps> {
  const { now = () => new Date().toISOString() } = host
  let running: Promise<StoredRecaps> | undefined

  async function finish(): Promise<StoredRecaps> {
    host.check()
    const warning = await host.pauseTimer().then(
      () => '',
      () => TIMER_IN_DOUBT,
    )
    host.check()
    const state = host.state()
    const { active } = state
    if (!active) return state
    const at = now()
    const ended = finishStreamRecap(active, host.endAt?.(active) ?? at)
    const others = state.history.filter(({ id }) => id !== ended.id)
    const report = warning ? { ...ended, completionWarning: warning } : ended
    const candidate = { history: newestRecaps([report, ...others]) }
    await host.save(candidate)
    host.check()
    if (state.active !== active) throw new Error('Stream report changed while saving. Retry completion.')
    state.history = candidate.history
    delete state.active
    host.changed(warning)
    return state
  }

  return () => {
    running ??= finish().finally(() => {
      running = undefined
    })
    return running
  }
}
