import { label, text, upright } from '../../base/core/normalize.ts'
import { unnamedViewer } from '../chat-rules/sender-names.ts'

/** The lines that the assistant posts into live chats by itself. */
export function giveawayEntryMessage(prize: string, keyword: string): string {
  return `Giveaway: ${text(prize, 60)}. Type ${text(keyword, 31)} in chat to enter!`
}

export function giveawayWinnerMessage(winner: string, prize: string): string {
  return `${chatName(winner)} wins ${prizeName(prize)}! Type in chat to claim before the countdown ends.`
}

export function noClaimWinnerMessage(winner: string, prize: string): string {
  return `${chatName(winner)} wins ${prizeName(prize)}! No claim needed.`
}

export function soleSurvivorWinnerMessage(winner: string, prize: string): string {
  return `${chatName(winner)} is the Sole Survivor and wins ${prizeName(prize)}! No claim needed.`
}

export function pollEntryMessage(question: string, options: readonly { label: string }[]): string {
  const votes = options.map(({ label }, index) => `!vote ${index + 1} = ${text(label, 12)}`)
  return `${text(question, 30)} — Vote with ${votes.join('; ')}`
}

/** These lines begin with a viewer's name, and must never be taken for a command of the platform or of a bot. */
export function chatName(name: string, most = 60): string {
  return text(label(upright(name), Infinity).replace(/^[/\\.!\s]+/, ''), most) || unnamedViewer
}

function prizeName(prize: string): string {
  return text(prize || 'the giveaway prize', 60)
}
