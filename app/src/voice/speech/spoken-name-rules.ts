import { record } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'
import { unsafeSpokenName } from '../../chat/chat-rules/unsafe-name.ts'
import { nameKey, type SpokenNameRule } from './spoken-name-safety.ts'

const MOST_RULES = 100
const LONGEST_NAME = 100
const LONGEST_NICKNAME = 60

function parseRule(line: string): SpokenNameRule {
  const split = line.indexOf('=')
  const name = (split < 0 ? line : line.slice(0, split)).trim()
  const nickname = split < 0 ? '' : line.slice(split + 1).trim()
  const fits = name && name.length <= LONGEST_NAME && nickname.length <= LONGEST_NICKNAME
  if (!fits || (split >= 0 && !nickname)) {
    throw new Error('Use one name per line, or name = approved nickname (up to 60 characters).')
  }
  if (nickname && (unsafeSpokenName(nickname) || !/[\p{L}\p{N}]/u.test(nickname))) {
    throw new Error('Choose an appropriate, readable nickname.')
  }
  return { name, nickname }
}

/** Reads what the creator wrote: one rule a line, a name alone or "name = nickname". */
export function parseSpokenNameRules(text: string): SpokenNameRule[] {
  const lines = text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean)
  if (lines.length > MOST_RULES) throw new Error('Use up to 100 name rules.')
  return oneForEachName(lines.map(parseRule))
}

/** A later rule for the same name takes the earlier one's place. */
function oneForEachName(rules: readonly SpokenNameRule[]): SpokenNameRule[] {
  return [...new Map(rules.map((rule) => [nameKey(rule.name), rule])).values()]
}

/** A viewer chooses their name, so an equals sign or a line break in it must never begin a nickname or another rule. */
function writtenName(name: string): string {
  return name.replace(/\s+/g, ' ').replaceAll('=', '＝').trim()
}

export function spokenNameRulesText(rules: readonly SpokenNameRule[]): string {
  return rules
    .map(({ name, nickname }) => (nickname ? `${writtenName(name)} = ${nickname}` : writtenName(name)))
    .join('\n')
}

/** The rules with one more: this viewer's name is never spoken. */
export function withoutSpokenName(rules: readonly SpokenNameRule[], name: string): SpokenNameRule[] {
  return [...rules.filter((rule) => nameKey(rule.name) !== nameKey(name)), { name, nickname: '' }]
}

const keyOf = (creatorId: string) => `qiv-spoken-name-rules:${creatorId}`

/** Whoever had a nickname that may not be spoken any more isn't named at all. */
function restoredRule(value: unknown): SpokenNameRule[] {
  const { name, nickname } = record(value)
  if (typeof name !== 'string' || typeof nickname !== 'string') return []
  try {
    return [parseRule(spokenNameRulesText([{ name, nickname }]))]
  } catch {
    return nickname ? restoredRule({ name, nickname: '' }) : []
  }
}

export function loadSpokenNameRules(storage: PageStorage, creatorId: string): SpokenNameRule[] {
  const stored = creatorId ? storage.read(keyOf(creatorId)) : undefined
  return Array.isArray(stored) ? oneForEachName(stored.flatMap(restoredRule)).slice(0, MOST_RULES) : []
}

export function saveSpokenNameRules(storage: PageStorage, creatorId: string, text: string): SpokenNameRule[] {
  if (!creatorId) throw new Error('Connect your creator profile before saving name rules.')
  const rules = parseSpokenNameRules(text)
  if (!storage.write(keyOf(creatorId), rules)) throw new Error('Name rules could not be saved on this computer.')
  return rules
}
