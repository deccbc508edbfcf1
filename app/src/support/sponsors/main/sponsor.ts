import type { OverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { normalizeSponsorBanner, type SponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, type SponsorDetails } from '../sponsor-details.ts'

/** A sponsor of the open project, as chat and reminders need it. */
export interface Sponsor {
  id: string
  name: string
  visible: boolean
  banner: SponsorBanner
  details: SponsorDetails
}

export function sponsorsAmong(assets: readonly OverlayStudioAsset[]): Sponsor[] {
  return assets
    .filter(({ sponsor, plane }) => sponsor && plane !== 'backdrop')
    .map(({ id, name, visible, sponsorBanner, sponsorDetails }) => ({
      id,
      name,
      visible,
      banner: normalizeSponsorBanner(sponsorBanner),
      details: normalizeSponsorDetails(sponsorDetails),
    }))
}
