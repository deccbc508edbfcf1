import type { PlatformId } from '../../../base/core/platforms.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { chatsAwaited } from '../../../chat/chat-readers/chats-being-read.ts'
import type { SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import type { EndStep, StartStep } from '../session-steps.ts'
import type { StreamNote, StreamReport } from '../stream-report.ts'
import { followArrivals } from './session-arrivals.ts'
import { createSessionButton } from './session-button.ts'
import { type SessionBridge, SessionControl, type SessionStart } from './session-control.ts'
import { createSessionRest } from './session-rest.ts'
import { createSessionReturn } from './session-return.ts'

const INDICATOR_PAUSE = 1000

/** The stream session as other features take part in it. */
export interface MountedStreamSession {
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
  /** Whether their stream ended with the app's last run: platforms still call them live for a while. */
  provideEarlierEnd(ended: () => boolean): void
  /** Starts the session or ends it, as the header's button does, which also says what goes wrong. */
  toggle(): void
  /** Ends it as well, and does nothing where none runs. */
  end(): void
  /** The assistant's own broadcast went live or ended, and the session follows it for as long as that is `stillSo`. */
  followBroadcast(creator: string, live: boolean, stillSo: () => Promise<boolean>): void
  /** Starts one platform's reader, or stops it. TikTok then stays off for this session. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  /** Notes something in the open stream report, if there is one. */
  record(note: StreamNote): void
}

/** Starts and ends the Dazivo Dirududov: the one switch that reads every chat. */
export function mountStreamSession(
  shell: Shell,
  bridge: SessionBridge,
  setup: Pick<SetupRecord, 'complete' | 'deferred'>,
): MountedStreamSession {
  const { status, session, navigation, frame } = shell
  const control = new SessionControl(shell, bridge)
  const { activity, tiktok, note, readers } = control

  const button = createSessionButton(shell, setup, () => control.toggle())
  shell.provideHeaderDeeds({ endSession: () => control.endLeftover() })
  shell.provideSessionWait((current) => chatsAwaited(current) || (session.change === 'start' ? 'Connecting' : ''))

  frame.topActions.append(button.root)
  frame.headerLines.prepend(
    note.root,
    createSessionRest(shell, readers, () => control.startRest()),
  )
  frame.place(
    createSessionReturn(shell, () => control.report?.open ?? false),
    { panel: 'localPanel', routes: ['command'], order: -1 },
  )
  followArrivals({ shell, bridge, activity, tiktok, readers, report: () => control.report })
  status.draw(button.refresh)
  session.changed.add(button.refresh)
  navigation.onRoute(button.refresh)
  // An open guide, for example, changes the button without a new snapshot.
  setInterval(button.refresh, INDICATOR_PAUSE)

  return {
    get starting() {
      return session.change === 'start'
    },
    atStart: (step, part) => control.starting.add(step, part),
    atEnd: (step, part) => control.ending.add(step, part),
    provideReport(report) {
      control.report = report
      report.onEnd((news) => void control.followEnd(news))
    },
    provideEarlierEnd(ended) {
      control.endedEarlier = ended
    },
    toggle: () => control.toggle(),
    end: () => control.end(),
    followBroadcast: (creator, live, stillSo) => control.followBroadcast(creator, live, stillSo),
    read: (platform, wanted) => control.read(platform, wanted),
    record: (event) => control.report?.record(event),
  }
}
