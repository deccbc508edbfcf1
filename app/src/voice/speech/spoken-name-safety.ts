import { patternOf } from '../../base/core/pattern-of.ts'
import { unsafeSpokenName } from '../../chat/chat-rules/unsafe-name.ts'

/** What the creator wants said in place of a viewer's name. */
export interface SpokenNameRule {
  name: string
  /** Empty: the name is never spoken. */
  nickname: string
}

export interface SpokenNameOptions {
  rules?: readonly SpokenNameRule[]
  /** Further names of the same viewer, such as the login beside the display name. */
  usernames?: readonly string[]
  /** The creator's own list. */
  blockedWords?: readonly string[]
}

const invisible = /\p{Cf}|\uFE0E|\uFE0F/gu

/** How names are compared. */
export function nameKey(name: string): string {
  return name
    .normalize('NFKC')
    .replace(invisible, '')
    .trim()
    .replace(/^@/, '')
    .replace(/\s+/g, ' ')
    .toLocaleLowerCase('en-US')
}

/** The form of a viewer's name to speak; null when none may be spoken. */
export function resolveSpokenName(
  name: string,
  { rules = [], usernames = [], blockedWords }: SpokenNameOptions = {},
): string | null {
  const identities = [name, ...usernames]
  const keys = identities.map(nameKey)
  const matching = rules.filter((rule) => keys.includes(nameKey(rule.name)))
  const rule = matching.find(({ nickname }) => !nickname) ?? matching[0]
  if (rule) return rule.nickname && !unsafeSpokenName(rule.nickname, blockedWords) ? rule.nickname : null
  return identities.some((identity) => unsafeSpokenName(identity, blockedWords)) ? null : name
}

function visible(text: string): string {
  return text.normalize('NFKC').replace(invisible, '')
}

/**
 * A sentence that came with names in it, said with the creator's names for these viewers. When something unsafe is left
 * in it, the fallback is spoken instead.
 */
export function safeAnnouncement(text: string, fallback: string, options: SpokenNameOptions = {}): string {
  const names = (options.rules ?? [])
    .map(({ name }) => visible(name).trim().replace(/^@/, ''))
    .filter(Boolean)
    // The longer name first, so that "Ann" never takes a part of "Ann Lee".
    .sort((one, other) => other.length - one.length)
    .map(patternOf)
  // One pass: a nickname is never taken for another viewer.
  const named = names.length
    ? visible(text).replace(
        new RegExp(`(?<![\\p{L}\\p{N}_])@?(?:${names.join('|')})(?![\\p{L}\\p{N}_])`, 'giu'),
        (found) => resolveSpokenName(found, options) ?? 'a viewer',
      )
    : visible(text)
  return unsafeSpokenName(named, options.blockedWords) ? fallback : named
}
