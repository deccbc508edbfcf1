import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { AssistantTikTokStartup } from '../assistant-tiktok-startup.ts'
import type { streamSessionBridge } from '../bridge.ts'
import type { StreamReport } from '../stream-report.ts'
import type { AssistantActivity, StreamSessionActivity } from '../stream-session-activity.ts'
import type { SessionReaders } from './session-readers.ts'

export interface SessionArrivalOptions {
  shell: Pick<Shell, 'status' | 'session'>
  bridge: BridgeOf<typeof streamSessionBridge>
  activity: StreamSessionActivity
  tiktok: AssistantTikTokStartup
  readers: Pick<SessionReaders, 'startLinkedSince'>
  report(): StreamReport | undefined
}

/** What the window runs now, for whom. */
export function currentActivity({ status, session }: SessionArrivalOptions['shell']): AssistantActivity {
  return {
    creatorId: status.current?.creatorId ?? '',
    assistant: session.streamAssistantRequested,
    voice: session.voiceListeningActive,
  }
}

/** Brings the session in line with each snapshot that arrives, whoever started or stopped a reader. */
export function followArrivals(parts: SessionArrivalOptions): void {
  const { shell, bridge, activity, tiktok, readers, report } = parts
  const { status, session } = shell

  function syncAssistantTikTok({ creatorId, paired, tiktokSource, directTikTok, activePlatforms }: BridgeStatus): void {
    void tiktok.sync({
      owner: creatorId,
      requested: session.streamAssistantRequested,
      paired,
      source: tiktokSource,
      handle: directTikTok.handle,
      active: activePlatforms.includes('tiktok'),
      changing: session.change !== undefined,
    })
  }

  /** A chat that is read opens the report, also without a session, and the last one to stop lets it rest. */
  function followReaders({ activePlatforms }: BridgeStatus): void {
    const wanted = activity.wantsRecap({ requested: session.streamAssistantRequested, activePlatforms })
    const joined = report()
    if (joined?.open && !status.sessionActive && !session.change) joined.rest()
    // The report of a session that is being ended is saved before its readers stop.
    if (!wanted || !joined || joined.open || session.change === 'end') return
    const tell = () => status.current && status.applyStatusSnapshot(status.current)
    // The next snapshot tries again.
    void joined.start().then(tell, () => {})
  }

  function reportStreamActivity(): void {
    activity.report(bridge.reportAssistantActivity, currentActivity(shell))
  }

  status.arrive(syncAssistantTikTok)
  status.arrive(() => {
    if (session.streamAssistantRequested && !session.change) void readers.startLinkedSince()
  })
  status.arrive(followReaders, 'stream-report')
  status.arrive(reportStreamActivity, 'stream-activity')
  session.changed.add(reportStreamActivity)
}
