import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { BridgeOf } from '../../core/bridge-table.ts'
import { Listeners } from '../../core/listeners.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { AssistantTikTokStartup } from '../assistant-tiktok-startup.ts'
import type { streamSessionBridge } from '../bridge.ts'
import { StreamAssistantTransition } from '../stream-assistant-transition.ts'
import type { StreamNote, StreamReport } from '../stream-report.ts'
import { StreamSessionActivity } from '../stream-session-activity.ts'
import { followArrivals } from './session-arrivals.ts'
import { createSessionButton } from './session-button.ts'
import { createSessionChange, type ReaderBridge } from './session-change.ts'
import { createSessionNote } from './session-note.ts'

const INDICATOR_PAUSE = 1000

export interface SessionBridge extends BridgeOf<typeof streamSessionBridge>, ReaderBridge {}

/** The stream session as other features take part in it. */
export interface MountedStreamSession {
  /** Every start and end goes through it, whoever asks. */
  readonly transition: StreamAssistantTransition
  /** Readers are being started one after another, so one that is still off isn't missing. */
  readonly starting: boolean
  /** The session is on. `compact`: the window may turn to the compact Live mode. */
  readonly started: Listeners<{ compact: boolean }>
  /** The session is over: what ran for it stops. */
  readonly ended: Listeners<void>
  joinReport(report: StreamReport): void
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
  const started = new Listeners<{ compact: boolean }>()
  const ended = new Listeners<void>()
  const activity = new StreamSessionActivity()
  const note = createSessionNote(status)
  let joined: StreamReport | undefined

  const report = () => joined
  const readers = createSessionChange({ shell, bridge, activity, note, report })
  const tiktok = new AssistantTikTokStartup({
    start: () => readers.read('tiktok', true),
    failed: (_owner, error) => readers.readerFailed('tiktok', error),
  })

  async function start(compact: boolean): Promise<void> {
    await readers.startSession()
    await started.tell({ compact: compact && navigation.route !== 'broadcast' })
  }

  async function end(): Promise<void> {
    tiktok.suppress()
    await readers.endSession()
    await ended.tell()
    if (navigation.route !== 'broadcast') navigation.openSidebarRoute('after-stream')
  }

  const transition = new StreamAssistantTransition({
    owner: () => status.creator,
    active: () => status.sessionActive,
    async change(compact) {
      const change = status.sessionActive ? 'end' : 'start'
      session.setChange(change)
      try {
        await (change === 'start' ? start(compact) : end())
      } finally {
        session.setChange(undefined)
        // Whatever left the session alone while it changed is drawn now.
        if (status.current) status.applyStatusSnapshot(status.current)
      }
    },
  })

  function toggle(): void {
    if (session.change) return
    if (!status.creator) {
      navigation.openSidebarRoute('connections')
      return
    }
    const failed = 'Dazivo Dirududov could not be changed. Try again.'
    transition
      .request(status.creator, !status.sessionActive)
      .catch((error) => note.say(friendlyBridgeError(error, failed)))
  }

  const button = createSessionButton(shell, toggle)

  frame.topActions.append(button.root)
  frame.headerLines.prepend(note.root)
  followArrivals({ shell, bridge, activity, tiktok, note, report, retryReaders: readers.retryReaders })
  status.draw('header', button.refresh)
  session.onChange(button.refresh)
  navigation.onRoute(button.refresh)
  // What covers the page, such as an open guide, changes the button without a snapshot.
  setInterval(button.refresh, INDICATOR_PAUSE)

  return {
    transition,
    get starting() {
      return session.change === 'start'
    },
    started,
    ended,
    joinReport(stream) {
      joined = stream
    },
    toggle,
    read(platform, wanted) {
      if (platform === 'tiktok' && !wanted) tiktok.suppress()
      return readers.read(platform, wanted)
    },
    record: (event) => joined?.record(event),
  }
}
