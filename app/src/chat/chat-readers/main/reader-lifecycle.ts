import type { AccountSession } from '../../../base/account/main/index.ts'
import { ApiRequestError, type Core, confirmed } from '../../../base/core/main/index.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import { REQUEST_FAILED } from '../../../base/core/request-failed.ts'
import type { ComputerRole } from '../../../base/core/saved-settings.ts'
import { wait } from '../../../base/core/wait.ts'
import { isTikTokHandle } from '../chat-platforms.ts'
import { readerSentences } from '../reader-sentences.ts'
import type { ChatDelivery } from './chat-delivery.ts'
import { enableChat } from './enable-chat.ts'
import { noteFailedPoll } from './failed-poll.ts'
import { ANSWER_LIMIT } from './poll-loop.ts'
import type { ReaderHealth } from './reader-health.ts'
import { newReaderRun, type ReaderRun } from './reader-run.ts'
import type { ReadingProgress } from './reading-progress.ts'
import { noTikTokReader, type TikTokReader } from './tiktok-reader.ts'

const STOP_LIMIT = 5000
const HAND_OVER_LIMIT = 2000

export interface ReaderLifecycleOptions {
  core: Core
  profile: AccountSession['profile']
  delivery: ChatDelivery
  progress: ReadingProgress
  health: ReaderHealth
  /** Begins the loop of a reader that has just been put in force. */
  begin(run: ReaderRun): void
}

interface Start {
  done: Promise<void>
}

/**
 * Starts and stops the readers, at most one a platform. A reader that the creator started is wanted until they stop it:
 * when it can't start, or has to rest, it is tried again by itself.
 */
export class ReaderLifecycle {
  tiktok: TikTokReader = noTikTokReader
  /** The wanted readers, running or not. TikTok has a run only until it starts: its reader has its own loop. */
  readonly #wanted = new Map<PlatformId, ReaderRun | undefined>()
  /** The running readers in the order in which they started. */
  readonly #active = new Map<PlatformId, ReaderRun | undefined>()
  readonly #starts = new Map<PlatformId, Start>()
  /** The last run of each chat that was stopped. */
  readonly #stopped = new Map<PlatformId, ReaderRun>()
  /** Those that stopped for a creator who was leaving. */
  #left: PlatformId[] = []
  readonly #parts: ReaderLifecycleOptions

  constructor(parts: ReaderLifecycleOptions) {
    this.#parts = parts
  }

