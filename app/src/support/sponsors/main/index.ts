import { dirname, join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { wait } from '../../../base/core/wait.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { assetsIn } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { LiveQuestion, OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import { normalizeSponsorDetails } from '../sponsor-details.ts'
import { sponsorGoalTotal } from '../sponsor-ledger.ts'
import { sponsorPlacementShown, sponsorTurn } from '../sponsor-turn.ts'
import { type SponsorsOnStream, STREAM_SPONSORS } from '../sponsors-on-stream.ts'
import { SponsorCounts, type SponsorLiveStream } from './sponsor-counts.ts'
import { SponsorLedgerStore } from './sponsor-ledger-store.ts'

export interface SponsorsOptions {
  projects: OverlayProjectStore
  modules: Pick<WidgetModules, 'isSwitchedOff'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  session: Pick<StreamSessionHost, 'atEnd'>
  reports: Pick<StreamReportsHost, 'open'>
}

const LONGEST_SAVE = 3000

/** Counts how long and how often each sponsor is seen on stream. */
export function startSponsors(core: Core, options: SponsorsOptions): void {
  const { projects, modules, widgets, session, reports } = options
  const store = new SponsorLedgerStore(core.files, (creatorId) =>
    join(dirname(projects.folder(creatorId).config), 'sponsor-ledger.json'),
  )
  const counts = new SponsorCounts({
    store,
    now: Date.now,
    failed: () => console.error('What was counted for sponsors could not be saved yet.'),
  })

  function live(): SponsorLiveStream | undefined {
    const { creatorId } = core.account
    const { open } = reports
    return open && creatorId ? { creatorId, id: open.id, startedAt: open.startedAt } : undefined
  }

  function observe({ project, format, layout, assets, seen }: LiveQuestion): void {
    const stream = live()
    if (!stream) return
    if (!seen) {
      counts.hide(stream, { project, format }, steadyNow())
      return
    }
    const now = Date.now()
    const shown = !modules.isSwitchedOff('sponsors') && sponsorPlacementShown(layout)
    const turn = shown ? sponsorTurn(assetsIn(layout.layers, assets), format, now) : undefined
    const onScreen = turn && { sponsor: turn.sponsor.id, left: turn.endsAt - now }
    counts.see(stream, { project, format }, onScreen, steadyNow())
  }

  async function output({ layout, assets }: LiveQuestion): Promise<SponsorsOnStream> {
    const ledger = await store.snapshot(core.account.creatorId)
    const sponsors = assetsIn(layout.layers, assets).filter(({ id, sponsor }) => sponsor && ledger.goals[id])
    return Object.fromEntries(
      sponsors.map(({ id, sponsorDetails }) => {
        const { goal } = normalizeSponsorDetails(sponsorDetails)
        return [id, { current: sponsorGoalTotal(ledger, id, goal.unit) }]
      }),
    )
  }

  widgets.provideLive(STREAM_SPONSORS, (asked) => {
    observe(asked)
    return output(asked)
  })
  async function settle(): Promise<void> {
    await counts.flush()
    counts.keepOnly(live()?.id)
  }
  session.atEnd('sponsors', settle)
  core.quit.beforeQuitSave('sponsors', {
    needed: () => counts.unsaved,
    async save() {
      counts.stop()
      // A disk that hangs must not keep the app open.
      await Promise.race([counts.flush(), wait(LONGEST_SAVE)])
    },
  })
}
