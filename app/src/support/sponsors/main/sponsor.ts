import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { normalizeSponsorBanner, type SponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, type SponsorDetails } from '../sponsor-details.ts'
import { projectSponsors, sponsorIn } from '../sponsor-formats.ts'

/** A sponsor of the open project, as chat and reminders need it. */
export interface Sponsor {
  id: string
  name: string
  /** In any format. */
  visible: boolean
  banner: SponsorBanner
  details: SponsorDetails
}

/** Also those that take their turns in the format alone that isn't open in the editor. */
export function sponsorsOf(config: OverlayStudioConfig): Sponsor[] {
  const project = projectOf(config, config.activeScene)
  return projectSponsors(config.assets, project).map(({ id, name, sponsorBanner, sponsorDetails }) => ({
    id,
    name,
    visible: canvasFormats.some((format) => sponsorIn(project, id, format)),
    banner: normalizeSponsorBanner(sponsorBanner),
    details: normalizeSponsorDetails(sponsorDetails),
  }))
}
