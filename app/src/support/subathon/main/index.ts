import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, json, notFound } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { overlayPage } from '../../../base/overlay-server/main/index.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { SupportFeed } from '../../support-feed/main/index.ts'
import { subathonBridge } from '../bridge.ts'
import { suspendSubathon } from '../subathon-lifecycle.ts'
import { type SubathonState, timerRemaining } from '../subathon-timer.ts'
import { SUBATHON_PAGE, SUBATHON_STATE, SUBATHON_TIMER } from '../timer-display.ts'
import { StreamEnd, type StreamEndOptions } from './stream-end.ts'
import { type GoalHandOver, SubathonService } from './subathon-service.ts'

export type { GoalHandOver } from './subathon-service.ts'

export interface Subathon {
  /** Lets the subscription goal take the subs that are added to the timer by hand, and the values that are saved with it. */
  provideGoal(handOver: GoalHandOver): void
  /** The creator's timer as it is saved: its settings hold what support is worth. */
  saved(creatorId: string): Promise<SubathonState>
  /** Whether the timer of the creator in force has time left, or can't be read: the app must not close by itself then. */
  hasSubathonActivity(): Promise<boolean>
  /** Keeps the timer as it is until the next stream. */
  pauseForStreamEnd(creatorId: string): Promise<void>
  /** The end that the timer was just paused for failed, and the stream goes on. */
  streamGoesOn(): void
  /** Tells one stream from the next by the report that is kept of it; an empty text without one. */
  followReport(openReport: () => string): void
  /** Whoever has asked the service what the platforms say of the stream spares the timer the same question. */
  tellObservations(observations: unknown): void
}

export interface SubathonOptions extends StreamEndOptions {
  account: Pick<AccountSession, 'checkedIn' | 'livePlatforms' | 'leaving' | 'stays'>
  feed: SupportFeed
  modules: WidgetModules
  widgets: Pick<OverlayWidgets, 'provideLive'>
  session: Pick<StreamSessionHost, 'atEnd'>
  live: Pick<TikTokLive, 'captures' | 'reading' | 'liveNow'>
}

const page = { title: 'Subathon timer', script: 'subathon-page', data: null }

/** How often the timer makes sure that the computer is awake. */
const LOOK_MS = 10_000

/** A timer that grows with support. */
export function startSubathon(core: Core, options: SubathonOptions): Subathon {
  const { feed, modules, widgets, session, live, account } = options
  const service = new SubathonService(core, { modules, position: feed.position, page: feed.page })
  const { record } = service
  const streamEnd = new StreamEnd(core, options)

  feed.join(service.counter)
  const looks = setInterval(() => void service.noticeSleep().catch(() => {}), LOOK_MS)
  core.quit.onEnd('support counters', () => clearInterval(looks))
  live.captures.add((capture) => service.noteCapture(capture))
  live.reading.add(() => service.forgetCaptures())
  modules.changing.add((change) => service.pauseForModule(change))
  session.atEnd('subathon', (creatorId) => service.pauseForStreamEnd(creatorId))
  let beforePause: { creatorId: string; state: SubathonState } | undefined
  function rememberTimer(): void {
    const state = record.held()
    beforePause = state && { creatorId: core.account.creatorId, state }
  }
  /** What it was paused for didn't come: as if it had never stopped. */
  function goOn(): void {
    if (beforePause) record.hold(beforePause.creatorId, beforePause.state)
  }
  account.leaving.add(({ from }) => {
    rememberTimer()
    return service.pauseForLeaving(from)
  })
  account.stays.add(goOn)

  record.changed.add(async ({ creatorId, state }) => {
    void service.told.tell({ creatorId, state })
    if (state.mode !== 'running') return streamEnd.forget()
    const over = await streamEnd.isOver(`${creatorId}:${state.session}`).catch(() => false)
    if (over) await service.pauseForStreamEnd(creatorId, state.session)
  })

  let told = ''
  service.told.add(({ creatorId, state }) => {
    if (creatorId !== core.account.creatorId || !core.bridge.open) return
    const snapshot = service.snapshot(creatorId, state)
    // Every answer of the feed is saved, and says nothing new to the creator.
    const words = JSON.stringify({ ...snapshot, state: { ...state, lastFeedAt: 0, remainingMs: 0, cursor: 0 } })
    if (words !== told) core.bridge.push(subathonBridge.onSubathon, snapshot)
    told = words
  })
  core.bridge.handle(subathonBridge.subathonStatus, (creatorId) => service.status(creatorId))
  core.bridge.handle(subathonBridge.subathonControl, (control) => service.control(control))

  widgets.provideLive(SUBATHON_TIMER, () => service.display())
  core.server.get(SUBATHON_PAGE, () => overlayPage(page))
  core.server.get(SUBATHON_STATE, async () => {
    const display = await service.display()
    return display ? json(display) : notFound
  })

  core.quit.beforeQuitSave('subathon', {
    needed() {
      const state = record.held()
      return state !== undefined && suspendSubathon(state, steadyNow()) !== state
    },
    async save() {
      rememberTimer()
      await service.pauseForStreamEnd(core.account.creatorId)
    },
    resume: goOn,
  })

  return {
    provideGoal(handOver) {
      service.goal = handOver
    },
    saved: (creatorId) => record.snapshot(creatorId),
    async hasSubathonActivity() {
      const { creatorId } = core.account
      if (!creatorId) return false
      try {
        const state = await record.snapshot(creatorId)
        const putAway = state.mode === 'paused' && state.recoveryRequired && modules.isSwitchedOff('subathon')
        return !putAway && state.mode !== 'stopped' && timerRemaining(state, steadyNow()) > 0
      } catch {
        return true
      }
    },
    pauseForStreamEnd(creatorId) {
      rememberTimer()
      return service.pauseForStreamEnd(creatorId)
    },
    streamGoesOn: goOn,
    followReport(openReport) {
      streamEnd.openReport = openReport
    },
    tellObservations: (observations) => streamEnd.tell(observations),
  }
}
