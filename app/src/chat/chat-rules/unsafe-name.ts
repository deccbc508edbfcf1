import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { withoutLookalikes, withoutStrokes } from './lookalikes.ts'
import { baitNames, embeddedWords, innocentWords, wholeWords } from './unsafe-words.ts'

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
  const lower = text
    .normalize('NFKD')
    .replace(/[\p{M}\p{Cf}\p{Default_Ignorable_Code_Point}]/gu, '')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLocaleLowerCase('en-US')
  const plain = withoutStrokes(withoutLookalikes(lower))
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

const MOST_JUDGED = 2000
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

/** Whether a name, or a sentence with names in it, must neither be spoken nor stand on stream. */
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
