import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { NamedSteps } from '../../../base/core/named-steps.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { chatsAwaited } from '../../../chat/chat-readers/chats-being-read.ts'
import { AssistantTikTokStartup } from '../assistant-tiktok-startup.ts'
import type { streamSessionBridge } from '../bridge.ts'
import { type EndStep, endSteps, type StartStep, startSteps } from '../session-steps.ts'
import { PART_FAILED } from '../session-texts.ts'
import { StreamAssistantTransition } from '../stream-assistant-transition.ts'
import type { StreamNote, StreamReport } from '../stream-report.ts'
import { StreamSessionActivity } from '../stream-session-activity.ts'
import { followNextStream } from './next-stream.ts'
import { currentActivity, followArrivals } from './session-arrivals.ts'
import { createSessionButton } from './session-button.ts'
import { createSessionNote } from './session-note.ts'
import { createSessionReaders, type ReaderBridge } from './session-readers.ts'
import { createSessionRest } from './session-rest.ts'
import { createSessionReturn } from './session-return.ts'

const INDICATOR_PAUSE = 1000
const REPORT_NOT_STARTED = 'Your stream report could not be started. Everything else runs.'
const REPORT_KEPT = 'Your active report was kept. Retry End Dazivo Dirududov.'
const LEFTOVER_ENDED = 'Session ended. Your report is saved in After Stream. You can install the update now.'
const LEFTOVER_KEPT = 'Could not save your stream report. Your report was kept; try End session again.'

export interface SessionBridge extends BridgeOf<typeof streamSessionBridge>, ReaderBridge {}

export interface SessionStart {
  /** The window may turn to the compact Live mode. */
  compact: boolean
}

interface SessionEnd {
  /** The stream is over everywhere, and the main process has done its part. */
  byItself: boolean
}

/** The stream session as other features take part in it. */
export interface MountedStreamSession {
  /** Every start and end goes through it, whoever asks. */
  readonly transition: StreamAssistantTransition
  /** The readers are being started one after another, so one that is still off is no trouble yet. */
  readonly starting: boolean
  /**
   * Adds a part to every start; `session-steps.ts` says when its turn is. An error's plain sentence reaches the creator,
   * and the other parts run all the same.
   */
  atStart(step: StartStep, part: (start: SessionStart) => unknown): void
  /** The same for the end. */
  atEnd(step: EndStep, part: () => unknown): void
  provideReport(report: StreamReport): void
  /** Starts the session or ends it, as the header's button does, which also says what goes wrong. */
  toggle(): void
  /** Starts one platform's reader, or stops it. TikTok then stays off for this session. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  /** Notes something in the open stream report, if there is one. */
  record(note: StreamNote): void
}

