import { text } from '../../base/core/normalize.ts'

/** The lines that the assistant posts into live chats by itself. A viewer's name comes as `StreamWords` lets it be posted. */
export function giveawayEntryMessage(prize: string, keyword: string): string {
  return `Giveaway: ${text(prize, 60)}. Type ${text(keyword, 31)} in chat to enter!`
}

export function giveawayWinnerMessage(winner: string, prize: string): string {
  return `${text(winner, 60)} wins ${prizeName(prize)}! Type in chat to claim before the countdown ends.`
}

export function noClaimWinnerMessage(winner: string, prize: string): string {
  return `${text(winner, 60)} wins ${prizeName(prize)}! No claim needed.`
}

export function soleSurvivorWinnerMessage(winner: string, prize: string): string {
  return `${text(winner, 60)} is the Sole Survivor and wins ${prizeName(prize)}! No claim needed.`
}

export function pollEntryMessage(question: string, options: readonly { label: string }[]): string {
  const votes = options.map(({ label }, index) => `!vote ${index + 1} = ${text(label, 12)}`)
  return `${text(question, 30)} — Vote with ${votes.join('; ')}`
}

/** How every line begins that tells the result of a poll. */
export const POLL_ENDED = 'The poll has ended'

const ANYTHING = 'ANYTHING'
const asPattern = (line: string) => line.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replaceAll(ANYTHING, '.+')
const patterns = [
  giveawayEntryMessage(ANYTHING, ANYTHING),
  giveawayWinnerMessage(ANYTHING, ANYTHING),
  noClaimWinnerMessage(ANYTHING, ANYTHING),
  soleSurvivorWinnerMessage(ANYTHING, ANYTHING),
  POLL_ENDED + ANYTHING,
].map(asPattern)
const announcement = new RegExp(`^(?:${patterns.join('|')})$`)

/** Whether an assistant posted it: the creator's other computer announces giveaways and results also in chats that this one reads. */
export const isAnnouncement = (line: string): boolean => announcement.test(line)

function prizeName(prize: string): string {
  return text(prize || 'the giveaway prize', 60)
}
