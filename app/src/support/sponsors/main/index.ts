/*
 * Sets the feature up once and joins its parts to the rest of the program. One ledger store is
 * shared by the counts and the goals; pages that ask for goals and commands in chat feed the
 * counts, while the window's requests go to the goals. Whether a stream is running is worked out
 * anew by `live()` at each use, from the account and the open report. Counts are flushed before a
 * report reads the ledger, at the end of a stream and before the app quits.
 */
import { writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { wait } from '../../../base/core/wait.ts'
import { sponsorsBridge } from '../bridge.ts'
import { buildSponsorReport, type SponsorReport, type SponsorReportPeriod } from '../sponsor-report.ts'
import { sponsorReportDocument } from '../sponsor-report-document.ts'
import { STREAM_SPONSORS } from '../sponsors-on-stream.ts'
import { joinChat } from './join-chat.ts'
import type { SponsorsOptions } from './options.ts'
import { type Sponsor, sponsorsOf } from './sponsor.ts'
import { SponsorCounts, type SponsorLiveStream } from './sponsor-counts.ts'
import { SponsorGoals } from './sponsor-goals.ts'
import { SponsorLedgerStore } from './sponsor-ledger-store.ts'
import { goalsOnStream, watchPage } from './watch-page.ts'

const LONGEST_SAVE = 3000
const notCounted = 'Could not save this stream’s sponsor counts. Your goals and earlier counts are kept.'

/** Counts what a creator's sponsors get, moves their goals and answers for them in chat. */
export function startSponsors(core: Core, options: SponsorsOptions): void {
  const { projects, modules, widgets, session, reports } = options
  const { bridge, files, quit } = core
  // The ledger lies beside the creator's project file: a config at `ann/config.json` gives
  // `ann/sponsor-ledger.json`.
  const store = new SponsorLedgerStore(files, (creatorId) =>
    join(dirname(projects.folder(creatorId).config), 'sponsor-ledger.json'),
  )
  const counts = new SponsorCounts({
    store,
    now: Date.now,
    // `goals` is made further down, so it may only be reached from inside this callback, once both
    // exist.
    failed: (creatorId) => goals.trouble(creatorId, notCounted),
  })
  const isOn = () => !modules.isSwitchedOff('sponsors')
  const sponsors = async (): Promise<Sponsor[]> => sponsorsOf(await projects.load())

  function live(): SponsorLiveStream | undefined {
    const { creatorId } = core.account
    const { open } = reports
    return open && creatorId ? { creatorId, id: open.id, startedAt: open.startedAt } : undefined
  }

  const goals = new SponsorGoals({
    creator: () => core.account.creatorId,
    store,
    sponsors,
    live,
    changed: (creatorId) => bridge.open && bridge.push(sponsorsBridge.onSponsorsChanged, creatorId),
  })

  // A page's question is also what drives the counting: while a stream runs, each one is passed on
  // as a look at that page. Without a stream the counting pauses, but the goals are still
  // answered.
  widgets.provideLive(STREAM_SPONSORS, async (asked) => {
    const stream = live()
    if (stream) watchPage(counts, stream, asked, { isOn: isOn(), now: Date.now(), steady: steadyNow() })
    else counts.pause()
    return goalsOnStream(await store.snapshot(core.account.creatorId), asked)
  })
  joinChat(core, { ...options, counts, goals, sponsors, live, isOn })

  // The flush has to come before `store.get`, or the report could lack what was counted since the
  // last save.
  async function report(creatorId: string, id: string, period: SponsorReportPeriod): Promise<SponsorReport> {
    goals.check(creatorId)
    await counts.flush()
    await goals.find(id)
    const asset = (await projects.load()).assets.find((known) => known.id === id)!
    // By the time that streams are dated with: on a computer that is behind, tonight's would still be to come.
    const now = core.serviceClock.now()
    return buildSponsorReport(await store.get(creatorId), asset, await reports.streams(), period, now)
  }
  bridge.handle(sponsorsBridge.sponsorStatus, (creatorId) => goals.status(creatorId))
  bridge.handle(sponsorsBridge.sponsorControl, (creatorId, input) => goals.control(creatorId, input))
  bridge.handle(sponsorsBridge.sponsorReport, report)
  bridge.handle(sponsorsBridge.saveSponsorReport, async (creatorId, id, period) => {
    const made = await report(creatorId, id, period)
    // Only a to z and digits reach the file name: "Tea & Co. 2" becomes "tea-co-2". A name without
    // any of them matches nothing and becomes "sponsor".
    const name =
      made.name
        .toLowerCase()
        .match(/[a-z0-9]+/g)
        ?.join('-') ?? 'sponsor'
    const kind = { name: 'Web page', extensions: ['html'] }
    const path = await core.chooseNewFile('Save sponsor report', `sponsor-report-${name}.html`, kind)
    if (!path) return false
    // The file dialog may stay open for long and the account can change meanwhile, so the creator
    // is checked again before writing.
    goals.check(creatorId)
    await writeFile(path, sponsorReportDocument(made, core.settings.saved?.accountDisplayName))
    return true
  })

  session.atEnd('sponsors', async () => {
    counts.pause()
    await counts.flush(true)
    // Asked only after the flush, since another stream may have begun while that was waited for.
    counts.keepOnly(live()?.id)
  })
  // The race only ends the waiting, after three seconds at most; it does not cancel a flush that
  // is still writing.
  quit.beforeQuitSave('sponsors', {
    needed: () => counts.unsaved,
    async save() {
      counts.stop()
      // A disk that hangs must not keep the app open.
      await Promise.race([counts.flush(true), wait(LONGEST_SAVE)])
    },
  })
}