/** Starts and ends the Dazivo Dirududov: the one switch that reads every chat. */
export function mountStreamSession(shell: Shell, bridge: SessionBridge): MountedStreamSession {
  const { status, session, navigation, frame } = shell
  const starting = new NamedSteps<StartStep, SessionStart>(startSteps)
  const ending = new NamedSteps<EndStep, SessionEnd>(endSteps)
  const activity = new StreamSessionActivity()
  const note = createSessionNote(status)
  const nextStream = followNextStream(status, note)
  let report: StreamReport | undefined
  /** The last end couldn't save the report, so it is still the session's. */
  let reportKept = false

  const readers = createSessionReaders({ shell, bridge, note })
  const tiktok = new AssistantTikTokStartup({
    start: () => readers.read('tiktok', true),
    failed: (_owner, error) => readers.readerFailed('tiktok', error),
  })

  function tellFailures(failures: readonly unknown[]): void {
    for (const failure of failures) note.add(friendlyBridgeError(failure, PART_FAILED))
  }

  async function changeMainProcess(change: 'start' | 'end'): Promise<void> {
    for (const sentence of await bridge.changeStreamSession(change, status.creator)) note.add(sentence)
  }

  async function start(compact: boolean): Promise<void> {
    activity.started()
    nextStream.started()
    note.clear()
    session.requestStreamAssistant(true)
    tellFailures(await starting.run({ compact: compact && navigation.route !== 'broadcast' }))
  }

  async function end(byItself = false): Promise<void> {
    // Before anything is awaited: snapshots list these readers until each has stopped.
    activity.ended(status.current?.wantedPlatforms ?? [])
    tiktok.suppress()
    note.clear()
    reportKept = false
    session.requestStreamAssistant(false)
    tellFailures(await ending.run({ byItself }))
    if (!reportKept) return
    // The next press tries again.
    session.requestStreamAssistant(true)
    tiktok.suppress()
  }

  async function endReport(): Promise<void> {
    try {
      await report?.end()
    } catch (error) {
      reportKept = true
      throw new Error(friendlyBridgeError(error, REPORT_KEPT))
    }
  }

  starting.add('main-process', () => changeMainProcess('start'))
  starting.add('stream-report', () => report?.start().catch(said(REPORT_NOT_STARTED)))
  starting.add('chat-readers', readers.startAll)
  ending.add('chat-readers', readers.stopAll)
  ending.add('main-process', ({ byItself }) => byItself || changeMainProcess('end'))
  ending.add('stream-report', ({ byItself }) => byItself || endReport())
  ending.add('after-stream', () => {
    if (navigation.route !== 'broadcast' && !reportKept) navigation.openSidebarRoute('after-stream')
  })

  const transition = new StreamAssistantTransition({
    owner: () => status.creator,
    active: () => status.sessionActive,
    change: (compact) => (status.sessionActive ? change('end', end) : change('start', () => start(compact))),
  })

  async function change(kind: 'start' | 'end', work: () => Promise<void>): Promise<void> {
    session.setChange(kind)
    try {
      await work()
    } finally {
      session.setChange(undefined)
      // Whatever left the session alone while it changed is drawn now.
      if (status.current) status.applyStatusSnapshot(status.current)
    }
  }

  /** The main process has ended the session, or couldn't. */
  async function followEnd({ failure }: { failure?: string }): Promise<void> {
    if (failure !== undefined) {
      note.add(failure || REPORT_KEPT)
      return
    }
    // The creator ends it at the same moment.
    if (session.change === 'end') return
    if (session.change === 'start') readers.stopWaiting()
    await change('end', () => end(true))
    nextStream.streamOver()
  }

  /** Ends a report that nothing belongs to any more, so that an update can be installed. */
  async function endLeftover(): Promise<void> {
    activity.ended(status.current?.wantedPlatforms ?? [])
    note.clear()
    try {
      await report?.endLeftover(currentActivity(shell))
      note.tell(LEFTOVER_ENDED)
    } catch (error) {
      note.add(friendlyBridgeError(error, LEFTOVER_KEPT))
    }
  }

  function toggle(): void {
    if (session.change === 'end') return
    // The end has its turn as soon as the start doesn't wait any more.
    if (session.change === 'start') readers.stopWaiting()
    if (!status.connected) {
      navigation.openSidebarRoute('connections')
      return
    }
    const failed = 'Dazivo Dirududov could not be changed. Try again.'
    transition
      .request(status.creator, !status.sessionActive)
      .catch((error) => note.add(friendlyBridgeError(error, failed)))
  }

  /** Single readers are on already; the start does the rest. */
  function startRest(): void {
    void transition.takeTurn(async () => {
      if (status.sessionActive && !session.streamAssistantRequested) await change('start', () => start(false))
    })
  }

  const button = createSessionButton(shell, toggle)
  shell.provideHeaderDeeds({ endSession: endLeftover })
  shell.provideSessionWait((current) => chatsAwaited(current) || (session.change === 'start' ? 'Connecting' : ''))

  frame.topActions.append(button.root)
  frame.headerLines.prepend(note.root, createSessionRest(shell, readers, startRest))
  frame.place(
    createSessionReturn(shell, () => report?.open ?? false),
    {
      panel: 'localPanel',
      routes: ['command'],
      order: -1,
    },
  )
  followArrivals({ shell, bridge, activity, tiktok, note, report: () => report })
  status.draw(button.refresh)
  session.changed.add(button.refresh)
  navigation.onRoute(button.refresh)
  // An open guide, for example, changes the button without a new snapshot.
  setInterval(button.refresh, INDICATOR_PAUSE)

  return {
    transition,
    get starting() {
      return session.change === 'start'
    },
    atStart: (step, part) => starting.add(step, part),
    atEnd: (step, part) => ending.add(step, part),
    provideReport(stream) {
      report = stream
      stream.onEnd((news) => void followEnd(news))
    },
    toggle,
    read(platform, wanted) {
      if (platform === 'tiktok' && !wanted) tiktok.suppress()
      return readers.read(platform, wanted)
    },
    record: (event) => report?.record(event),
  }
}

/** Turns a failure into its own sentence when it has a plain one, else into this. */
function said(otherwise: string): (error: unknown) => never {
  return (error) => {
    throw new Error(friendlyBridgeError(error, otherwise))
  }
}
