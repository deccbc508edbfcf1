import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { NamedSteps } from '../../../base/core/named-steps.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { AssistantTikTokStartup } from '../assistant-tiktok-startup.ts'
import type { streamSessionBridge } from '../bridge.ts'
import { type EndStep, endSteps, type StartStep, startSteps } from '../session-steps.ts'
import { PART_FAILED } from '../session-texts.ts'
import { StreamAssistantTransition } from '../stream-assistant-transition.ts'
import type { StreamReport } from '../stream-report.ts'
import { StreamSessionActivity } from '../stream-session-activity.ts'
import { followNextStream, type NextStream } from './next-stream.ts'
import { currentActivity } from './session-arrivals.ts'
import { createSessionNote, type SessionNote } from './session-note.ts'
import { createSessionReaders, type ReaderBridge, type SessionReaders } from './session-readers.ts'

const REPORT_NOT_STARTED = 'Your stream report could not be started. Everything else runs.'
const REPORT_KEPT = 'Your active report was kept. Retry End Dazivo Dirududov.'
const LEFTOVER_ENDED = 'Session ended. Your report is saved in After Stream. You can install the update now.'
const LEFTOVER_KEPT = 'Could not save your stream report. Your report was kept; try End session again.'
const NOT_CHANGED = 'Dazivo Dirududov could not be changed. Try again.'

export interface SessionBridge extends BridgeOf<typeof streamSessionBridge>, ReaderBridge {}

export interface SessionStart {
  /** The window may turn to the compact Live mode. */
  compact: boolean
}

interface SessionEnd {
  /** The stream is over everywhere, and the main process has done its part. */
  byItself: boolean
}

/** Every start and every end of the session, and what belongs to each. */
export class SessionControl {
  readonly starting = new NamedSteps<StartStep, SessionStart>(startSteps)
  readonly ending = new NamedSteps<EndStep, SessionEnd>(endSteps)
  readonly activity = new StreamSessionActivity()
  readonly note: SessionNote
  readonly readers: SessionReaders
  readonly tiktok: AssistantTikTokStartup
  readonly transition: StreamAssistantTransition
  report: StreamReport | undefined
  endedEarlier = () => false
  readonly #shell: Shell
  readonly #bridge: SessionBridge
  readonly #nextStream: NextStream
  /** The assistant's own broadcast, and whether its creator has ended the session in its middle. */
  #broadcast: 'none' | 'followed' | 'alone' = 'none'
  /** Other software streamed before it, and goes on after it. Known until no platform is live any more. */
  #isSecond: boolean | undefined

