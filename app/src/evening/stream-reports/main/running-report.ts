import { explanationOf } from '../../../base/core/explained-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { DirectTikTokObservation } from '../../../chat/tiktok/live-analytics.ts'
import type { Subathon } from '../../../support/subathon/main/index.ts'
import type { StreamSessionHost } from '../../stream-session/main/index.ts'
import { settleLeftoverRecap } from '../../stream-session/stream-session-activity.ts'
import { type RecapChange, streamReportsBridge } from '../bridge.ts'
import { recapFinalizer } from '../recap-finalize.ts'
import { briefRecap, wholeRecap } from '../recap-for-window.ts'
import { observeRecapPlatforms } from '../recap-lifecycle.ts'
import { creatorRecaps, pauseRecapCollection, recapCollectionEnd, recapEnd, recapEndNow } from '../recap-session.ts'
import type { RecapEvent, StoredRecaps, StreamRecap } from '../stream-recap.ts'
import { thankable } from '../thankable.ts'
import { recordLateEvent, withoutAuthor } from './recap-events.ts'
import { RecapStore } from './recap-store.ts'
import { ReportClock } from './report-clock.ts'

const FARTHEST_AHEAD = 5000
const FINISHING = 'Your stream report is finishing. Try again after it is saved.'
const NOT_FINISHED =
  'Could not finish saving your stream report. Your active report was kept; refresh recaps and retry End Dazivo Dirududov.'
const CREATOR_CHANGED = 'The creator changed. Your stream report was kept.'

/** Whether a report that reaches up to `end` collected at this time. */
function isOfItsTime({ startedAt, collectionGaps = [] }: StreamRecap, at: number, end: number): boolean {
  const within = (from: string, to: number) => at >= Date.parse(from) && at <= to
  return within(startedAt, end) && !collectionGaps.some((gap) => within(gap.startedAt, Date.parse(gap.endedAt)))
}

const isThankworthy = ({ type, directTikTok }: RecapEvent) =>
  type === 'supporter' || type === 'raid' || directTikTok?.kind === 'gift' || directTikTok?.kind === 'completed-gift'

export interface RunningReportOptions {
  core: Core
  chat: Pick<ChatReaders, 'stopTavrinChat' | 'forgetStream'>
  session: Pick<StreamSessionHost, 'end' | 'running'>
  words: Pick<StreamWords, 'isRemoved' | 'posted'>
  subathon: Pick<Subathon, 'pauseForStreamEnd' | 'streamGoesOn' | 'followReport' | 'tellObservations'>
}

export interface ReportEnd {
  /** The platforms say that the stream is over; nobody asked for it. */
  automatic?: boolean
  /** Nothing runs any more: the report ended when it last collected something. */
  leftover?: boolean
}

/** Work on the open report that has to wait: `current` answers the report as it is now, while it is the same one. */
export interface ReportTurn {
  current(): StreamRecap | undefined
}

/** The report of the stream that runs: it collects, rests while the app is closed, and ends. */
export class RunningReport {
  readonly clock: ReportClock
  readonly store: RecapStore
  /** Told after a report has ended. */
  readonly ended = new Listeners<string>()
  /** Who gave in the last seconds of the creator's last stream is to be read of: after its end, and after a restart. */
  readonly asksForLast = new Listeners()
  /** A report began to collect, or goes on after an end that failed. */
  readonly collects = new Listeners()
  /** A session has taken its report up: a new one, or the one from before a reload, a restart or a short break. */
  readonly opened = new Listeners<StreamRecap>()
  readonly #parts: RunningReportOptions
  #finishing: Promise<StoredRecaps> | undefined
  #justEnded = ''
  /** What was left by an earlier run collects nothing before a session takes it up. */
  #takenUp = ''
  /** Rises with each start and end, so that late answers are dropped. */
  #revision = 0

  constructor(parts: RunningReportOptions) {
    this.#parts = parts
    this.clock = new ReportClock(parts.core.serviceClock)
    this.store = new RecapStore(parts.core)
  }

  /** The open report of the creator in force, while it collects. */
  get open(): StreamRecap | undefined {
    const { core } = this.#parts
    return this.#finishing || core.quit.quitting || !core.settings.token() ? undefined : this.#collecting
  }

  get #collecting(): StreamRecap | undefined {
    const active = this.store.state?.active
    const { creatorId } = this.#parts.core.account
    if (!active || active.id !== this.#takenUp || !creatorId || active.creatorId !== creatorId) return undefined
    return active.endedAt || active.collectionPausedAt ? undefined : active
  }

