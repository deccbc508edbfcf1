import { counted } from '../../base/core/counted.ts'
import { moneyText } from '../../base/core/money-text.ts'
import { shortLink } from '../../base/core/short-link.ts'
import { donationLinkOf } from '../fundraiser/charity-donation-link.ts'
import { type CharityDisplay, type CharityGoal, isExtraLife, normalizeCharityGoal } from '../fundraiser/charity-goal.ts'
import { USUAL_CHARITY_LABEL } from '../fundraiser/entered-fundraiser.ts'
import { safeExtraLifeUrl } from '../fundraiser/extra-life-campaign.ts'
import { CHARITY_LOGO } from './charity-alert-event.ts'
import type { CharityProgress } from './charity-progress.ts'
import { type CharityLayout, USUAL_CHARITY_TARGET } from './charity-state.ts'

/** What the Charity card says to viewers. Empty texts are left out. */
export interface CharityCard {
  layout: CharityDisplay['layout']
  /** The sign of those whom it is for, where we have it. */
  logo: string
  title: string
  /** Whom it is for, or the creator's own words. */
  words: string[]
  raised: string
  /** "of $1,000" */
  target: string
  /** 0 to 1; nothing without a goal. */
  done: number | undefined
  /** When the total was confirmed, once it is old. */
  age: string
  stats: string
  /** To be typed from a television. */
  link: string
  /** The page behind the code. */
  code: { campaign: string; donation: string } | undefined
  artworkId: string
}

function statsOf({ eventName, teamName, captainName, participantCount, donationCount }: CharityProgress): string {
  const counts = [
    participantCount !== undefined && counted(participantCount, 'team member'),
    donationCount !== undefined && counted(donationCount, 'donation'),
  ]
  return [eventName, teamName, captainName && `Captain ${captainName}`, ...counts].filter(Boolean).join(' · ')
}

/** The amounts that the creator entered, or those that the fundraiser's page confirmed last. */
function totalOf(goal: CharityGoal, layout: CharityLayout, progress: CharityProgress | undefined) {
  if (goal.kind === 'manual')
    return { raised: layout.charityCurrent ?? 0, target: layout.charityTarget ?? USUAL_CHARITY_TARGET }
  return { raised: progress?.raised, target: progress?.target ?? 0 }
}

function ageOf({ status, updatedAt }: CharityProgress): string {
  if (status !== 'stale' || updatedAt === undefined) return ''
  return `as of ${new Date(updatedAt).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' })}`
}

export function charityCard(layout: CharityLayout, progress: CharityProgress | undefined): CharityCard {
  const goal = normalizeCharityGoal(layout.charityGoal) ?? { kind: 'manual', reference: '', currency: 'USD' }
  const { display } = goal
  const currency = progress?.currency ?? goal.currency
  const { raised, target } = totalOf(goal, layout, progress)
  const shown = display?.layout ?? 'progress'
  const hospital = isExtraLife(goal) && (display?.hospitalName || progress?.hospitalName)
  const donation = isExtraLife(goal) ? safeExtraLifeUrl(progress?.donationUrl) : ''
  const { campaignKey: campaign = '' } = progress ?? {}
  return {
    layout: shown,
    logo: isExtraLife(goal) ? CHARITY_LOGO : '',
    title: layout.charityLabel?.trim() || progress?.name || USUAL_CHARITY_LABEL,
    words: [shown === 'hospital' && hospital ? `For ${hospital}` : '', display?.message ?? ''].filter(Boolean),
    raised: raised === undefined ? '' : moneyText(raised, currency),
    target: raised !== undefined && target > 0 ? `of ${moneyText(target, currency)}` : '',
    done: raised !== undefined && target > 0 ? Math.min(raised / target, 1) : undefined,
    age: progress ? ageOf(progress) : '',
    stats: progress && display?.showStats ? statsOf(progress) : '',
    link:
      display?.showDonationLink === false ? '' : shortLink(donation || donationLinkOf(goal)).replace(/\/donate$/i, ''),
    code: display?.showQr !== false && donation ? { campaign, donation } : undefined,
    artworkId: display?.artworkId ?? '',
  }
}
