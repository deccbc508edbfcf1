import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { patternOf } from '../../base/core/pattern-of.ts'
import { baitNames, embeddedWords, innocentWords, wholeWords } from './spoken-name-words.ts'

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

/** Cyrillic and Greek letters that look like Latin ones. */
const lookalikes: Readonly<Record<string, string>> = {
  а: 'a',
  ɑ: 'a',
  е: 'e',
  і: 'i',
  о: 'o',
  ο: 'o',
  с: 'c',
  // What decomposing makes of ϲ.
  ς: 'c',
  р: 'p',
  ρ: 'p',
  х: 'x',
}
const anyLookalike = new RegExp(`[${Object.keys(lookalikes).join('')}]`, 'g')

const lettersFor: Readonly<Record<string, string>> = {
  '0': 'o',
  '3': 'e',
  '4': 'a',
  '5': 's',
  '7': 't',
  '8': 'b',
  '9': 'g',
  '@': 'a',
  $: 's',
  '!': 'i',
  '|': 'i',
  '+': 't',
}

/** The text as written, and as it reads when digits stand for letters; a 1 may be an "i" or an "l". */
function safetyForms(text: string): [string, string, string] {
  const plain = text
    .normalize('NFKD')
    .replace(/[\p{M}\p{Cf}]/gu, '')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLocaleLowerCase('en-US')
    .replace(anyLookalike, (letter) => lookalikes[letter]!)
  const decoded = plain.replace(/[0345789@$!|+]/g, (sign) => lettersFor[sign]!)
  return [plain, decoded.replaceAll('1', 'i'), decoded.replaceAll('1', 'l')]
}

function withoutSpaces(text: string): string {
  return text.replaceAll(' ', '')
}

function holdsWord(text: string, word: string): boolean {
  return ` ${text} `.includes(` ${word} `)
}

const anywhere = [...embeddedWords, ...baitNames].map(withoutSpaces)
const innocent = new RegExp(`(?<!\\S)(?:${innocentWords.join('|')})(?!\\S)`, 'g')

/** What to look for of a creator's words: the short ones of the fixed list are found already, as words of their own. */
function prepared(customWords: readonly string[]): readonly string[] {
  const keys = customWords.map((word) => safetyForms(word)[1].replace(/[^\p{L}\p{N}]/gu, ''))
  return [...new Set(keys)].filter((key) => key && !wholeWords.includes(key))
}

interface Judge {
  readonly custom: readonly string[]
  readonly judged: Map<string, boolean>
}

const MOST_JUDGED = 500
const noWords: readonly string[] = []
/**
 * By the creator's list, which is long but rarely changes. The same viewers write all evening, and each of their lines
 * asks for their name several times.
 */
const judges = new WeakMap<readonly string[], Judge>()

function judgeWith(customWords: readonly string[]): Judge {
  const judge = judges.get(customWords) ?? { custom: prepared(customWords), judged: new Map() }
  judges.set(customWords, judge)
  return judge
}

/** Whether a name, or a sentence with names in it, must not be spoken. */
export function unsafeSpokenName(text: string, customWords = noWords): boolean {
  const { custom, judged } = judgeWith(customWords)
  const unsafe = judged.get(text) ?? holdsUnsafeWord(text, custom)
  judged.set(text, unsafe)
  forgetOldest(judged, MOST_JUDGED)
  return unsafe
}

function holdsUnsafeWord(text: string, custom: readonly string[]): boolean {
  // A name without digits or signs reads the same in all its forms.
  return [...new Set(safetyForms(text))].some((form) => {
    const spaced = form.replace(/[^\p{L}\p{N}]+/gu, ' ').trim()
    const words = spaced
      .replace(/\p{N}+/gu, ' ')
      .replace(/ +/g, ' ')
      .trim()
    const compact = withoutSpaces(spaced.replace(innocent, ''))
    const joined = withoutSpaces(spaced)
    return (
      anywhere.some((entry) => compact.includes(entry)) ||
      custom.some((key) => joined.includes(key)) ||
      wholeWords.some((word) => holdsWord(words, word))
    )
  })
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
