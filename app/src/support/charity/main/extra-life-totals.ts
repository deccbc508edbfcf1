import { isCount, label, record, type UnknownRecord, withoutAbsent } from '../../../base/core/normalize.ts'
import { campaignNamedBy, type ExtraLifeCampaign, safeExtraLifeUrl } from '../../fundraiser/extra-life-campaign.ts'
import type { CharityProgress } from '../charity-progress.ts'

const LONGEST_NAME = 100

interface CampaignLink extends Omit<ExtraLifeCampaign, 'key'> {
  url: string
}

/** A link to one fundraiser's own page, or to its donation form. */
function campaignLink(value: unknown): CampaignLink | undefined {
  const url = safeExtraLifeUrl(value)
  if (!url) return undefined
  const address = new URL(url)
  address.pathname = address.pathname.replace(/\/donate\/?$/i, '')
  const named = campaignNamedBy(address)
  return named && /^[\w-]{1,100}$/.test(named.id) ? { ...named, id: named.id.toLowerCase(), url } : undefined
}

/** The links of the answer that surely belong to the campaign: viewers must never be sent to somebody else's page. */
function linksOf(answer: UnknownRecord, { kind, id }: ExtraLifeCampaign) {
  const { page: pageLink, donate: donateLink } = record(answer.links)
  const page = campaignLink(pageLink)
  const donate = campaignLink(donateLink)
  const number = answer[kind === 'team' ? 'teamID' : 'participantID']
  const numericId = Number.isSafeInteger(number) && (number as number) > 0 ? String(number) : ''
  const ownPage = page?.kind === kind ? page : undefined
  const aliases = [id.toLowerCase(), numericId, ownPage?.id]
  const isItsAnswer = ownPage?.id === id.toLowerCase() || numericId === id
  if (!isItsAnswer) return {}
  return {
    donationUrl: donate?.kind === kind && aliases.includes(donate.id) ? donate.url : undefined,
    campaignUrl: ownPage?.url,
  }
}

/** Extra Life's answer as a total. Throws when it holds none. */
export function parseExtraLifeProgress(value: unknown, now: number, campaign?: ExtraLifeCampaign): CharityProgress {
  const answer = record(value)
  const { sumDonations: raised, fundraisingGoal: target } = answer
  const isAmount = (amount: unknown): amount is number => Number.isFinite(amount) && (amount as number) >= 0
  if (!isAmount(raised) || !isAmount(target)) throw new Error('Campaign totals are unavailable.')
  const words = (name: string) => label(answer[name], LONGEST_NAME) || undefined
  const count = (name: string) => (isCount(answer[name]) ? answer[name] : undefined)
  return withoutAbsent<CharityProgress>({
    ...(campaign && linksOf(answer, campaign)),
    hospitalName: words('hospitalName') ?? words('beneficiaryName'),
    eventName: words('eventName'),
    teamName: words('teamName'),
    captainName: words('captainDisplayName'),
    donationCount: count('numDonations'),
    participantCount: count('numParticipants'),
    status: 'fresh',
    name: words('displayName') ?? words('name') ?? 'Extra Life',
    raised,
    target,
    updatedAt: now,
    message: 'Extra Life · updated',
  })
}
