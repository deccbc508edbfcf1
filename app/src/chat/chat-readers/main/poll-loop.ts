import type { AssistantProfile } from '../../../base/account/main/index.ts'
import type { Listeners } from '../../../base/core/listeners.ts'
import { type Core, creatorChanged } from '../../../base/core/main/index.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import type { ObservedPlatform } from '../../../base/core/service-contract.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { wait } from '../../../base/core/wait.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import { type DeliveryProgress, shouldPersistChatCheckpoint } from '../chat-checkpoint-policy.ts'
import type { ChatLine } from '../chat-message.ts'
import { type ChatPage, normalizeChatPage } from '../chat-page.ts'
import { activeChatPollDelay, unseenChatMessages } from '../chat-poll-policy.ts'
import type { PollStage } from '../chat-reader-diagnostics.ts'
import { readerSentences } from '../reader-sentences.ts'
import type { ChatDelivery } from './chat-delivery.ts'
import { noteFailedPoll, saysAnotherReader } from './failed-poll.ts'
import type { ReaderHealth } from './reader-health.ts'
import type { ReaderRun } from './reader-run.ts'
import type { CreatorReading, ReadingProgress } from './reading-progress.ts'

export const ANSWER_LIMIT = 15_000
/** After an outage the service hands out its lines a page at a time. After so many there may be more. */
const FULL_PAGE = 100
/** Milliseconds without a poll after which the service lets another computer read a chat. */
export const READER_LEASE = 30_000
/** The service's time is known to a few seconds. */
const CLOCKS_MS = 5000
/** Whoever writes so soon after a takeover was there before, and was greeted by the other computer. */
const GREETED_MS = 600_000
/** Later failures are news to nobody: the regular check-ins know. */
export const MOST_DOUBTS = 3
/** Milliseconds that a line waits for the answer whose chat it is, while no other computer is known, and between questions. */
const SURE_LIMIT = 4000
const SURE_PAUSE = 1000

/** The moderators' speech control as a chat page carried it, and the creator whose moderators sent it. */
export interface TeamControlNews {
  teamControl: unknown
  creatorId: string
}

export interface PollLoopOptions {
  core: Core
  profile: Pick<AssistantProfile, 'inForce' | 'askingOften'>
  delivery: ChatDelivery
  progress: ReadingProgress
  health: ReaderHealth
  teamControl: Listeners<TeamControlNews>
  /** Whether this run still is its platform's reader. */
  inForce(run: ReaderRun): boolean
  /** The service has just answered a poll. */
  answered(): void
  /** The service may be gone, or no longer know this computer. */
  inDoubt(): void
}

/** The loop of every reader. Readers share nothing but what they hand their lines to, so none slows another. */
export class PollLoop {
  readonly #parts: PollLoopOptions
  /** Some chat was once read by another computer. */
  #metAnother = false

  constructor(parts: PollLoopOptions) {
    this.#parts = parts
  }

  /** One poll. Whatever comes of it, a reader that is still in force gets its next one. */
  pollTavrinChat(run: ReaderRun): Promise<void> {
    delete run.timer
    run.poll = this.#poll(run)
    return run.poll
  }

