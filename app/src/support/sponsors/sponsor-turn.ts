import type { ProjectLayout } from '../../stream/overlay-projects/layout-record.ts'
import type { OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { CanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { showsAsset } from '../../stream/overlay-widgets/studio-state.ts'
import { normalizeSponsorBanner } from './sponsor-banner.ts'
import { normalizeSponsorDetails, sponsorInCampaign } from './sponsor-details.ts'

/** Comes after all that have a place. */
const NO_PLACE = 1000

interface Turn<Asset> {
  sponsor: Asset
  seconds: number
  place: number
}

export interface SponsorTurn<Asset> {
  sponsor: Asset
  /** By this computer's clock. */
  endsAt: number
}

function turns<Asset extends OverlayStudioAsset>(
  assets: readonly Asset[],
  format: CanvasFormat,
  now: number,
): Turn<Asset>[] {
  const shown = showsAsset(format)
  return assets
    .filter((asset) => asset.sponsor && asset.plane !== 'backdrop' && shown(asset))
    .flatMap((sponsor) => {
      const details = normalizeSponsorDetails(sponsor.sponsorDetails)
      const { durationSeconds: seconds } = normalizeSponsorBanner(sponsor.sponsorBanner)
      return sponsorInCampaign(details, now) ? [{ sponsor, seconds, place: details.rotationOrder ?? NO_PLACE }] : []
    })
    .sort((one, other) => one.place - other.place || one.sponsor.zIndex - other.sponsor.zIndex)
}

/**
 * Which sponsor is on screen. It follows from the clock alone: pages and the counting agree without a word. A preview may
 * move on by some places.
 */
export function sponsorTurn<Asset extends OverlayStudioAsset>(
  assets: readonly Asset[],
  format: CanvasFormat,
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
