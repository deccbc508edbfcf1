import { knownChatBotAccounts, normalizeBotAccount } from '@qiv/events/chat-bots'
import type { PageStorage } from '../../base/core/page-storage.ts'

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

const keyOf = (creatorId: string) => `qiv-muted-chat-bots:${creatorId}`

/** The creator's own bot names; none when what is stored isn't a list that could have been saved. */
export function customBotAccounts(storage: PageStorage, creatorId: string): string[] {
  const stored = creatorId ? storage.read(keyOf(creatorId)) : undefined
  if (!Array.isArray(stored) || !stored.every((name) => typeof name === 'string')) return []
  try {
    return parseBotAccounts(stored.join('\n'))
  } catch {
    return []
  }
}

export function saveBotAccounts(storage: PageStorage, creatorId: string, text: string): string[] {
  if (!creatorId) throw new Error('Connect your creator account before saving bot names.')
  const names = parseBotAccounts(text)
  if (!storage.write(keyOf(creatorId), names)) throw new Error('Bot names could not be saved on this computer.')
  return names
}
