import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import { SubathonStreamLifecycle } from '../subathon-lifecycle.ts'

const EVERY_MS = 60_000
/** A report asks as often. Its next answer may take a while, and then nothing is asked here. */
const REPORT_LATE_MS = 30_000

export interface StreamEndOptions {
  account: Pick<AccountSession, 'checkedIn' | 'livePlatforms'>
  chat: Pick<ChatReaders, 'activePlatforms'>
  live: Pick<TikTokLive, 'liveNow'>
}

/** Notices that the creator's stream is over, from what the platforms tell the service. */
export class StreamEnd {
  readonly #core: Pick<Core, 'apiRead' | 'serviceClock'>
  readonly #options: StreamEndOptions
  readonly #lifecycle = new SubathonStreamLifecycle()
  #askedAt = Number.NEGATIVE_INFINITY
  #checkedIn = ''
  #told: unknown
  /** The stream that a report is kept of; empty without one. */
  openReport: () => string = () => ''

  constructor(core: Pick<Core, 'apiRead' | 'serviceClock'>, options: StreamEndOptions) {
    this.#core = core
    this.#options = options
    options.account.checkedIn.add(() => {
      this.#checkedIn = new Date(core.serviceClock.now()).toISOString()
    })
  }

  /** Somebody else has just asked what the platforms say, so nothing has to be asked here. */
  tell(observations: unknown): void {
    this.#told = observations
    this.#askedAt = steadyNow() + REPORT_LATE_MS
  }

  /** Asks once a minute. `run` names the timer's run: another one begins from nothing, and so does another stream. */
  async isOver(run: string): Promise<boolean> {
    const heard = this.#told
    this.#told = undefined
    const now = steadyNow()
    if (!heard && now - this.#askedAt < EVERY_MS) return false
    if (!heard) this.#askedAt = now
    const observations = heard ?? (await this.#core.apiRead('stream-observations', {})).observations
    const { account, chat, live } = this.#options
    const hints = account.livePlatforms.map((platform) => ({ platform, status: 'live', checkedAt: this.#checkedIn }))
    const told = [...hints, ...(Array.isArray(observations) ? observations : [])]
    // TikTok is read on this computer, and the service only repeats what it was told.
    const others = told.filter((row) => record(row).platform !== 'tiktok')
    const checkedAt = new Date(this.#core.serviceClock.now()).toISOString()
    const rows = [...others, { platform: 'tiktok', status: live.liveNow(), checkedAt }]
    const expected = new Set([...chat.activePlatforms, ...account.livePlatforms])
    // Whoever stops its reader leaves the end to the others.
    if (!expected.has('tiktok')) this.#lifecycle.leaveOut('tiktok')
    const stream = `${run}:${this.openReport() || 'standalone'}`
    return this.#lifecycle.observe(stream, rows, this.#core.serviceClock.now(), expected)
  }

  forget(): void {
    this.#lifecycle.clear()
  }
}
