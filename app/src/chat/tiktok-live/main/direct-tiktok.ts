/*
 * Connects the creator's wishes with the session that reads their LIVE page. A start passes its
 * checks, builds the session when it is first needed, has the service enable chat and then opens
 * the page. From there the session reports back: its states go through one method that updates
 * health, status and listeners, and its observations go to the dispatch, which delivers the lines.
 * A stop or a change of setup raises a shared revision, by which a start that is still waiting
 * notices that it is out of date.
 */
import type { AccountSession, LiveConfirmation } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { type Core, creatorChanged } from '../../../base/core/main/index.ts'
import { record, type UnknownRecord } from '../../../base/core/normalize.ts'
import { isTikTokHandle } from '../../chat-readers/chat-platforms.ts'
import { type ChatReaders, enableChat, type TikTokReader } from '../../chat-readers/main/index.ts'
import type { DirectTikTokReaderState } from '../../tiktok/observations.ts'
import type { TikTokGiftList, TikTokScope } from '../../tiktok/tiktok-live.ts'
import { tiktokLiveBridge } from '../bridge.ts'
import type { PageQuestion } from '../page-bridge.ts'
import type { TikTokSite } from '../page-map.ts'
import { readingEnded, toldOf } from '../reader-states.ts'
import { runDirectTikTokNavigation } from '../window-actions.ts'
import type { ReaderRuntime } from './direct-runtime.ts'
import type { DirectSession } from './direct-session.ts'
import { LiveState } from './live-state.ts'
import { ManualControls } from './manual-controls.ts'
import { ObservationDispatch } from './observation-dispatch.ts'
import type { SessionAdapterOptions } from './reader-runtime.ts'
import type { ReviewedBundles } from './reviewed-bundle-source.ts'

const ENABLE_LIMIT = 15_000
const CHANGING = 'Wait for the TikTok source switch to finish.'
const COULD_NOT_OPEN = 'Direct TikTok could not open. Check Connection Center and try again.'
const SETUP_CHANGED = 'TikTok setup changed. Try again.'
const RECONNECTED = 'TikTok chat went quiet, so Tavrin reloaded your LIVE page. TikTok chat reconnected.'
const SAVED = 'TikTok source saved. Start Dazivo Dirududov to read your selected TikTok source.'

type ReaderLink = ReturnType<ChatReaders['joinTikTok']>

export interface DirectTikTokOptions extends Pick<SessionAdapterOptions, 'sessionFor' | 'openPage'> {
  core: Core
  account: AccountSession
  chat: ChatReaders
  site: TikTokSite
  bundles: ReviewedBundles
  runtime(): Promise<ReaderRuntime>
}

/** Reads TikTok for the creator: what the chat readers, the setup and later features ask of it. */
export class DirectTikTok implements TikTokReader {
  readonly state: LiveState
  readonly news: ObservationDispatch
  /**
   * Told only when the connection comes or goes, not at each change of state.
   */
  readonly reading = new Listeners<boolean>()
  /**
   * Told the creator's id once the session has been opened.
   */
  readonly started = new Listeners<string>()
  readonly controls: ManualControls
  readonly #parts: DirectTikTokOptions
  /** Missing until TikTok is first needed. */
  #session: DirectSession | undefined
  readonly #readers: ReaderLink
  /** Rises whenever the creator stops TikTok or changes its setup: a start that began before gives up. */
  #revision = 0
  #starting = false
  #switching = false

  constructor(parts: DirectTikTokOptions) {
    const { core, account, chat, site, bundles } = parts
    this.#parts = parts
    // The chat readers get this object before its state, news and controls are set, so they must
    // not use those during this call.
    this.#readers = chat.joinTikTok(this)
    // Comes before the dispatch, which is handed the state itself. The controls can follow later,
    // because the dispatch reaches them through a callback.
    this.state = new LiveState(core)
    this.news = new ObservationDispatch({
      core,
      state: this.state,
      deliver: (line) => this.#readers.deliver(line),
      running: () => this.#running,
      isOwnAccount: (handle) => this.#isOwnAccount(handle),
    })
    account.changed.add(() => this.news.forgetAuthors())
    this.controls = new ManualControls({
      core,
      ready: () => this.#running && this.state.connected,
      signedOut: () => this.state.status().state === 'sign-in',
      ask: (question) => this.#ask(question),
      bundleHost: site.bundleHost,
      bundles() {
        // For the next time: an evening can be longer than a review lasts.
        void bundles.refresh()
        return bundles.bundles
      },
      authorOf: (messageId) => this.news.authorOf(messageId),
      // Carries a mute over to the lines shown in the app. The time is part of the id, so muting
      // the same handle again later makes a new entry.
      silenced(handle, forGood) {
        const occurredAt = new Date(core.serviceClock.now()).toISOString()
        const id = `muted:${handle}:${occurredAt}`
        chat.applyChatModeration([{ id, platform: 'tiktok', kind: 'user', authorId: handle, occurredAt, forGood }])
      },
    })
  }

