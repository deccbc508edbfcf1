import type { AccountSession } from '../../account/main/index.ts'
import type { ChatReaders } from '../../chat-readers/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { steadyNow } from '../../core/steady-time.ts'
import { SubathonStreamLifecycle } from '../subathon-lifecycle.ts'

const EVERY_MS = 60_000
/** How exactly the service's time is known here. What it has just seen must not look as if it were still to come. */
const UNSURE_MS = 5_000

export interface StreamEndOptions {
  account: Pick<AccountSession, 'checkedIn' | 'livePlatforms'>
  chat: Pick<ChatReaders, 'activePlatforms'>
}

/** Notices that the creator's stream is over, from what the platforms tell the service. */
export class StreamEnd {
  readonly #core: Pick<Core, 'apiRead' | 'serviceClock'>
  readonly #options: StreamEndOptions
  readonly #lifecycle = new SubathonStreamLifecycle()
  #askedAt = Number.NEGATIVE_INFINITY
  #checkedIn = ''
  /** The stream that a report is kept of; empty without one. */
  openReport: () => string = () => ''

  constructor(core: Pick<Core, 'apiRead' | 'serviceClock'>, options: StreamEndOptions) {
    this.#core = core
    this.#options = options
    options.account.checkedIn.add(() => {
      this.#checkedIn = new Date(core.serviceClock.now()).toISOString()
    })
  }

  /** Asks once a minute. `run` names the timer's run: another one begins from nothing, and so does another stream. */
  async isOver(run: string): Promise<boolean> {
    const now = steadyNow()
    if (now - this.#askedAt < EVERY_MS) return false
    this.#askedAt = now
    const { observations } = await this.#core.apiRead('stream-observations', {})
    const { account, chat } = this.#options
    // TikTok is read on this computer, and the service only repeats what it was told.
    const live = account.livePlatforms.filter((platform) => platform !== 'tiktok')
    const hints = live.map((platform) => ({ platform, status: 'live', checkedAt: this.#checkedIn }))
    const rows = [...hints, ...(Array.isArray(observations) ? observations : [])]
    const expected = new Set([...chat.activePlatforms, ...account.livePlatforms])
    const stream = `${run}:${this.openReport() || 'standalone'}`
    return this.#lifecycle.observe(stream, rows, this.#core.serviceClock.now() + UNSURE_MS, expected)
  }

  forget(): void {
    this.#lifecycle.clear()
  }
}