  get activePlatforms(): PlatformId[] {
    return [...this.#active.keys()]
  }

  /** The chats that the creator's other computer reads, and so speaks in. */
  get standbyPlatforms(): PlatformId[] {
    return this.#chats.flatMap(([platform, { standby }]) => (standby ? platform : []))
  }

  /** The chats that it took over from this one since a moment of `steadyNow`, also those that came back or were stopped. */
  lostSince(moment: number): PlatformId[] {
    const chats = [...this.#stopped, ...this.#chats]
    return [...new Set(chats.flatMap(([platform, { lostAt }]) => (lostAt >= moment ? platform : [])))]
  }

  get answeredSince(): Partial<Record<PlatformId, number>> {
    const read = this.#chats.filter(([, { standby }]) => !standby)
    return Object.fromEntries(read.map(([platform, { answeredSince }]) => [platform, answeredSince]))
  }

  /** Nobody tells who reads TikTok: it belongs to whoever reads the first of the others. */
  get #chats(): [PlatformId, ReaderRun][] {
    const runs = supportedSourcePlatforms.flatMap((platform) => this.#active.get(platform) ?? [])
    const first = runs.find((run) => run.standby || Number.isFinite(run.readTo))
    const chats = runs.map((run): [PlatformId, ReaderRun] => [run.platform, run])
    return first && this.#active.has('tiktok') ? [...chats, ['tiktok', first]] : chats
  }

  /** Those that run, and those that should. */
  get wantedPlatforms(): PlatformId[] {
    return [...new Set([...this.#wanted.keys(), ...this.#active.keys()])]
  }

  /** The run of a wanted reader, whether it runs or still tries to start. */
  runOf(platform: PlatformId): ReaderRun | undefined {
    return this.#wanted.get(platform)
  }

  inForce(run: ReaderRun): boolean {
    return this.#active.get(run.platform) === run && run.creatorId === this.#parts.core.account.creatorId
  }

  setTikTokRunning(running: boolean): void {
    if (!running) this.#active.delete('tiktok')
    else {
      this.#active.set('tiktok', undefined)
      this.#wanted.set('tiktok', undefined)
    }
  }

  async startTavrinChat(platform: PlatformId): Promise<void> {
    const { settings } = this.#parts.core
    if (!settings.token()) throw new Error('Pair QIV Tavrin first.')
    if (platform === 'tiktok' && this.tiktok.switching()) {
      throw new Error('Wait for the TikTok source switch to finish.')
    }
    if (!this.#wanted.has(platform)) {
      this.#want(platform)
      this.#parts.health.set(platform, 'connecting', readerSentences.connecting(platform))
      // The window has to know what it can stop, however long the start takes.
      this.#parts.core.status.follow([readerSentences.allOff], '')
    }
    if (settings.saved?.mode === 'bridge') {
      this.#rest(platform)
      throw new Error('Switch this computer to Tavrin or Combined mode first.')
    }
    if (this.#active.has(platform)) return
    if (platform === 'tiktok') {
      if (this.tiktok.starting()) throw new Error('Direct TikTok is still opening. Wait for it to finish.')
      return this.#startTikTok()
    }

    const pending = this.#starts.get(platform)
    if (pending) return pending.done
    const start: Start = { done: Promise.resolve() }
    this.#starts.set(platform, start)
    start.done = this.#start(this.#wanted.get(platform)!, start)
    return start.done
  }

  /** Stops one reader, or all of them and every start that is still under way. */
  async stopTavrinChat(platform?: PlatformId): Promise<void> {
    const targets = platform ? [platform] : [...new Set([...this.wantedPlatforms, ...this.#starts.keys()])]
    // Before anything is awaited, so that no start slips through.
    for (const target of targets) {
      clearTimeout(this.#wanted.get(target)?.timer)
      this.#wanted.delete(target)
    }
    await this.#stopAll(targets)
  }

  /**
   * One role reads no chat at all, and one leaves TikTok out until the creator starts it again. After a visit to the
   * first, every chat that was read before goes on, TikTok too.
   */
  async followRole(role: ComputerRole): Promise<void> {
    if (role === 'bridge') return this.#restAll()
    const rested = this.#parts.health.snapshot().tiktok?.state === 'off'
    try {
      if (role === 'tavrin' && this.#wanted.has('tiktok') && !rested) await this.stopTavrinChat('tiktok')
    } finally {
      this.startMissing()
    }
  }

  /** Stops all readers for a while, and remembers which to start again. */
  async #restAll(): Promise<void> {
    const before = new Map(this.#wanted)
    for (const [platform, run] of before) {
      clearTimeout(run?.timer)
      this.#want(platform, run?.enabled)
    }
    await this.#stopAll([...before.keys()]).finally(() => {
      for (const platform of before.keys()) if (this.#wanted.has(platform)) this.#rest(platform)
      this.#parts.core.status.emit()
    })
  }

  /** Starts the wanted readers that don't run, without waiting for their next try. */
  startMissing(platforms: readonly PlatformId[] = this.wantedPlatforms): void {
    for (const platform of platforms) {
      if (!this.#wanted.has(platform) || this.#active.has(platform)) continue
      // The reader's health tells how it went.
      this.startTavrinChat(platform).catch(() => {})
    }
  }

  /** The creator is about to lose this computer. */
  async leaveCreator(): Promise<void> {
    this.#left = this.wantedPlatforms
    // The account writes the record itself in a moment, so a failed save costs nothing here.
    await this.stopTavrinChat().catch(() => {})
  }

  /** The creator stays after all. */
  comeBack(): void {
    // The reader's health tells how it went.
    for (const platform of this.#left.splice(0)) this.startTavrinChat(platform).catch(() => {})
  }

  /** Another creator is in force, or nobody. A reader that was started while the old one left ends here. */
  async forgetCreator(): Promise<void> {
    if (this.wantedPlatforms.length > 0) await this.stopTavrinChat().catch(() => {})
    this.#parts.health.clear()
  }

  /** The chats that this computer would keep from the other one after its end. */
  get held(): ReaderRun[] {
    return [...this.#active.values()].filter((run) => run !== undefined).filter(({ standby }) => !standby)
  }

  /** The app is about to end: another computer may go on at once. Should this one stay after all, its next poll tells. */
  async handOver(): Promise<void> {
    const stops = this.held.map(async ({ platform, poll }) => {
      await poll
      await this.#tellStop(platform)
    })
    // If the service is away, nobody can go on anyway.
    await Promise.race([Promise.all(stops), wait(HAND_OVER_LIMIT)])
  }

  /** The app closes: nothing is told to anybody any more. */
  release(): void {
    for (const run of [...this.#active.values(), ...this.#wanted.values()]) clearTimeout(run?.timer)
    this.#active.clear()
    this.#wanted.clear()
    this.#starts.clear()
  }

  async #startTikTok(): Promise<void> {
    const { settings } = this.#parts.core
    if (settings.saved && settings.saved.tiktokSource !== 'direct') {
      await settings.change({ tiktokSource: 'direct' }).catch((cause) => {
        throw new Error(REQUEST_FAILED, { cause })
      })
    }
    const run = this.#wanted.get('tiktok')
    try {
      await this.tiktok.start()
    } catch (error) {
      if (run && this.#wanted.get('tiktok') === run) this.#tiktokFailed(run, error)
      // Stopped and wanted anew while this start still waited.
      else this.startMissing(['tiktok'])
      throw error
    }
  }

  #tiktokFailed(run: ReaderRun, error: unknown): void {
    if (isTikTokHandle(this.#parts.core.settings.saved?.tiktokDirectHandle)) {
      this.#tryAgain(run, error)
      return
    }
    // It waits for the creator's handle, so only they try it again.
    this.#wanted.delete('tiktok')
    this.#parts.health.set('tiktok', 'off', readerSentences.off)
    this.#parts.core.status.emit()
  }

  /** Says why a reader couldn't start, and starts it again in a while. */
  #tryAgain(run: ReaderRun, error: unknown): void {
    const { health, core } = this.#parts
    const { state, detail, pause, ...trouble } = noteFailedPoll(run, 'request', error)
    health.set(run.platform, state, detail, trouble)
    clearTimeout(run.timer)
    run.timer = setTimeout(() => this.startMissing([run.platform]), pause)
    core.status.emit()
  }

  async #start(run: ReaderRun, start: Start): Promise<void> {
    const { core, begin } = this.#parts
    const { account, quit, settings, status } = core
    const { platform, creatorId } = run
    const scope = account.scope()
    const wanted = () =>
      this.#starts.get(platform) === start && creatorId === account.creatorId && settings.token() !== ''
    const check = () => {
      // A quit can still be called off, and the same creator may have connected this computer anew: both try again.
      if (!wanted() || !scope.current() || quit.quitting) throw new Error(readerSentences.cancelled(platform))
    }
    clearTimeout(run.timer)
    try {
      await this.#announce(run, check)
      const first = run.failures === 0
      Object.assign(run, { failures: 0, authorizationFailures: 0, outage: false })
      this.#active.set(platform, run)
      // Later tries are no news.
      if (first) status.say(readerSentences.starting(platform))
      else status.emit()
      begin(run)
    } catch (error) {
      if (!wanted()) throw new Error(readerSentences.cancelled(platform))
      this.#tryAgain(run, error)
      throw error instanceof ApiRequestError ? error : new Error(REQUEST_FAILED, { cause: error })
    } finally {
      if (this.#starts.get(platform) === start) this.#starts.delete(platform)
    }
  }

  /** Tells the service that this computer reads now. */
  async #announce(run: ReaderRun, check: () => void): Promise<void> {
    const { core, health, profile } = this.#parts
    const { platform } = run
    if (!run.enabled) {
      await enableChat(core, profile, ANSWER_LIMIT, check)
      run.enabled = true
    }
    health.set(platform, 'connecting', readerSentences.connecting(platform))
    if (platform !== 'twitch' && platform !== 'kick') return
    confirmed(await core.api(`chat/${platform}/start`, { readerId: this.#readerId }, { limit: ANSWER_LIMIT }))
    check()
  }

  /** Makes a new run each time. Work of an earlier one that still waits for the service then notices that it is over. */
  #want(platform: PlatformId, enabled = false): void {
    const { creatorId } = this.#parts.core.account
    this.#wanted.set(platform, newReaderRun(platform, creatorId, enabled))
  }

  #rest(platform: PlatformId): void {
    this.#parts.health.set(platform, 'off', readerSentences.resting)
  }

  async #stopAll(targets: readonly PlatformId[]): Promise<void> {
    const { core, delivery } = this.#parts
    for (const target of targets) this.#starts.delete(target)
    await Promise.all(targets.map((target) => this.#stop(target)))

    if (this.#active.size === 0 && !delivery.openReport()) delivery.forgetStream()
    core.status.say(this.#active.size > 0 ? 'Other chat readers remain active.' : readerSentences.allOff)
    await core.settings.saveSaved().catch((cause) => {
      throw new Error(REQUEST_FAILED, { cause })
    })
  }

  async #stop(platform: PlatformId): Promise<void> {
    const { core, delivery, health, progress } = this.#parts
    const { saved } = core.settings
    // TikTok counts as off even when its page can't be closed.
    if (platform === 'tiktok') await this.tiktok.stop().catch(() => {})
    const run = this.#active.get(platform)
    if (run) this.#stopped.set(platform, run)
    clearTimeout(run?.timer)
    this.#active.delete(platform)
    // Where nobody else writes, they would stand on the stream all evening.
    delivery.recent.forgetLines(platform)
    if (platform === 'tiktok' && saved && saved.tiktokSource !== 'direct') saved.tiktokChatAutoStart = false
    health.set(platform, 'off', readerSentences.off)
    // A full disk costs a few repeated lines after a new start of the app.
    await progress
      .of(core.account.creatorId)
      .stop(platform)
      .catch(() => {})
    // On standby the chat belongs to another computer, which must keep reading.
    if (!run?.standby) await this.#tellStop(platform)
  }

  async #tellStop(platform: PlatformId): Promise<void> {
    const { core } = this.#parts
    if (!core.settings.token()) return
    await core.api(`chat/${platform}/stop`, { readerId: this.#readerId }, { limit: STOP_LIMIT }).catch(() => {})
  }

  get #readerId(): string {
    return this.#parts.core.settings.saved?.desktopReaderId ?? ''
  }
}