  async #ensureDirectTikTok(): Promise<DirectSession> {
    const { core, site, sessionFor, openPage, runtime } = this.#parts
    const { createDirectSessionAdapter } = await runtime().catch((cause) => {
      throw new Error(COULD_NOT_OPEN, { cause })
    })
    // Nothing waits between this check and the assignment, so two callers that arrive together
    // still share one session.
    this.#session ??= createDirectSessionAdapter({
      site,
      here: (moment) => core.serviceClock.here(moment),
      sessionFor,
      openPage,
      onStatus: (state) => this.#entered(state),
      // Looked up for each observation: what comes in after a stop or a lost pairing is dropped,
      // not queued.
      onObservation: (observation) => this.#running && this.news.take(observation),
      onReconnected: () => {
        // The health stays that of a normal reading, and only its text differs. The status says
        // the same words, so the two agree.
        this.#readers.setHealth(toldOf('observing').health, RECONNECTED)
        core.status.say(RECONNECTED)
      },
    })
    return this.#session
  }

  async #ask(question: PageQuestion): Promise<unknown> {
    return (await this.#ensureDirectTikTok()).ask(question)
  }

  /** A computer that the service knows no longer hands nothing on, though its window may still read. */
  get #running(): boolean {
    const { account, chat } = this.#parts
    return account.paired && chat.activePlatforms.includes('tiktok')
  }

  /** The channel that is read, or the account that writes there for the creator, which may be another one. */
  #isOwnAccount(handle: string): boolean {
    const own = [this.#parts.core.settings.saved?.tiktokDirectHandle, this.controls.account]
    // The writing account is emptied when a reading ends. Without the first check, an empty handle
    // would match it and pass as the creator's own.
    return handle !== '' && own.some((name) => name?.toLowerCase() === handle.toLowerCase())
  }

  switching(): boolean {
    return this.#switching
  }

  starting(): boolean {
    return this.#starting
  }

  /**
   * A snapshot for callers that wait: comparing revision and generation later shows whether the
   * reading is still the same. During a start or a switch it counts as not connected, whatever the
   * page does.
   */
  scope(): TikTokScope {
    const { saved } = this.#parts.core.settings
    return {
      creatorId: this.#parts.core.account.creatorId,
      handle: saved?.tiktokDirectHandle ?? '',
      revision: this.#revision,
      generation: this.state.generation,
      connected: this.#running && this.state.connected && !this.#starting && !this.#switching,
    }
  }

  /** The service can't look at a LIVE itself, and learns of it from this computer. */
  confirmLive(): LiveConfirmation {
    if (!this.state.provenLive) return { confirmedLive: [], confirmedLiveHandles: {} }
    return { confirmedLive: ['tiktok'], confirmedLiveHandles: { tiktok: this.scope().handle.toLowerCase() } }
  }

  /**
   * The mark falls on failure too, otherwise one failed start would keep the sign-in from being
   * forgotten and the scope from ever being connected.
   */
  async start(): Promise<void> {
    this.#starting = true
    try {
      await this.#start()
    } finally {
      this.#starting = false
    }
  }

  async #start(): Promise<void> {
    const { core, account, bundles } = this.#parts
    if (this.#switching) throw new Error(CHANGING)
    if (!account.paired) throw new Error('Connect your creator profile first.')
    // Starting twice is no error: a reading that runs is left as it is.
    if (this.#running) return
    const handle = core.settings.saved?.tiktokDirectHandle
    if (!isTikTokHandle(handle)) throw new Error('Enter your TikTok handle in Connection Center first.')

    const scope = core.account.scope()
    const revision = this.#revision
    // Compares the present with what was noted before the first wait. A stop, another channel,
    // another creator, a lost pairing or quitting ends the start, so the handle read above still
    // holds when the page opens.
    const check = () => {
      const current = scope.current() && revision === this.#revision && !this.#switching
      if (!current || !account.paired || core.quit.quitting) throw new Error(SETUP_CHANGED)
    }
    const session = await this.#ensureDirectTikTok()
    await enableChat(core, account.profile, ENABLE_LIMIT, check)
    this.#open(session, scope.creatorId, handle)
    void bundles.refresh()
    void this.started.tell(scope.creatorId)
  }

  #open(session: DirectSession, creatorId: string, handle: string): void {
    // Comes before the session starts. Should the session report an end at once, that sets it to
    // false, and setting it to true afterwards would hide the end.
    this.#readers.setRunning(true)
    try {
      session.start(creatorId, handle)
    } catch (cause) {
      session.stop()
      this.#readers.setRunning(false)
      throw new Error(COULD_NOT_OPEN, { cause })
    }
  }

  async stop(): Promise<void> {
    // Raised even when there is no session yet, since a start may be waiting at that moment.
    this.#revision += 1
    this.#session?.stop()
  }

  send(line: string, check: () => void, account?: string): Promise<string | undefined> {
    return this.controls.send(line, check, account)
  }

  /** The creator goes live or starts their session: whoever waited too long for the LIVE waits again. */
  attach(): void {
    this.#session?.attach()
  }

  /** Saves the channel that is read. TikTok stops for it. */
  async setSource(choice: unknown): Promise<void> {
    const { core, account, chat } = this.#parts
    const { settings } = core
    const scope = core.account.scope()
    if (!scope.saved || !account.paired) throw new Error('Open Connection Center in Tavrin first.')
    const { source, handle } = record(choice)
    if (source !== 'direct') throw new Error('Use Direct TikTok in Connection Center.')
    const typed = typeof handle === 'string' ? handle.trim().replace(/^@/, '') : ''
    if (typed && !isTikTokHandle(typed)) throw new Error('Enter a TikTok handle, not a URL.')
    if (this.#switching) throw new Error('A source switch is already in progress.')

    const before = { tiktokSource: scope.saved.tiktokSource, tiktokDirectHandle: scope.saved.tiktokDirectHandle }
    const tellWindow = () => core.bridge.push(tiktokLiveBridge.onSourceReset, undefined)
    await this.#whileStopped(async () => {
      tellWindow()
      await chat.stopTavrinChat('tiktok')
      // Stopping takes time. If the creator changed meanwhile, the channel would be saved for
      // somebody else.
      if (!scope.current() || core.quit.quitting) {
        throw new Error('Creator profile changed. Reopen Connection Center.')
      }
      try {
        await settings.change({ tiktokSource: 'direct', ...(typed && { tiktokDirectHandle: typed }) })
      } catch (error) {
        // Puts both fields back, so that after a failed save the settings in memory don't name a
        // channel that was not kept.
        Object.assign(scope.saved!, before)
        throw error
      }
      tellWindow()
      this.state.forgetViewers()
    })
    core.status.say(SAVED)
  }

  async connect(): Promise<void> {
    await this.#parts.chat.startTavrinChat('tiktok')
  }

  async navigate(action: unknown): Promise<boolean> {
    const { core, account } = this.#parts
    if (!account.paired) return false
    // Handled here because it has to stop the reader first. The other actions get only the
    // callbacks below, and answer false while there is no session to navigate.
    if (action === 'forget-sign-in') return this.#forgetSignIn()
    return runDirectTikTokNavigation(action, {
      reading: () => this.#running,
      start: () => this.connect(),
      navigate: (wanted) => this.#session?.navigate(wanted) ?? false,
      signedIn: async () => (await this.#ensureDirectTikTok()).hasSavedSignIn(core.account.creatorId),
    })
  }

  async giftList(): Promise<TikTokGiftList> {
    if (!this.scope().connected) return { ok: false, code: 'not-connected' }
    const gifts = await this.#ask({ ask: 'gifts' }).catch(() => undefined)
    if (!Array.isArray(gifts)) return { ok: false, code: 'unavailable' }
    // The page's fields come as texts. A gift for nothing has no price.
    const priced = (gift: UnknownRecord) => ({ ...gift, catalogCoins: Number(gift.catalogCoins) || undefined })
    return { ok: true, gifts: gifts.map((gift) => priced(record(gift))) }
  }

  async #forgetSignIn(): Promise<boolean> {
    if (this.#starting || this.#switching) return false
    const { core, chat } = this.#parts
    const { creatorId } = core.account
    return this.#whileStopped(async () => {
      await chat.stopTavrinChat('tiktok')
      // The id was noted before the stop. After a change of creator the work ends here, and no
      // sign-in is forgotten.
      if (core.account.creatorId !== creatorId) throw new Error(creatorChanged)
      return (await this.#ensureDirectTikTok()).forgetSignIn(creatorId)
    })
  }

  /** Nothing starts TikTok meanwhile. */
  async #whileStopped<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#switching = true
    this.#revision += 1
    try {
      return await work()
    } finally {
      this.#switching = false
    }
  }

  #entered(state: DirectTikTokReaderState): void {
    const { core } = this.#parts
    // Read before the new state is entered, to tell below whether the connection changed.
    const before = this.state.connected
    this.state.enter(state)
    if (readingEnded(state)) {
      this.#readers.setRunning(false)
      this.news.forget()
      // The next reading may belong to another creator, and this account must not pass as theirs.
      this.controls.account = ''
    }
    const { health, line, reason } = toldOf(state)
    this.#readers.setHealth(health, line, reason)
    core.status.say(line)
    // Comes last, so that listeners find the state, the health and the status already up to date.
    if (before !== this.state.connected) void this.reading.tell(this.state.connected)
  }
}
