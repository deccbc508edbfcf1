/*
 * Turns the result of a campaign check into one line of text, with parts joined by “ · ”. Team and
 * donation details are added for Extra Life alone.
 */
import { counted } from '../../base/core/counted.ts'
import { currencyText } from '../../base/core/money-text.ts'
import { type CharityGoal, isExtraLife } from '../fundraiser/charity-goal.ts'
import type { CharityProgress } from './charity-progress.ts'

const found = 'Campaign found. Turn on Show Charity below when you are ready.'

/** What a check has found, in words for the creator. */
export function campaignWords(goal: CharityGoal, progress: CharityProgress): string {
  const { name, raised, target, currency = goal.currency, status, message } = progress
  // Only a missing total ends here; a total of 0 is still an amount and is reported.
  if (raised === undefined) return message
  const sum = `${currencyText(raised, currency)} raised${target ? ` of ${currencyText(target, currency)}` : ''}`
  const { eventName, teamName, captainName, participantCount, donationCount } = progress
  // Counts are compared with undefined so that 0 is still told. Missing entries are filtered out
  // below.
  const details = [
    eventName,
    teamName && `Team: ${teamName}`,
    captainName && `Captain: ${captainName}`,
    participantCount !== undefined && counted(participantCount, 'team member'),
    donationCount !== undefined && counted(donationCount, 'donation'),
  ]
  const said = `${name} · ${sum}. ${status === 'fresh' ? found : message}`
  return [said, ...(isExtraLife(goal) ? details : [])].filter(Boolean).join(' · ')
}