  async #poll(run: ReaderRun): Promise<void> {
    const { core, delivery, inForce } = this.#parts
    const scope = core.account.scope()
    const check = () => {
      if (!inForce(run) || !scope.current()) throw new Error(creatorChanged)
    }
    let stage: PollStage = 'request'
    let pause = activeChatPollDelay()
    // What was asked for before is still handed on: no other computer gets it. And a quit can be called off.
    if (core.quit.quitting) {
      run.timer = setTimeout(() => void this.pollTavrinChat(run), pause)
      return
    }
    try {
      check()
      const reading = this.#parts.progress.of(run.creatorId)
      const progress = await reading.open(run.platform)
      check()
      const takeProfile = this.#parts.profile.askingOften()
      const askedAt = steadyNow()
      const page = await this.#ask(run, scope.saved!, progress)
      check()
      if (run.standby) {
        const takenOverAt = core.serviceClock.now()
        Object.assign(run, {
          standby: false,
          takenOverAt,
          answeredSince: page.readBefore || takenOverAt - READER_LEASE,
          // It can be read, and isn't yet.
          readTo: 0,
        })
        // The window hears that the chat is its own before it hears the chat.
        core.status.emit()
      }
      // Before its lines, which the window judges by these settings.
      if (await takeProfile(page.profile)) core.status.emit()
      check()
      void this.#parts.teamControl.tell({ teamControl: page.teamControl, creatorId: run.creatorId })

      stage = 'delivery'
      delivery.applyChatModeration(page.removals)
      const news = unseenChatMessages(page.lines, progress.acknowledgedMessageIds)
      for (const line of news) this.#handOn(this.#judgeAge(run, line), page, reading)
      if (page.reading && news.length > 0) this.#parts.health.messageArrived(run.platform)

      // A service that goes on from here has handed out what was read before, too. One that doesn't repeats its newest lines.
      const goesOn = page.nextPageToken !== '' && page.nextPageToken !== progress.youtubePageToken
      const isLast = (goesOn ? page.size : news.length) < FULL_PAGE

      stage = 'checkpoint'
      await this.#saveProgress(run, page, reading, news.length > 0)
      check()
      if (isLast) run.readTo = askedAt
      this.#succeeded(run, page.reading, news.length > 0)
      pause = activeChatPollDelay(page.pollingIntervalMillis)
    } catch (error) {
      if (!inForce(run)) return
      // An answer for an account session that was replaced is dropped, and the reader goes on in the new one.
      if (scope.current()) pause = this.#failed(run, stage, error)
    }
    run.timer = setTimeout(() => void this.pollTavrinChat(run), pause)
  }

  /** Ends the pause of a reader. One that is asking already has none. Settles with the answer. */
  async askNow(run: ReaderRun): Promise<void> {
    if (!run.timer) return run.poll
    clearTimeout(run.timer)
    return this.pollTavrinChat(run)
  }

  /**
   * Whoever heard nothing of a chat for a while may have lost it to another computer: asks before anything relies on it.
   * False when nobody answered and there is another computer. One that never met another is most likely alone, and must
   * not fall silent with every trouble of the service.
   */
  async makeSure(runs: readonly ReaderRun[]): Promise<boolean> {
    if (runs.some(({ readTo }) => steadyNow() - readTo <= READER_LEASE)) return true
    const until = steadyNow() + (this.#metAnother ? READER_LEASE : SURE_LIMIT)
    const isAnswered = async (run: ReaderRun) => {
      while (steadyNow() < until) {
        await this.askNow(run)
        if (!run.outage) return true
        await wait(SURE_PAUSE)
      }
      return false
    }
    const answers = Promise.all(runs.map(isAnswered)).then((answered) => runs.length === 0 || answered.includes(true))
    const isSure = await Promise.race([answers, wait(until - steadyNow()).then(() => false)])
    return isSure || !this.#metAnother
  }

  /**
   * Whether nobody reads a chat that this computer doesn't read either. Whoever asks first counts as its reader for a
   * moment, so that only one of several such computers speaks there.
   */
  async isFree(platform: PlatformId): Promise<boolean> {
    const { core } = this.#parts
    const request = { readerId: core.settings.saved?.desktopReaderId ?? '', pageToken: '' }
    try {
      await core.api(`chat/${platform as ObservedPlatform}/poll`, request, { limit: SURE_LIMIT })
      return true
    } catch (error) {
      return !saysAnotherReader(error)
    }
  }

  async #ask(run: ReaderRun, saved: SavedSettings, { youtubePageToken }: DeliveryProgress): Promise<ChatPage> {
    const request = { readerId: saved.desktopReaderId ?? '', pageToken: youtubePageToken }
    // TikTok's reader has a loop of its own.
    const platform = run.platform as ObservedPlatform
    const answer = await this.#parts.core.api(`chat/${platform}/poll`, request, { limit: ANSWER_LIMIT })
    return normalizeChatPage(answer, platform)
  }

  /**
   * What the other computer had read before this one took over is answered, whoever hands it out again. What the creator
   * wrote until then may be that one's own words.
   */
  #judgeAge({ readElsewhereTo, takenOverAt }: ReaderRun, line: ChatLine): ChatLine {
    const written = Date.parse(line.publishedAt ?? '')
    const isOver = written < readElsewhereTo || (written < takenOverAt && isFromCreator(line))
    if (isOver) return { ...line, automatic: true }
    return written < takenOverAt + GREETED_MS ? { ...line, greeted: true } : line
  }

  #handOn(line: ChatLine, page: ChatPage, reading: CreatorReading): void {
    const { delivery, profile } = this.#parts
    const inUse = page.profile ?? profile.inForce
    if (page.reading) delivery.deliver(line, inUse)
    else delivery.deliverUnread(line, inUse)
    reading.remember(line)
  }

  async #saveProgress(run: ReaderRun, page: ChatPage, reading: CreatorReading, hasMessages: boolean): Promise<void> {
    const progress = await reading.open(run.platform)
    const now = Date.now()
    const { serverInstanceId, gapVersion } = page
    const youtubePageToken = page.nextPageToken || progress.youtubePageToken
    const due = shouldPersistChatCheckpoint({
      now,
      lastPersistedAt: run.savedAt,
      hasMessages,
      pageTokenChanged: youtubePageToken !== progress.youtubePageToken,
      recoveryChanged: serverInstanceId !== progress.serverInstanceId || gapVersion !== progress.gapVersion,
    })
    const lastSuccessfulPollAt = new Date(now).toISOString()
    Object.assign(progress, { youtubePageToken, serverInstanceId, gapVersion, lastSuccessfulPollAt })
    if (!due) return
    await reading.save(run.platform)
    run.savedAt = now
  }

  #succeeded(run: ReaderRun, reading: boolean, hasMessages: boolean): void {
    const { core, health, answered } = this.#parts
    const { platform } = run
    Object.assign(run, { failures: 0, outage: false })
    health.countPoll(platform)
    if (!reading) health.set(platform, 'waiting', readerSentences.unread(platform))
    else if (!hasMessages) health.set(platform, 'waiting', readerSentences.waiting(platform))
    else health.set(platform, 'receiving', readerSentences.receiving(platform))
    if (health.takeNews(platform)) core.status.follow([readerSentences.starting(platform)], '')
    answered()
  }

  /** Answers how long the reader waits now. */
  #failed(run: ReaderRun, stage: PollStage, error: unknown): number {
    const { core, health, inDoubt } = this.#parts
    const { platform } = run
    const { state, detail, pause, ...trouble } = noteFailedPoll(run, stage, error)
    if (trouble.reason === 'another_reader') {
      this.#metAnother = true
      run.readElsewhereTo = core.serviceClock.now() - READER_LEASE - CLOCKS_MS
    }
    health.countPoll(platform, trouble.reason)
    health.set(platform, state, detail, trouble)
    core.status.follow([readerSentences.starting(platform)], '')
    if ((run.outage && run.failures <= MOST_DOUBTS) || detail === readerSentences.notConnected) inDoubt()
    return pause
  }
}