  constructor(shell: Shell, bridge: SessionBridge) {
    const { status } = shell
    this.#shell = shell
    this.#bridge = bridge
    this.note = createSessionNote(status)
    this.#nextStream = followNextStream(shell, this.note, {
      leftOpen: async () => (await this.report?.leftOpen()) ?? false,
      ended: () => this.endedEarlier(),
    })
    this.readers = createSessionReaders({ shell, bridge, note: this.note })
    this.tiktok = new AssistantTikTokStartup({
      start: () => this.readers.read('tiktok', true),
      failed: (_owner, error) => this.readers.readerFailed('tiktok', error),
    })
    this.transition = new StreamAssistantTransition({
      owner: () => status.creator,
      active: () => status.assistantRunning,
      change: (compact) =>
        status.assistantRunning
          ? this.#change('end', () => this.#end())
          : this.#change('start', () => this.#start(compact)),
    })
    this.#addOwnSteps()
    status.draw(({ livePlatforms }) => {
      if (this.#broadcast === 'none' && livePlatforms.length === 0) this.#isSecond = undefined
    })
  }

  #addOwnSteps(): void {
    const { starting, ending, readers } = this
    const { navigation } = this.#shell
    starting.add('main-process', () => this.#changeMainProcess('start'))
    starting.add('stream-report', () => this.report?.start().catch(said(REPORT_NOT_STARTED)))
    starting.add('chat-readers', readers.startAll)
    ending.add('chat-readers', readers.stopAll)
    ending.add('main-process', ({ byItself }) => byItself || this.#changeMainProcess('end'))
    ending.add('after-stream', () => {
      if (navigation.route !== 'broadcast') navigation.openSidebarRoute('after-stream')
    })
  }

  /** Starts the session or ends it, as the header's button does. */
  toggle(): void {
    const { status, session, navigation } = this.#shell
    if (session.change === 'end') return
    if (!status.connected) {
      navigation.openSidebarRoute('connections')
      return
    }
    // The end has its turn as soon as the start doesn't wait any more.
    if (session.change === 'start') this.readers.stopWaiting()
    if (this.#broadcast !== 'none') this.#broadcast = status.assistantRunning ? 'alone' : 'followed'
    this.transition
      .request(status.creator, !status.assistantRunning)
      .catch((error) => this.note.add(friendlyBridgeError(error, NOT_CHANGED)))
  }

  /** Ends the session, if one runs. */
  end(): void {
    if (this.#shell.status.assistantRunning) this.toggle()
  }

  /** Single readers are on already; the start does the rest. */
  startRest(stillWanted = async () => true): void {
    const { status, session } = this.#shell
    void this.transition.takeTurn(async () => {
      const isPartial = () => status.assistantRunning && !session.streamAssistantRequested
      if (!isPartial() || !(await stillWanted()) || !isPartial()) return
      await this.#change('start', () => this.#start(false))
    })
  }

  /**
   * The assistant's own broadcast is live, or over, and the session with it, unless it was only a second one. Its creator
   * is at work in the studio.
   */
  followBroadcast(creator: string, live: boolean, stillSo: () => Promise<boolean>): void {
    // A platform that is connected again is no reason to read chat again.
    if (live && this.#broadcast === 'alone') return
    this.#broadcast = live ? 'followed' : 'none'
    if (live) this.#isSecond ??= (this.#shell.status.current?.livePlatforms ?? []).length > 0
    else if (this.#isSecond) return
    this.transition.request(creator, live, stillSo, false).catch(() => {})
    // TikTok's reader, for one, is on from its setup. That alone is no session.
    if (live) this.startRest(stillSo)
  }

  async read(platform: PlatformId, wanted: boolean): Promise<void> {
    if (platform === 'tiktok' && !wanted) this.tiktok.suppress()
    await this.readers.read(platform, wanted)
  }

  /** The main process has ended the session, or couldn't. */
  async followEnd({ failure }: { failure?: string }): Promise<void> {
    const { session } = this.#shell
    if (failure !== undefined) {
      this.note.add(failure || REPORT_KEPT)
      return
    }
    // The creator ends it at the same moment.
    if (session.change === 'end') return
    if (session.change === 'start') this.readers.stopWaiting()
    await this.#change('end', () => this.#end(true))
    this.#nextStream.streamOver()
  }

  /** Ends a report that nothing belongs to any more, so that an update can be installed. */
  async endLeftover(): Promise<void> {
    this.activity.ended(this.#shell.status.current?.wantedPlatforms ?? [])
    this.note.clear()
    try {
      await this.report?.endLeftover(currentActivity(this.#shell))
      this.note.tell(LEFTOVER_ENDED)
    } catch (error) {
      this.note.add(friendlyBridgeError(error, LEFTOVER_KEPT))
    }
  }

  async #change(kind: 'start' | 'end', work: () => Promise<void>): Promise<void> {
    const { status, session } = this.#shell
    session.setChange(kind)
    try {
      await work()
    } finally {
      session.setChange(undefined)
      // Whatever left the session alone while it changed is drawn now.
      if (status.current) status.applyStatusSnapshot(status.current)
    }
  }

  async #start(compact: boolean): Promise<void> {
    const { session, navigation } = this.#shell
    this.activity.started()
    this.#nextStream.started()
    this.note.clear()
    session.requestStreamAssistant(true)
    this.#tellFailures(await this.starting.run({ compact: compact && navigation.route !== 'broadcast' }))
  }

  async #end(byItself = false): Promise<void> {
    const { status, session } = this.#shell
    this.note.clear()
    if (!byItself && !(await this.#endReport())) return
    // Before anything else is awaited: snapshots list these readers until each has stopped.
    this.activity.ended(status.current?.wantedPlatforms ?? [])
    this.tiktok.suppress()
    session.requestStreamAssistant(false)
    this.#tellFailures(await this.ending.run({ byItself }))
  }

  /** Comes first, since a full disk can refuse it: the whole session then goes on, and the next press tries again. */
  async #endReport(): Promise<boolean> {
    try {
      await this.report?.end()
      return true
    } catch (error) {
      this.note.add(friendlyBridgeError(error, REPORT_KEPT))
      await this.readers.goOn()
      return false
    }
  }

  async #changeMainProcess(change: 'start' | 'end'): Promise<void> {
    const { creator } = this.#shell.status
    for (const sentence of await this.#bridge.changeStreamSession(change, creator)) this.note.add(sentence)
  }

  #tellFailures(failures: readonly unknown[]): void {
    for (const failure of failures) this.note.add(friendlyBridgeError(failure, PART_FAILED))
  }
}

/** Turns a failure into its own sentence when it has a plain one, else into this. */
function said(otherwise: string): (error: unknown) => never {
  return (error) => {
    throw new Error(friendlyBridgeError(error, otherwise))
  }
}
