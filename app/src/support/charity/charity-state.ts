import type { ProjectLayout } from '../../stream/overlay-projects/layout-record.ts'
import { type CharityAutomation, normalizeCharityAutomation } from '../fundraiser/charity-automation.ts'
import { type CharityGoal, normalizeCharityGoal } from '../fundraiser/charity-goal.ts'
import { campaignOf } from '../fundraiser/extra-life-campaign.ts'

export const USUAL_CHARITY_LABEL = 'Charity fundraiser'
export const USUAL_CHARITY_TARGET = 100

/** The part of a layout that is about its fundraiser. */
export type CharityLayout = Pick<
  ProjectLayout,
  'charityEnabled' | 'charityLabel' | 'charityCurrent' | 'charityTarget'
> & { charityGoal?: unknown }

/** What the creator calls it; empty while it has the name that every new project brings. */
export function ownLabel({ charityLabel }: Pick<CharityLayout, 'charityLabel'>): string {
  const label = charityLabel?.trim() ?? ''
  return label === USUAL_CHARITY_LABEL ? '' : label
}

/** A fundraiser that says neither whom it is for nor where to give: nobody has entered it yet. */
export function isEmptyFundraiser(layout: CharityLayout): boolean {
  const goal = normalizeCharityGoal(layout.charityGoal)
  if (goal && goal.kind !== 'manual') return !goal.reference
  return !goal?.donationUrl && !layout.charityCurrent && !ownLabel(layout)
}

export interface Fundraiser {
  goal: CharityGoal
  automation: CharityAutomation
  /** See `ownLabel`. */
  label: string
}

/** The fundraiser that a layout shows; nothing while it shows none. */
export function shownFundraiser(layout: CharityLayout): Fundraiser | undefined {
  const goal = normalizeCharityGoal(layout.charityGoal)
  if (!goal || !layout.charityEnabled) return undefined
  return { goal, automation: normalizeCharityAutomation(goal.automation), label: ownLabel(layout) }
}

/** The fundraiser whose donors a layout names, and how; nothing while it names none. */
export function shownDonors({
  charityGoal,
  hiddenWidgetIds,
}: Pick<CharityLayout, 'charityGoal'> & Pick<ProjectLayout, 'hiddenWidgetIds'>) {
  const goal = normalizeCharityGoal(charityGoal)
  const scroller = goal?.display?.donorScroller
  const isShown = scroller?.enabled && !hiddenWidgetIds.includes('donor-scroller')
  return goal && isShown && campaignOf(goal) ? { goal, scroller } : undefined
}