  turn(): ReportTurn {
    const scope = this.#parts.core.account.scope()
    const id = this.open?.id
    const revision = this.#revision
    return {
      current: () => (scope.current() && revision === this.#revision && this.open?.id === id ? this.open : undefined),
    }
  }

  /** What the creator in force may see. */
  view(state: StoredRecaps): StoredRecaps {
    const { active, history } = creatorRecaps(state, this.#parts.core.account.creatorId)
    const shown = { history: history.map(briefRecap) }
    if (!active) return shown
    // Nobody collects for it now, whatever its file says.
    const resting = active.id !== this.#takenUp && !active.collectionPausedAt && active.lastCollectedAt
    const running = resting ? { ...active, collectionPausedAt: resting } : active
    return { active: wholeRecap(thankable(running, this.#parts.words)), ...shown }
  }

  async start(start: unknown): Promise<StoredRecaps> {
    const { core } = this.#parts
    if (this.#finishing || core.quit.quitting) throw new Error(FINISHING)
    const scope = core.account.scope()
    const state = await this.store.load()
    if (!scope.creatorId || !scope.current()) {
      throw new Error('Connect to the current creator before starting a stream report.')
    }
    if (this.#finishing || core.quit.quitting) throw new Error(FINISHING)
    const { name, goal, platforms } = record(start)
    this.#revision += 1
    if (!this.#collecting) this.clock.set()
    const input = {
      creatorId: scope.creatorId,
      name: text(name, 200),
      goal: text(goal, 500),
      platforms: Array.isArray(platforms) ? platforms.map(String) : [],
    }
    const recap = this.store.begin(state, input, this.clock.text())
    this.#takenUp = recap.id
    void this.collects.tell()
    void this.opened.tell(recap)
    return this.view(state)
  }

  /** Answers whether a report collects; a repeat changes nothing in it. */
  record(event: RecapEvent): boolean {
    const { open } = this
    if (!open) return false
    const now = this.clock.text()
    this.store.tell(open, { event: withoutAuthor(open, { ...event, occurredAt: event.occurredAt || now }), now })
    return true
  }

  /**
   * For sources that hand over what happened a while ago: what isn't of this report's time is left out. Answers whether it
   * is of any report's time.
   */
  recordHostRecapEvent(event: RecapEvent): boolean {
    const { open } = this
    const at = event.occurredAt ? Date.parse(event.occurredAt) : this.clock.now()
    if (open && isOfItsTime(open, at, this.clock.now() + FARTHEST_AHEAD)) return this.record(event)
    return isThankworthy(event) && this.#recordLate(event, at)
  }

  /** What TikTok's page shows: never support that counts, but a part of the evening. */
  seeOnTikTok(observation: DirectTikTokObservation, occurredAt: string): void {
    const { creatorId } = this.#parts.core.account
    const directTikTok = { creatorId, ...observation }
    this.recordHostRecapEvent({ type: 'connection', platform: 'tiktok', occurredAt, directTikTok })
  }

  /** Who gave in the last seconds of a stream is heard of after its end, and thanked like everybody else. */
  #recordLate(event: RecapEvent, at: number): boolean {
    const { state } = this.store
    const { creatorId } = this.#parts.core.account
    if (!state || this.#finishing) return false
    const { history } = creatorRecaps(state, creatorId)
    // Fundraisers tell their time in whole seconds.
    const ended = history.find((recap) => isOfItsTime(recap, at, recapEnd(recap) + FARTHEST_AHEAD))
    if (!ended) return false
    const changed = recordLateEvent(ended, event)
    if (changed === ended) return true
    state.history = state.history.map((recap) => (recap === ended ? changed : recap))
    this.store.saveSoon()
    this.tell({ phase: 'updated', creatorId, recapId: changed.id })
    return true
  }

  /** Takes in what the platforms say of the stream, and ends the report when all of them say that it is over. */
  async observe(readings: unknown[], stillLive: () => boolean): Promise<void> {
    const { open } = this
    if (!open) return
    this.store.tell(open, { readings, now: this.clock.text() })
    const { ended } = observeRecapPlatforms(this.open?.platformStates, [], this.clock.now())
    if (ended && !stillLive()) await this.completeStreamRecap({ automatic: true })
  }

  /** Ends the open report. Whoever asks while one is being ended gets the same answer. */
  completeStreamRecap(end: ReportEnd = {}): Promise<StoredRecaps> {
    if (this.#finishing) return this.#finishing
    const { creatorId } = this.#parts.core.account
    if (!creatorId) return Promise.reject(new Error('Connect your creator account before finishing the report.'))
    return this.#finish(() => this.#complete(end, creatorId))
  }

  #finish(work: () => Promise<StoredRecaps>): Promise<StoredRecaps> {
    this.#revision += 1
    this.store.cancelSave()
    const finishing = work().finally(() => {
      this.#finishing = undefined
      // An end that failed may have left the ended report in the file.
      if (this.store.state?.active) this.store.saveSoon()
      void this.collects.tell()
      if (this.#justEnded) {
        // Its log has the end already, also on a disk that has no room for the whole history.
        void this.store.change(undefined, (state) => this.store.saveFile(state)).catch(() => {})
        void this.ended.tell(this.#justEnded)
      }
      this.#justEnded = ''
    })
    this.#finishing = finishing
    return finishing
  }

  async #complete({ automatic = false, leftover = false }: ReportEnd, creatorId: string): Promise<StoredRecaps> {
    const { core, chat, session, subathon } = this.#parts
    const scope = core.account.scope()
    let recapId = ''
    let timerPaused = false
    try {
      const state = await this.store.load()
      await this.store.settled()
      const check = () => {
        const owner = state.active?.creatorId
        if (!scope.current() || (state.active && owner !== creatorId)) throw new Error(CREATOR_CHANGED)
      }
      check()
      recapId = state.active?.id ?? ''
      await recapFinalizer({
        state: () => state,
        check,
        pauseTimer() {
          timerPaused = true
          return subathon.pauseForStreamEnd(creatorId)
        },
        save: (candidate) => this.store.save(candidate, check),
        changed: () => this.tell({ phase: 'completed', creatorId, recapId, automatic }),
        // What nobody has taken up since the app's start has collected nothing since.
        endAt: (active) =>
          leftover || active.id !== this.#takenUp
            ? recapCollectionEnd(active, this.clock.now())
            : recapEndNow(active, this.clock.text()),
        now: () => this.clock.text(),
      })()
    } catch (error) {
      console.error('The stream report could not be ended.', error)
      const message = explanationOf(error, NOT_FINISHED)
      // The session goes on as a whole. A stream that is over by itself doesn't.
      if (timerPaused && !automatic && !leftover && scope.current()) subathon.streamGoesOn()
      if (scope.current()) this.tell({ phase: 'save-failed', creatorId, message })
      throw new Error(message)
    }
    // The report has ended, whatever comes of the rest.
    if (recapId) chat.forgetStream()
    this.#justEnded = recapId
    if (automatic && scope.current()) {
      await chat.stopTavrinChat().catch(() => {})
      await session.end(creatorId).catch(() => {})
      core.status.emit()
    }
    return this.view(this.store.state!)
  }

  tell(change: RecapChange): void {
    try {
      this.#parts.core.bridge.push(streamReportsBridge.onStreamRecapChanged, change)
    } catch {
      // The window asks for its reports when it is open again.
    }
  }

  /** It is being ended, and nothing may be changed meanwhile. */
  get finishing(): boolean {
    return this.#finishing !== undefined
  }

  /** Answers once no report is being ended any more. */
  async settled(): Promise<void> {
    await this.#finishing?.catch(() => {})
  }

  /**
   * Ends what an earlier run left open, so that an update can go on. Answers why it can't, or an empty text.
   * `live`: how many platforms are reported live; at the app's start nothing runs yet.
   */
  settleLeftoverStreamSession({ live, launch = false }: { live: number; launch?: boolean }): Promise<string> {
    const { session } = this.#parts
    return settleLeftoverRecap({
      active: async () => (await this.store.load()).active !== undefined,
      running: async () => (launch ? live > 0 : session.running({ live })),
      finish: () => this.#settle(),
    })
  }

  async #settle(): Promise<void> {
    const { active } = await this.store.load()
    const { creatorId } = this.#parts.core.account
    if (!active || active.creatorId === creatorId) {
      await this.completeStreamRecap({ leftover: true })
      return
    }
    // Nobody else can end it, and it must not keep updates away for ever.
    const finish = recapFinalizer({
      state: () => this.store.state!,
      check() {},
      pauseTimer: async () => {},
      save: (candidate) => this.store.save(candidate),
      changed() {},
      endAt: (recap) => recapCollectionEnd(recap, this.clock.now()),
      now: () => this.clock.text(),
    })
    await (this.#finishing ?? this.#finish(finish))
  }

  /** The app closes. Answers how to take that back. */
  async pause(): Promise<(() => void) | undefined> {
    await this.settled()
    const before = this.#collecting
    if (!before) return undefined
    const paused = pauseRecapCollection(before, this.clock.text())
    this.store.replaceActive(paused)
    return () => {
      const active = this.store.state?.active
      if (active?.id !== before.id) return
      const { collectionPausedAt: _pause, ...open } = active
      this.store.replaceActive(open)
    }
  }

  /** Nothing runs any more, or another creator has the computer: the report waits for a session of its own creator. */
  rest(): void {
    const active = this.store.state?.active
    if (active && active.id === this.#takenUp) this.store.replaceActive(pauseRecapCollection(active, this.clock.text()))
    this.#takenUp = ''
  }

  get needsPause(): boolean {
    return this.#finishing !== undefined || this.#collecting !== undefined
  }
}
