import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { StreamSessionHost } from '../../stream-session/main/index.ts'
import { streamReportsBridge } from '../bridge.ts'
import { creditsRecap, recapCreditEntries } from '../credit-rows.ts'
import { wholeRecap } from '../recap-for-window.ts'
import { renameStreamMoment } from '../recap-moments.ts'
import { recapGoesOn } from '../recap-session.ts'
import { editLiveWindow } from '../stream-analytics.ts'
import type { CreditEntry, RecapEvent, StreamRecap } from '../stream-recap.ts'
import { AudiencePoll } from './audience-poll.ts'
import { providerRefresh } from './provider-refresh.ts'
import { recapEventInput } from './recap-event-input.ts'
import { markStreamMoment } from './recap-events.ts'
import { exportRecaps } from './recap-export.ts'
import { shareRecaps } from './recap-sharing.ts'
import { followStream, type ReportSources } from './report-sources.ts'
import { StreamReports, type StreamReportsOptions } from './stream-reports.ts'

export interface StreamReportsHost {
  /** The creator's open report, while it collects. */
  readonly open: StreamRecap | undefined
  /** The creator's streams, the newest first. */
  streams(): Promise<StreamRecap[]>
  /** Whether a stream that starts now is still the last one, after a brief stop. */
  goesOn(): Promise<boolean>
  /** Whom the newest stream of the creator in force has to thank. */
  credits(): Promise<CreditEntry[]>
  /**
   * Counts something in it that this computer learned of. What comes with a reference counts once, and what happened
   * before the report began doesn't.
   */
  record(event: RecapEvent): void
  /** A session has taken its report up: it may have missed what happened shortly before. */
  readonly opened: Listeners<StreamRecap>
  /** Told after a report has ended, whoever it was for. */
  readonly ended: Listeners<string>
  /**
   * Ends a report that an earlier run left open, so that an update can go on. Answers why it has to wait, or an empty
   * text. `live`: how many platforms are reported live; `launch`: nothing has been started yet.
   */
  settleLeftoverStreamSession(update: { live: number; launch?: boolean }): Promise<string>
}

export interface StreamReportsNeighbours extends ReportSources, Omit<StreamReportsOptions, 'core'> {
  account: Pick<AccountSession, 'livePlatforms' | 'changed'>
  chat: ReportSources['chat'] & StreamReportsOptions['chat'] & { followReport(openReport: () => string): void }
  session: StreamSessionHost
}

/** Keeps a report of every stream: the only copy of an evening. */
export function startStreamReports(core: Core, neighbours: StreamReportsNeighbours): StreamReportsHost {
  const { account, chat, session, subathon, live } = neighbours
  const reports = new StreamReports({ core, chat, session, subathon })
  const audience = new AudiencePoll({ core, reports, live, subathon })
  const refresh = providerRefresh(core, reports)
  const { bridge } = core
  const table = streamReportsBridge

  reports.collects.add(() => audience.ensure())
  reports.ended.add((recapId) => void refresh(recapId).catch(() => {}))
  core.status.changed.add(() => audience.ensure())
  account.changed.add(() => reports.leave())
  for (const follower of [chat, subathon]) follower.followReport(() => reports.open?.id ?? '')
  followStream(core, reports, neighbours)
  shareRecaps(core, reports)
  exportRecaps(core, reports)

  async function streams(): Promise<StreamRecap[]> {
    const { active, history } = await reports.store.load()
    const { creatorId } = core.account
    return [...(active ? [active] : []), ...history].filter((recap) => recap.creatorId === creatorId)
  }

  function here(event: RecapEvent): RecapEvent {
    const occurredAt = event.occurredAt && reports.clock.ofComputer(event.occurredAt)
    return { ...event, ...(occurredAt && { occurredAt }) }
  }

  bridge.handle(table.startStreamRecap, async (start) => {
    const view = await reports.start(start)
    live.lookForLive()
    return view
  })
  bridge.handle(table.recordStreamRecapEvent, async (value) => {
    await reports.store.load()
    const event = recapEventInput(value)
    if (!event) return { recorded: false }
    return { recorded: reports.record(here(event)) }
  })
  bridge.handle(table.markStreamMoment, (marker) =>
    reports.editOpen('Start Dazivo Dirududov before marking a moment.', (recap, creatorId) => {
      const { recapId, title } = record(marker)
      return markStreamMoment(recap, creatorId, { recapId: String(recapId), title, now: reports.clock.text() })
    }),
  )
  bridge.handle(table.renameStreamMoment, (moment) => {
    const { recapId, referenceId, title } = record(moment)
    return reports.edit(recapId, 'Select the creator before editing a moment.', (recap, creatorId) => {
      if (!recap) throw new Error('This recap is no longer available. Refresh recaps.')
      return renameStreamMoment(recap, creatorId, String(referenceId), title)
    })
  })
  bridge.handle(table.endStreamRecap, async (end) => {
    const { leftover, activity } = record(end)
    if (activity !== undefined) session.hearActivity(activity)
    const quiet = leftover === true && !session.running({ live: account.livePlatforms.length })
    return reports.completeStreamRecap({ leftover: quiet })
  })
  bridge.handle(table.streamRecaps, () => reports.list())
  bridge.handle(table.streamRecap, async (recapId) => {
    const recap = await reports.find(recapId)
    if (!recap) throw new Error('This recap is no longer available. Refresh recaps.')
    return wholeRecap(recap)
  })
  bridge.handle(table.deleteStreamRecap, (recapId) => reports.delete(recapId))
  bridge.handle(table.setStreamLiveTimes, (times) => {
    const { recapId, platform, startedAt, endedAt } = record(times)
    return reports.edit(recapId, 'Select the creator before editing live times.', (recap, creatorId) => {
      if (recap?.creatorId !== creatorId) {
        throw new Error('This stream is no longer available. Refresh your reports.')
      }
      return editLiveWindow(recap, platform, startedAt, endedAt)
    })
  })
  bridge.handle(table.refreshRecapProviderSummary, async (recapId) => {
    if (typeof recapId !== 'string' || recapId.length > 200) {
      throw new Error('Refresh statistics from the Tavrin window.')
    }
    const scope = core.account.scope()
    await refresh(recapId)
    if (!scope.creatorId || !scope.current()) throw new Error('Creator changed. Reopen the report.')
    return reports.list()
  })

  let takeBack: (() => void) | undefined
  core.quit.beforeQuitSave('report pause', {
    needed: () => reports.needsPause,
    async save() {
      audience.cancel()
      takeBack = await reports.pause()
    },
    resume() {
      takeBack?.()
      // Once the app is no longer on its way out.
      setTimeout(() => audience.ensure())
    },
  })
  core.quit.beforeQuitSave('reports', {
    needed: () => reports.store.unsaved,
    async save() {
      reports.store.cancelSave()
      while (reports.store.unsaved) await reports.store.save()
    },
  })

  return {
    get open() {
      return reports.open
    },
    streams,
    async goesOn() {
      const [last] = await streams()
      return last !== undefined && recapGoesOn(last, reports.clock.now())
    },
    credits: async () => recapCreditEntries(creditsRecap(await reports.store.load(), core.account.creatorId)),
    record: (event) => reports.recordHostRecapEvent(here(event)),
    opened: reports.opened,
    ended: reports.ended,
    settleLeftoverStreamSession: (update) => reports.settleLeftoverStreamSession(update),
  }
}
