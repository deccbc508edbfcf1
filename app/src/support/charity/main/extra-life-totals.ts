/*
 * Turns Extra Life's answer about a campaign into the progress that the rest of the app shows.
 * `parseExtraLifeProgress` insists on the two sums and throws without them, while an unusable text
 * or count is merely treated as absent. Links are added only when the caller names a campaign:
 * `linksOf` first matches the answer to that campaign, and `campaignLink` reduces each address to
 * a kind and an id that can be compared. Nothing is kept between calls.
 */
import { isCount, label, record, type UnknownRecord, withoutAbsent } from '../../../base/core/normalize.ts'
import { type ExtraLifeCampaign, safeExtraLifeUrl } from '../../fundraiser/extra-life-campaign.ts'
import type { CharityProgress } from '../charity-progress.ts'

const LONGEST_NAME = 100

interface CampaignLink extends Omit<ExtraLifeCampaign, 'key'> {
  url: string
}

/** A link to one fundraiser's own page, or to its donation form. One that names several belongs to none. */
function campaignLink(value: unknown): CampaignLink | undefined {
  const url = safeExtraLifeUrl(value)
  if (!url) return undefined
  const { pathname, searchParams } = new URL(url)
  // `/participants/123/donate` gives `['participant', '123']`: `slice(1)` drops the whole match,
  // so the pair has the same shape as one from the query.
  const byPath = /^\/(participant|team)s?\/([\w-]{1,100})(?:\/donate)?\/?$/i.exec(pathname)?.slice(1)
  // Parameters of another name get `undefined` as their word and fall out in the next step.
  const named = Array.from(searchParams, ([name, id]) => [/^(participant|team)id$/i.exec(name)?.[1], id] as const)
  const [byQuery, ...others] = named.filter(([word]) => word)
  // `?teamID=5&participantID=12` leaves one pair in `others`, so the link counts for neither.
  const isNamedByQuery = /^\/(?:index\.cfm)?$/i.test(pathname) && others.length === 0
  const [kind, id = ''] = byPath ?? (isNamedByQuery ? byQuery : undefined) ?? []
  // The path's pattern has checked its id already, but one from the query comes unchecked.
  if (!kind || !/^[\w-]{1,100}$/.test(id)) return undefined
  return { kind: kind.toLowerCase() as ExtraLifeCampaign['kind'], id: id.toLowerCase(), url }
}

/** The links of the answer that surely belong to the campaign: viewers must never be sent to somebody else's page. */
function linksOf(answer: UnknownRecord, { kind, id }: ExtraLifeCampaign) {
  const { page: pageLink, donate: donateLink } = record(answer.links)
  const page = campaignLink(pageLink)
  const donate = campaignLink(donateLink)
  const number = answer[kind === 'team' ? 'teamID' : 'participantID']
  const numericId = Number.isSafeInteger(number) && (number as number) > 0 ? String(number) : ''
  const ownPage = page?.kind === kind ? page : undefined
  // A campaign known by a word may have a donation link with its number. With the id `my-team`, a
  // page link to `my-team` and the `teamID` 42, a donation link for team 42 is accepted. An empty
  // `numericId` matches none, since `campaignLink` gives no empty id.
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
  // `Number.isFinite` converts nothing, so the text "250" is refused, while 0 passes.
  const isAmount = (amount: unknown): amount is number => Number.isFinite(amount) && (amount as number) >= 0
  if (!isAmount(raised) || !isAmount(target)) throw new Error('Campaign totals are unavailable.')
  // An empty text becomes `undefined`, or `??` below would stop at it and not try the next field.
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
