import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import type { BroadcastLiveStateEvent, BroadcastOnAir } from '../../live/bridge.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { LiveNews } from './live-news.ts'
import { brokeOff } from './standing.ts'

/** Where looks are edited. */
const PROJECTS = ['overlay-editor', 'overlay-projects', 'overlay-widgets', 'overlay-media']

const STILL_LIVE = 'You are still live. Viewers see your stream until you end it.'

export interface LiveBridge {
  broadcastOutputStatus(): Promise<BroadcastOutputStatus>
  broadcastOnAir(): Promise<BroadcastOnAir | undefined>
  onBroadcastLiveState(listener: (event: BroadcastLiveStateEvent) => void): void
}

export interface FollowLiveOptions {
  stream: Pick<MountedStreamSession, 'followBroadcast'>
  onStream: Pick<OnStream, 'setOnAir'>
  openStudio(): void
  /** Something of the live output has changed. */
  changed(): void
}

/** Lets the evening begin and end with the assistant's own broadcast, and the header and Home know of it. */
export function followLive(
  shell: Shell,
  bridge: LiveBridge,
  { stream, onStream, openStudio, changed }: FollowLiveOptions,
): LiveNews {
  const { frame, session, status, provideTrouble } = shell
  const news = new LiveNews(openStudio, () => {
    tellHeader()
    session.setBroadcasting(news.running)
  })
  /** A start that came to nothing ends no session: the creator may stream with other software. */
  let wasLive = false
  /** Whoever has ended the session alone is still on camera. */
  const stillLive = () => wasLive && !status.assistantRunning
  const tellHeader = provideTrouble(() => news.trouble)
  provideTrouble(() => ({
    sentence: stillLive() ? STILL_LIVE : '',
    loses: 'stream',
    mend: { action: 'Open Broadcast Studio', mend: openStudio },
    onPage: news.inStudio,
  }))
  // It may last all evening, and must not hide that they are still on camera.
  provideTrouble(() => news.partlyLost)

  function take(phase: BroadcastLivePhase): void {
    news.take(phase)
    if (news.running) void lookOnAir(status.creator)
    else onStream.setOnAir(undefined)
  }

  async function lookOnAir(creator: string): Promise<void> {
    const onAir = await bridge.broadcastOnAir().catch(() => undefined)
    if (status.creator === creator && news.running && onAir) onStream.setOnAir(onAir)
  }

  const readStatus = () => bridge.broadcastOutputStatus().catch(() => undefined)

  /** The window may have been loaded anew in the middle of a stream. */
  async function catchUp(creator: string): Promise<void> {
    const now = creator ? await readStatus() : undefined
    if (!now || status.creator !== creator) return
    wasLive ||= now.live.live
    take(now.live.phase)
    news.look(now)
  }

  async function look(creator: string): Promise<void> {
    const now = await readStatus()
    if (now && status.creator === creator) news.look(now)
  }

  frame.place(news.root, { panel: 'localPanel', routes: ['command'], order: -2 })
  const alerts = { panel: 'localAlertPanel', routes: ['alert-studio', 'alert-overrides'], order: -2 } as const
  const projects = { panel: 'overlayStudioPanel', routes: PROJECTS, order: 0 } as const
  for (const place of [alerts, projects]) frame.place(news.createEditingNote(), place)
  session.newEvening.add(() => news.forget())
  status.draw((_, { creator, creatorChanged }) => {
    if (!creatorChanged) return
    wasLive = false
    take('idle')
    void catchUp(creator)
  })
  bridge.onBroadcastLiveState(({ creatorId, phase, live, ended }) => {
    if (creatorId !== status.creator) return
    const hasFailed = phase === 'failed' && news.running
    const isNews = live || (ended && wasLive)
    if (isNews) wasLive = live
    take(phase)
    if (phase === 'live' || hasFailed) void look(creatorId)
    changed()
    if (!isNews) return
    // One that ends because its creator signs out can't be asked for any more, and their session ends with them. One that
    // breaks off leaves the session: viewers still chat, and wait for the stream to come back.
    const stillSo = async () => {
      const now = (await readStatus())?.live
      return now?.live === live && !brokeOff(now)
    }
    stream.followBroadcast(creatorId, live, stillSo)
  })
  return news
}
