import { UPRIGHT, withoutLookalikes, withoutStrokes } from './lookalikes.ts'

/** A flag between anything but flags. In any other row its halves are read as the letters that they are. */
const flag = /(?<!\p{Regional_Indicator})\p{RGI_Emoji_Flag_Sequence}(?!\p{Regional_Indicator})/gv

/** Where rows of letters from A to Z begin that are in brackets, circles or squares, or halves of flags. */
const badgeRows = [0x249c, 0x1f110, 0x1f150, 0x1f170, 0x1f1e6]
const badge = new RegExp(
  `[${badgeRows.map((first) => `\\u{${first.toString(16)}}-\\u{${(first + 25).toString(16)}}`).join('')}]`,
  'gu',
)

function badgeLetter(sign: string): string {
  const code = sign.codePointAt(0)!
  return String.fromCharCode(97 + code - badgeRows.findLast((first) => first <= code)!)
}

/** What is drawn as nothing, or left out when it is read aloud: “bad\u0007word” is one word. */
const unseen = /(?![\t\n\r])[\p{C}\p{Default_Ignorable_Code_Point}\p{Emoji_Modifier}]+/gu

/**
 * Marks that can be set on every letter, such as an accent or a strike-through, and all that stand on Latin ones. Those of
 * the kana make another letter.
 */
const addedMarks = /(?<=\p{Script=Latin})\p{M}+|(?![\u3099\u309a])(?=\p{M})\p{Script=Inherited}/gu

function drawn(text: string): string {
  return text.replace(flag, ' ').replace(badge, badgeLetter).normalize('NFKC').replace(unseen, '')
}

/** The ways in which people read a text that others may have disguised: with its accents, and without. */
export function readingsOf(text: string): string[] {
  const seen = drawn(text)
  const plain = seen.normalize('NFD').replace(addedMarks, '').normalize('NFC')
  return [...new Set([withoutLookalikes(seen.replace(addedMarks, '')), withoutStrokes(withoutLookalikes(plain))])]
}

/** How a creator's phrase is found among such readings. One with accents of its own is another word without them. */
export function keysOf(phrase: string): string[] {
  const seen = drawn(phrase).replace(addedMarks, '')
  return [...new Set([withoutLookalikes(seen), withoutLookalikes(seen, true)])]
}

/** A reading, and where something in it could be an I or an l, one with each. */
export function withUprights(reading: string): string[] {
  return reading.includes(UPRIGHT)
    ? [reading, ...['i', 'l'].map((letter) => reading.replaceAll(UPRIGHT, letter))]
    : [reading]
}

/** A text's words in lower case with one blank between them. */
export function wordsOf(text: string): string {
  return text
    .toLocaleLowerCase('en-US')
    .replaceAll('\u2019', "'")
    .replace(/[^\p{L}\p{N}']+/gu, ' ')
    .trim()
}

/**
 * Finds phrases among words, as whole ones. Every message is tested and a list may hold thousands, so the test looks up the
 * text's own runs of words instead of searching for each phrase.
 */
export function runTest(phrases: readonly string[]): (words: string) => boolean {
  const known = new Set(phrases.filter(Boolean))
  const longest = Math.max(0, ...[...known].map((phrase) => phrase.split(' ').length))

  return (text) => {
    if (!longest) return false
    const words = text.split(' ')
    return words.some((_, start) => {
      let run = ''
      for (const word of words.slice(start, start + longest)) {
        run = run ? `${run} ${word}` : word
        if (known.has(run)) return true
      }
      return false
    })
  }
}
