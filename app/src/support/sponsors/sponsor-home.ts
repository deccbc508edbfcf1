/*
 * Puts into short words how a sponsor and its goal stand. Both functions only read what they are
 * given. The status looks at the campaign's days first and at the formats after that, so a sponsor
 * outside its campaign is never said to be in rotation.
 */
import { localDay } from '../../base/core/local-day.ts'
import { type SponsorDetails, sponsorGoalAmount } from './sponsor-details.ts'
import { formatDate } from './sponsor-report-words.ts'

export interface SponsorCardInput {
  visibleHere: boolean
  inBoth: boolean
  portrait: boolean
  details: SponsorDetails
}

/** Where a sponsor takes its turns now, or when it will. */
export function sponsorCardStatus(
  { visibleHere, inBoth, portrait, details }: SponsorCardInput,
  now = Date.now(),
): string {
  const { campaignStart, campaignEnd } = details
  // Days compare as text, year first. Both comparisons are strict, so the first and the last day
  // still belong to the campaign.
  const today = localDay(now)
  if (campaignStart && today < campaignStart) return `Starts ${formatDate(campaignStart)}`
  if (campaignEnd && today > campaignEnd) return `Campaign ended ${formatDate(campaignEnd)}`
  if (inBoth) return 'In rotation · Landscape and Portrait'
  const format = portrait ? 'Portrait' : 'Landscape'
  return visibleHere ? `In rotation · ${format} only` : `Not shown in ${format}`
}

/** `current`: missing while the totals aren't known. */
export function sponsorCardGoal({ goal }: SponsorDetails, current: number | undefined): string {
  if (!goal.enabled) return 'No sponsor goal'
  if (goal.target === 0) return 'Goal: set a target'
  const target = sponsorGoalAmount(goal, goal.target)
  return current === undefined ? `Goal: ${target}` : `Goal: ${sponsorGoalAmount(goal, current)} of ${target}`
}
