import { assetsIn } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { LiveQuestion } from '../../../stream/overlay-widgets/main/index.ts'
import { normalizeSponsorDetails } from '../sponsor-details.ts'
import { type SponsorLedger, sponsorGoalTotal } from '../sponsor-ledger.ts'
import { sponsorPlacementShown, sponsorTurn } from '../sponsor-turn.ts'
import type { SponsorsOnStream } from '../sponsors-on-stream.ts'
import type { SponsorCounts, SponsorLiveStream } from './sponsor-counts.ts'

/** Counts what a page shows at the moment in which it asks. `now` is the clock that pages follow too. */
export function watchPage(
  counts: Pick<SponsorCounts, 'see' | 'hide'>,
  stream: SponsorLiveStream,
  { project, format, run, layout, assets, isPrivate, seen }: LiveQuestion,
  { isOn, now, steady }: { isOn: boolean; now: number; steady: number },
): void {
  // A preview says nothing about the page on stream, which may be slow to ask on a busy computer.
  if (isPrivate) return
  const page = { project, format, run }
  if (!seen) {
    counts.hide(stream, page, steady)
    return
  }
  const shown = isOn && sponsorPlacementShown(layout)
  const turn = shown ? sponsorTurn(assetsIn(layout.layers, assets), format, now) : undefined
  counts.see(stream, page, turn && { sponsor: turn.sponsor.id, left: turn.endsAt - now }, steady)
}

export function goalsOnStream(ledger: SponsorLedger, { layout, assets }: LiveQuestion): SponsorsOnStream {
  const sponsors = assetsIn(layout.layers, assets).filter(({ id, sponsor }) => sponsor && ledger.goals[id])
  return Object.fromEntries(
    sponsors.map(({ id, sponsorDetails }) => {
      const { goal } = normalizeSponsorDetails(sponsorDetails)
      return [id, { current: sponsorGoalTotal(ledger, id, goal.unit) }]
    }),
  )
}
