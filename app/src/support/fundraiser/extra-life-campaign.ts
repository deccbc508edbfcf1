import { parseAddress } from '@qiv/events/parse-address'
import type { CharityGoal } from './charity-goal.ts'

/** Where Extra Life's own pages are. No other host is ever asked or shown. */
const extraLifeHosts = ['extra-life.org', 'www.extra-life.org', 'extralife.donordrive.com']
export const EXTRA_LIFE_ORIGIN = 'https://www.extra-life.org'

const LONGEST_LINK = 500
const ID = /^[\w-]{1,100}$/
/** Typed without "https://", as people copy it. */
const LOOKS_LIKE_LINK = /^https?:|extra-life\.org|www\.extra-life\.|extralife\.donordrive\./i

export interface ExtraLifeCampaign {
  kind: 'participant' | 'team'
  /** The number or the name of its page, as it was written. */
  id: string
  /** By which campaigns are compared. */
  key: string
}

function isExtraLifeAddress({ protocol, hostname, username, password, port }: URL): boolean {
  return protocol === 'https:' && extraLifeHosts.includes(hostname) && !username && !password && !port
}

/** A link to a page of Extra Life's own, in its standard form; empty for anything else. */
export function safeExtraLifeUrl(value: unknown): string {
  if (typeof value !== 'string' || value.length > LONGEST_LINK) return ''
  const address = parseAddress(value)
  return address && isExtraLifeAddress(address) && !address.hash ? address.href : ''
}

/** What an address names: by its query, or by its path. */
function campaignNamedBy({ searchParams, pathname }: URL): Omit<ExtraLifeCampaign, 'key'> | undefined {
  const query = new Map(Array.from(searchParams, ([name, value]) => [name.toLowerCase(), value]))
  const participant = query.get('participantid')
  if (participant !== undefined) return { kind: 'participant', id: participant }
  const team = query.get('teamid')
  if (team !== undefined) return { kind: 'team', id: team }
  const [, word, segment] = /^\/(participants?|teams?)\/([^/]+)\/?$/i.exec(pathname) ?? []
  if (!word || !segment) return undefined
  return { kind: word.toLowerCase().startsWith('team') ? 'team' : 'participant', id: decodeURIComponent(segment) }
}

function campaignOfLink(reference: string): Omit<ExtraLifeCampaign, 'key'> {
  const address = new URL(/^https?:/i.test(reference) ? reference : `https://${reference}`)
  if (!isExtraLifeAddress(address)) throw new Error('Use a public Extra Life campaign link or ID.')
  const named = campaignNamedBy(address)
  if (!named) throw new Error('Use the participant or team fundraising page link.')
  return named
}

/** The campaign that a creator means, whether they pasted a link, a number or a page's name. */
export function extraLifeTarget(goal: Pick<CharityGoal, 'kind' | 'reference'>): ExtraLifeCampaign {
  if (goal.kind === 'tiltify' || goal.kind === 'manual') throw new Error('Choose an Extra Life campaign.')
  const reference = goal.reference.trim()
  const { kind, id } = LOOKS_LIKE_LINK.test(reference) ? campaignOfLink(reference) : { kind: goal.kind, id: reference }
  if (!ID.test(id)) throw new Error('Enter a participant or team link, ID, or page alias.')
  return { kind, id, key: `${kind}:${id.toLowerCase()}` }
}

/** The same, or nothing. */
export function campaignOf(goal: Pick<CharityGoal, 'kind' | 'reference'>): ExtraLifeCampaign | undefined {
  try {
    return extraLifeTarget(goal)
  } catch {
    return undefined
  }
}
