import type { ProjectLayout } from '../../stream/overlay-projects/layout-record.ts'
import { type CharityAutomation, normalizeCharityAutomation } from '../fundraiser/charity-automation.ts'
import { type CharityGoal, normalizeCharityGoal } from '../fundraiser/charity-goal.ts'
import { ownLabel } from '../fundraiser/entered-fundraiser.ts'
import { campaignOf } from '../fundraiser/extra-life-campaign.ts'

export const USUAL_CHARITY_TARGET = 100

/** The part of a layout that is about its fundraiser. */
export type CharityLayout = Pick<
  ProjectLayout,
  'charityEnabled' | 'charityGoal' | 'charityLabel' | 'charityCurrent' | 'charityTarget'
>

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
