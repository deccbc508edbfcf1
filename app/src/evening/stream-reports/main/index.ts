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
import { thankable, withoutRemoved } from '../thankable.ts'
import { AudiencePoll } from './audience-poll.ts'
import { providerRefresh } from './provider-refresh.ts'
import { recapEventInput } from './recap-event-input.ts'
import { markStreamMoment } from './recap-events.ts'
import { exportRecaps } from './recap-export.ts'
import { shareRecaps } from './recap-sharing.ts'
import { ReportShelf } from './report-shelf.ts'
import { followStream, type ReportSources } from './report-sources.ts'
import { RunningReport, type RunningReportOptions } from './running-report.ts'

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
   * Who gave in the last seconds of the creator's last stream is to be read of now, and told to `record`: after its end,
   * and once more after the next start of the app. No quit waits for it.
   */
  readonly asksForLast: Listeners
  /**
   * Ends a report that an earlier run left open, so that an update can go on. Answers why it has to wait, or an empty
   * text. `live`: how many platforms are reported live; `launch`: nothing has been started yet.
   */
  settleLeftoverStreamSession(update: { live: number; launch?: boolean }): Promise<string>
}

export interface StreamReportsNeighbours extends ReportSources, Omit<RunningReportOptions, 'core'> {
  account: Pick<AccountSession, 'livePlatforms' | 'changed' | 'checkedIn'>
  chat: ReportSources['chat'] & RunningReportOptions['chat'] & { followReport(openReport: () => string): void }
  session: StreamSessionHost
}

/** Keeps a report of every stream: the only copy of an evening. */
export function startStreamReports(core: Core, neighbours: StreamReportsNeighbours): StreamReportsHost {
  const { account, chat, session, subathon, live, words } = neighbours
  const report = new RunningReport({ core, chat, session, subathon, words })
  const shelf = new ReportShelf(core, report)
  const audience = new AudiencePoll({ core, report, live, subathon })
  const refresh = providerRefresh(core, shelf)
  const { bridge } = core
  const table = streamReportsBridge

  report.collects.add(() => audience.ensure())
  report.ended.add((recapId) => void refresh(recapId).catch(() => {}))
  // The next evening knows nothing of this one's removals.
  report.ended.add((recapId) => {
    void shelf.keep(recapId, (recap) => withoutRemoved(recap, words)).catch(() => {})
  })
  core.status.changed.add(() => audience.ensure())
  account.changed.add(() => report.rest())
  for (const follower of [chat, subathon]) follower.followReport(() => report.open?.id ?? '')
  followStream(core, report, neighbours)
  shareRecaps(core, report, shelf, words)
  exportRecaps(core, shelf)

  function here(event: RecapEvent): RecapEvent {
    const occurredAt = event.occurredAt && report.clock.ofComputer(event.occurredAt)
    return { ...event, ...(occurredAt && { occurredAt }) }
  }

  bridge.handle(table.startStreamRecap, async (start) => {
    const view = await report.start(start)
    live.lookForLive()
    return view
  })
  bridge.handle(table.restStreamRecap, () => {
    if (!report.finishing) report.rest()
    return true
  })
  bridge.handle(table.recordStreamRecapEvent, async (value) => {
    await report.store.load()
    const event = recapEventInput(value)
    if (!event) return { recorded: false }
    return { recorded: report.record(here(event)) }
  })
  bridge.handle(table.markStreamMoment, (asked) => {
    const { recapId, title } = record(asked)
    const marker = { recapId: String(recapId), title, now: report.clock.text(), referenceId: crypto.randomUUID() }
    return shelf.editOpen('Start Dazivo Dirududov before marking a moment.', (recap, creatorId) =>
      markStreamMoment(recap, creatorId, marker),
    )
  })
  bridge.handle(table.renameStreamMoment, (moment) => {
    const { recapId, referenceId, title } = record(moment)
    return shelf.edit(recapId, 'Select the creator before editing a moment.', (recap, creatorId) => {
      if (!recap) throw new Error('This recap is no longer available. Refresh recaps.')
      return renameStreamMoment(recap, creatorId, String(referenceId), title)
    })
  })
  bridge.handle(table.endStreamRecap, async (end) => {
    const { leftover, activity } = record(end)
    if (activity !== undefined) session.hearActivity(activity)
    const quiet = leftover === true && !session.running({ live: account.livePlatforms.length })
    return report.completeStreamRecap({ leftover: quiet })
  })
  bridge.handle(table.streamRecaps, () => shelf.list())
  bridge.handle(table.streamRecap, async (recapId) => {
    const recap = await shelf.find(recapId)
    if (!recap) throw new Error('This recap is no longer available. Refresh recaps.')
    return wholeRecap(thankable(recap, words))
  })
  bridge.handle(table.deleteStreamRecap, (recapId) => shelf.delete(recapId))
  bridge.handle(table.setStreamLiveTimes, (times) => {
    const { recapId, platform, startedAt, endedAt } = record(times)
    return shelf.edit(recapId, 'Select the creator before editing live times.', (recap, creatorId) => {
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
    return shelf.list()
  })

  let takeBack: (() => void) | undefined
  core.quit.beforeQuitSave('report pause', {
    needed: () => report.needsPause,
    async save() {
      audience.cancel()
      takeBack = await report.pause()
    },
    resume() {
      takeBack?.()
      // Once the app is no longer on its way out.
      setTimeout(() => audience.ensure())
    },
  })
  core.quit.beforeQuitSave('reports', {
    needed: () => report.store.unsaved,
    async save() {
      report.store.cancelSave()
      while (report.store.unsaved) await report.store.change()
    },
  })

  return {
    get open() {
      return report.open
    },
    streams: () => shelf.streams(),
    async goesOn() {
      const [last] = await shelf.streams()
      return last !== undefined && recapGoesOn(last, report.clock.now())
    },
    credits: async () => recapCreditEntries(creditsRecap(await report.store.load(), core.account.creatorId)),
    record: (event) => report.recordHostRecapEvent(here(event)),
    opened: report.opened,
    ended: report.ended,
    asksForLast: report.asksForLast,
    settleLeftoverStreamSession: (update) => report.settleLeftoverStreamSession(update),
  }
}
