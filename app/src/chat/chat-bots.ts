import { knownChatBotAccounts, normalizeBotAccount } from '@qiv/events/chat-bots'

const MOST_NAMES = 100
const LONGEST_NAME = 100
const known = new Set(knownChatBotAccounts)

/** Whether a sender is a bot by its whole account name. What it writes never decides that. */
export function isKnownChatBot(name: string, customNames: readonly string[] = []): boolean {
  const account = normalizeBotAccount(name)
  if (!account) return false
  return known.has(account) || customNames.some((custom) => normalizeBotAccount(custom) === account)
}

/** Reads the bot names that a creator wrote, one a line or separated by commas. */
export function parseBotAccounts(text: string): string[] {
  const names = [...new Set(text.split(/[\r\n,]/).map(normalizeBotAccount))].filter(Boolean)
  if (names.length > MOST_NAMES || names.some((name) => name.length > LONGEST_NAME)) {
    throw new Error('Use up to 100 bot names, with no more than 100 characters each.')
  }
  return names
}
