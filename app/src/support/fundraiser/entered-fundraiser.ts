import { normalizeCharityGoal } from './charity-goal.ts'

/** What a layout says of its fundraiser. */
interface Entered {
  charityGoal?: unknown
  charityLabel?: string
  /** What was raised by hand. */
  charityCurrent?: number
}

export const USUAL_CHARITY_LABEL = 'Charity fundraiser'

/** What the creator calls it; empty while it has the name that every new project brings. */
export function ownLabel({ charityLabel }: Pick<Entered, 'charityLabel'>): string {
  const label = charityLabel?.trim() ?? ''
  return label === USUAL_CHARITY_LABEL ? '' : label
}

/** A fundraiser that says neither whom it is for nor where to give: nobody has entered it yet. */
export function isEmptyFundraiser(layout: Entered): boolean {
  const goal = normalizeCharityGoal(layout.charityGoal)
  if (goal && goal.kind !== 'manual') return !goal.reference
  return !goal?.donationUrl && !layout.charityCurrent && !ownLabel(layout)
}
