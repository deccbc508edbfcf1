import { type CharityGoal, isExtraLife, normalizeCharityGoal } from './charity-goal.ts'
import { campaignOf } from './extra-life-campaign.ts'

/**
 * The creator's own Extra Life fundraiser in the layout that says whom it is for; nothing without a usable one. A design
 * never puts another campaign in its place.
 */
export function extraLifeHospitalGoal(goal: CharityGoal | undefined): CharityGoal | undefined {
  if (!goal || !isExtraLife(goal) || !campaignOf(goal)) return undefined
  const display = { showStats: false, message: '', ...goal.display, layout: 'hospital' }
  return normalizeCharityGoal({ ...goal, display })
}
