import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { keysOf, readingsOf, runTest, withUprights } from './readings.ts'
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

const decoded = (text: string) => text.replace(/[0345789@$!|+]/g, (sign) => lettersFor[sign]!)

/** Where a word ends within a name such as “BigAss99”. */
const capitals = /(?<=\p{Ll})(?=\p{Lu})/gu
const numbers = /(?<=\p{L})(?=\p{N})|(?<=\p{N})(?=\p{L})/gu

/** The text in lower case as written, and as it reads when digits stand for letters, with a sign where a word may end. */
function formsOf(text: string): Set<string> {
  const readings = readingsOf(text).flatMap((reading) => [reading, reading.replace(capitals, '_')])
  const forms = readings.flatMap((reading) => [reading, ...withUprights(decoded(reading))])
  return new Set(forms.map((form) => form.toLocaleLowerCase('en-US').replace(numbers, '_')))
}

const withoutSpaces = (text: string) => text.replaceAll(' ', '')
const lettersOf = (text: string) => text.replace(/[^\p{L}\p{N}]+/gu, ' ').trim()

const anywhere = [...embeddedWords, ...baitNames].map(withoutSpaces)
const innocent = new RegExp(`(?<!\\S)(?:${innocentWords.join('|')})(?!\\S)`, 'g')
const holdsWholeWord = runTest(wholeWords)

/** Half of all names hold some word that is shorter: whoever blocks “ass” means neither Hassan nor Cassandra. */
const SHORTEST_WITHIN = 5

/** Finds a creator's words in a form of a name: on their own, and longer ones also within a word, but never across spaces. */
function creatorsTest(customWords: readonly string[]): (form: string) => boolean {
  const keys = customWords
    .flatMap(keysOf)
    .flatMap((key) => (/\p{L}/u.test(key) ? [key, ...withUprights(decoded(key))] : key))
  const words = [...new Set(keys.map((key) => lettersOf(key.toLocaleLowerCase('en-US'))))]
  const holdsAlone = runTest(words)
  const within = words
    .map(withoutSpaces)
    .filter((key) => [...key].length >= SHORTEST_WITHIN && !wholeWords.includes(key))
  return (form) => {
    const joined = form.replace(/[^\p{L}\p{N}\s]+/gu, '')
    return holdsAlone(lettersOf(form)) || within.some((key) => joined.includes(key))
  }
}

interface Judge {
  readonly holdsCustom: (form: string) => boolean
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
  const judge = judges.get(customWords) ?? { holdsCustom: creatorsTest(customWords), judged: new Map() }
  judges.set(customWords, judge)
  return judge
}

/** Whether a name, or a sentence with names in it, must neither be spoken nor stand on stream. */
export function unsafeSpokenName(text: string, customWords = noWords): boolean {
  const { holdsCustom, judged } = judgeWith(customWords)
  const unsafe = judged.get(text) ?? holdsUnsafeWord(text, holdsCustom)
  judged.set(text, unsafe)
  forgetOldest(judged, MOST_JUDGED)
  return unsafe
}

function holdsUnsafeWord(text: string, holdsCustom: Judge['holdsCustom']): boolean {
  return [...formsOf(text)].some((form) => {
    const spaced = lettersOf(form)
    const compact = withoutSpaces(spaced.replace(innocent, ''))
    return anywhere.some((entry) => compact.includes(entry)) || holdsWholeWord(spaced) || holdsCustom(form)
  })
}
