import type { PlatformId } from '../../core/platforms.ts'
import type { LiveCheck } from './live-check.ts'
import type { UpdateState } from './update-state.ts'

/** What may run on this computer while an update waits. */
export interface RunningWork {
  /** The chat readers that the creator has started. */
  readers(): readonly PlatformId[]
  /** The assistant's own preview, broadcast or recording is open. */
  broadcasts(): boolean
  /** A timer has time left, or can't be read. */
  subathon(): Promise<boolean>
  /**
   * Ends the report that an earlier run has left open. Answers why it has to stay, or an empty text. `live`: how many
   * platforms are live; `launch`: nothing has been started yet.
   */
  settleSession(update: { live: number; launch?: boolean }): Promise<string>
}

const BROADCAST =
  'Broadcast Studio still has a preview, stream or recording open. Finish it there before updating, so that nothing is cut off.'
const SUBATHON =
  'A running or paused subathon, or an unreadable timer state, prevents this restart. Open Subathon and refresh its status. Keep your timer; do not reset it just to update.'

/** Says why the app can't close for an update now. */
export class RestartBlocks {
  readonly #work: RunningWork
  readonly #live: LiveCheck
  readonly #state: UpdateState

  constructor(work: RunningWork, live: LiveCheck, state: UpdateState) {
    this.#work = work
    this.#live = live
    this.#state = state
  }

  reading(): string {
    const readers = this.#work.readers()
    if (readers.length === 0) return ''
    return `Chat reading is still active: ${readers.join(', ')}. Stop those readers in Audience & Chat before updating. Dazivo Dirududov can be Off while a reader is still on.`
  }

  /** What is known at once, for questions that come with every piece of a download. */
  now(): string {
    return this.reading() || (this.#work.broadcasts() ? BROADCAST : '')
  }

  /** What the creator runs on this computer. */
  async work(): Promise<string> {
    return this.now() || ((await this.#work.subathon()) ? SUBATHON : '')
  }

  /**
   * The reason, or an empty text when the app may close. A platform's report alone is none: creators have confirmed by
   * then that they aren't live.
   */
  async updateRestartBlockReason(): Promise<string> {
    const { blocking } = await this.#live.refreshUpdateLiveCheck()
    return (await this.work()) || (await this.settleSession({ live: blocking.length }))
  }

  /** The creator needn't read any longer why an update waited once that is over, even where something else runs on. */
  async review(): Promise<void> {
    const state = this.#state
    if (!state.failure || state.blockedBySession || state.inProgress) return
    if ((await this.work()) !== state.failure) state.clearFailure()
  }

  /** Ends a report that an earlier run has left open, or says why it stays. */
  async settleSession(update: { live: number; launch?: boolean }): Promise<string> {
    const reason = await this.#work.settleSession(update)
    this.#state.blockedBySession = reason !== ''
    return reason
  }
}
