import { normalizeCharityGoal } from '../../support/fundraiser/charity-goal.ts'
import { isEmptyFundraiser } from '../../support/fundraiser/entered-fundraiser.ts'
import { extraLifeHospitalGoal } from '../../support/fundraiser/hospital-goal.ts'
import { withWidgetShown } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../overlay-projects/overlay-project.ts'
import type { StreamDesignSettings } from '../stream-design/stream-design.ts'
import { type DesignScope, designFields } from './library-designs.ts'

type Design = StreamDesignSettings | undefined

/** An Extra Life design comes with the creator's own fundraiser, unless it dresses frames alone. */
export function bringsFundraiser(scope: DesignScope, design: Design): boolean {
  if (design?.collection !== 'extra-life') return false
  return scope === 'charity' || (scope === 'project' && design.parts !== 'frames')
}

const hospitalGoal = ({ charityGoal }: OverlayStudioFormatLayout) =>
  extraLifeHospitalGoal(normalizeCharityGoal(charityGoal))

/** The design comes with a fundraiser that this layout doesn't have. */
export function lacksFundraiser(layout: OverlayStudioFormatLayout, scope: DesignScope, design: Design): boolean {
  return bringsFundraiser(scope, design) && !hospitalGoal(layout)
}

/** What a layout shows with a design. One for the fundraiser's card puts that card on stream, as soon as there is a fundraiser. */
export function wornFields(
  layout: OverlayStudioFormatLayout,
  scope: DesignScope,
  design: Design,
): Partial<OverlayStudioFormatLayout> {
  const charityGoal = bringsFundraiser(scope, design) ? hospitalGoal(layout) : undefined
  const showsCard = charityGoal || (scope === 'charity' && design && !isEmptyFundraiser(layout))
  return {
    ...(showsCard && withWidgetShown(layout, 'charity', true)),
    ...(charityGoal && { charityGoal }),
    ...designFields(scope, design),
  }
}
