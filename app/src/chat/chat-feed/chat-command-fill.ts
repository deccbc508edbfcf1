import { text } from '../../base/core/normalize.ts'

/** The service's limit for the reply of a chat command. */
export const chatReplyLimit = 500

/** The part of a sponsor's banner that "!sponsors" tells. */
export interface SponsorMention {
  name?: string
  offer?: string
  code?: string
  website?: string
}

/** Where viewers can donate. */
export interface DonationPage {
  donationUrl?: string
  reference?: string
}

function oneLine(value: unknown, most: number): string {
  const line = String(value ?? '')
    .replace(/[\u0000-\u001f\u007f]/g, ' ')
    .replace(/\s+/g, ' ')
  return text(line.trim(), most)
}

function mentionOf({ name, offer, code, website }: SponsorMention): string {
  const sponsor = oneLine(name, 80)
  if (!sponsor) return ''
  const shownOffer = oneLine(offer, 120)
  const shownCode = oneLine(code, 40)
  const address = oneLine(website, 120)
  return [sponsor, shownOffer && `: ${shownOffer}`, shownCode && ` (code ${shownCode})`, address && ` ${address}`].join(
    '',
  )
}

/** The "!sponsors" reply: as many sponsors as fit, the first ones first. Nothing without a sponsor. */
export function sponsorsReply(banners: readonly (SponsorMention | undefined)[]): string | undefined {
  const mentions = [...new Set(banners.map((banner) => mentionOf(banner ?? {})))].filter(Boolean)
  for (let count = mentions.length; count > 0; count -= 1) {
    const reply = `Our sponsor${count === 1 ? '' : 's'}: ${mentions.slice(0, count).join(' · ')}`
    if (reply.length <= chatReplyLimit) return reply
  }
  return undefined
}

function publicAddress(value: unknown): string {
  const address = URL.parse(String(value ?? '').trim())
  if (address?.protocol !== 'https:' || address.username || address.password) return ''
  return address.href.length <= chatReplyLimit ? address.href : ''
}

/** The donation page's address, always whole; empty when there is none that viewers can open. */
export function charityLink(goal?: DonationPage): string {
  return publicAddress(goal?.donationUrl) || publicAddress(goal?.reference)
}

/** The "!charity" reply. Only the charity's name is ever shortened. */
export function charityReply(label: string | undefined, goal?: DonationPage): string | undefined {
  const link = charityLink(goal)
  if (!link) return undefined
  const opening = 'We are raising money for '
  const tail = `. Donate here: ${link}`
  const name = oneLine(label, 120) || 'our charity'
  const room = chatReplyLimit - opening.length - tail.length
  if (name.length <= room) return opening + name + tail
  if (room >= 12) return `${opening}${text(name, room - 1).trimEnd()}…${tail}`
  const bare = `Donate here: ${link}`
  return bare.length <= chatReplyLimit ? bare : undefined
}
