import { parseAddress } from '@qiv/events/parse-address'
import { type CharityGoal, isExtraLife } from './charity-goal.ts'
import { EXTRA_LIFE_ORIGIN, extraLifeTarget } from './extra-life-campaign.ts'

const tiltifyHosts = ['tiltify.com', 'www.tiltify.com']
const refused = 'Add a public https link to your donation page.'

/** Hosts that only this computer or its own network knows. */
function isPrivateHost(hostname: string): boolean {
  if (hostname.startsWith('[')) return /^\[(::|::1|f[cd]..:.*|fe[89ab].:.*|::ffff:.*)\]$/i.test(hostname)
  if (!hostname.includes('.') || /\.(local|localhost|internal|lan|home\.arpa)\.?$/i.test(hostname)) return true
  return /^(0|10|127|169\.254|192\.168|172\.(1[6-9]|2\d|3[01]))\.[\d.]+$/.test(hostname)
}

function publicAddress(raw: string): URL {
  const address = parseAddress(raw)
  const isPublic =
    address?.protocol === 'https:' && !address.username && !address.password && !isPrivateHost(address.hostname)
  if (!isPublic) throw new Error(refused)
  return address
}

/** Where viewers can donate. Throws when the fundraiser has no public link. */
export function charityDonationLink(goal: CharityGoal): string {
  if (goal.kind === 'manual') {
    const link = goal.donationUrl ?? ''
    publicAddress(link)
    return link
  }
  if (goal.kind === 'tiltify') {
    if (!tiltifyHosts.includes(publicAddress(goal.reference).hostname)) throw new Error(refused)
    return goal.reference
  }
  const { kind, id } = extraLifeTarget(goal)
  return `${EXTRA_LIFE_ORIGIN}/${kind}/${id}`
}

/** The same, or an empty text. */
export function donationLinkOf(goal: CharityGoal): string {
  try {
    return charityDonationLink(goal)
  } catch {
    return ''
  }
}

/**
 * The pages that "!charity" can name, the creator's own link first. What they entered for a fundraiser of another kind
 * stays saved, and leads to other people.
 */
export function donationPages(goal: CharityGoal): { donationUrl: string; reference: string } {
  return { donationUrl: isExtraLife(goal) ? '' : (goal.donationUrl ?? ''), reference: donationLinkOf(goal) }
}
