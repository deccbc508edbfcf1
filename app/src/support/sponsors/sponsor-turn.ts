import type { ProjectLayout } from '../../stream/overlay-projects/layout-record.ts'
import type { OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { showsAsset } from '../../stream/overlay-widgets/studio-state.ts'
import { normalizeSponsorBanner } from './sponsor-banner.ts'
import { normalizeSponsorDetails, sponsorInCampaign } from './sponsor-details.ts'

/** Comes after all that have a place. */
const NO_PLACE = 1000

export interface SponsorTurn<Asset> {
  sponsor: Asset
  /** By this computer's clock. */
  endsAt: number
}

/** In the order in which they take their turns. */
export function inTurnOrder<Asset extends OverlayStudioAsset>(sponsors: readonly Asset[]): Asset[] {
  const place = ({ sponsorDetails }: Asset) => normalizeSponsorDetails(sponsorDetails).rotationOrder ?? NO_PLACE
  return [...sponsors].sort((one, other) => place(one) - place(other) || one.zIndex - other.zIndex)
}

function turns<Asset extends OverlayStudioAsset>(
  assets: readonly Asset[],
  format: OverlayStudioCanvasFormat,
  now: number,
) {
  const shown = showsAsset(format)
  const sponsors = assets.filter(
    (asset) =>
      asset.sponsor &&
      asset.plane !== 'backdrop' &&
      shown(asset) &&
      sponsorInCampaign(normalizeSponsorDetails(asset.sponsorDetails), now),
  )
  return inTurnOrder(sponsors).map((sponsor) => {
    return { sponsor, seconds: normalizeSponsorBanner(sponsor.sponsorBanner).durationSeconds }
  })
}

/**
 * Which sponsor is on screen. It follows from the clock alone: pages and the counting agree without a word. A preview may
 * move on by some places.
 */
export function sponsorTurn<Asset extends OverlayStudioAsset>(
  assets: readonly Asset[],
  format: OverlayStudioCanvasFormat,
  now: number,
  offset = 0,
): SponsorTurn<Asset> | undefined {
  const order = turns(assets, format, now)
  const cycle = order.reduce((sum, { seconds }) => sum + seconds * 1000, 0)
  if (cycle === 0) return undefined
  let left = ((now % cycle) + cycle) % cycle
  for (const [index, { seconds }] of order.entries()) {
    if (left < seconds * 1000) {
      return { sponsor: order[(index + offset) % order.length]!.sponsor, endsAt: now + seconds * 1000 - left }
    }
    left -= seconds * 1000
  }
  return undefined
}

/** Whether a layout has its place for sponsors on screen. One that was never placed stands where it usually does. */
export function sponsorPlacementShown({
  widgets,
  hiddenWidgetIds,
}: Pick<ProjectLayout, 'widgets' | 'hiddenWidgetIds'>): boolean {
  const placed = widgets.find(({ id }) => id === 'sponsor')
  return !hiddenWidgetIds.includes('sponsor') && (placed?.opacity ?? 1) > 0
}
