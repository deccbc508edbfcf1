import { withoutLookalikes, withoutStrokes } from './lookalikes.ts'

/** The readers' verdict on one chat line. The two flags are independent of each other. */
export interface ChatClassification {
  /** A viewer's question that the assistant may answer or the creator may want to see. */
  responseWorthyQuestion: boolean
  /** One of the creator's blocked phrases stands in the text, as whole words. */
  blockedPhraseMatched: boolean
}

const SHORTEST_QUESTION = 4
const LONGEST_QUESTION = 500

/** Reactions that begin like a question. */
const reaction =
  /^(?:what\s+an?|how\s+(?:amazing|awesome|beautiful|cool|crazy|funny|good|great|nice|sweet|wild)|can confirm|(?:is|are) live)\b/i
const questionWord =
  /^(?:who|what|when|where|why|how|can|could|would|should|do|does|did|is|are|am|will|may|have|has)\b/i

/**
 * Marks that can be set on every letter, such as an accent or a strike-through, and all that stand on Latin ones. Those of
 * the kana make another letter.
 */
const addedMarks = /(?<=\p{Script=Latin})\p{M}+|(?![\u3099\u309a])(?=\p{M})\p{Script=Inherited}/gu

/** What is drawn as nothing, or left out when it is read aloud: “bad\u0007word” is one word. */
const UNSEEN = /(?![\t\n\r])[\p{C}\p{Default_Ignorable_Code_Point}\p{Emoji_Modifier}]+/gu

/** The text's words in lower case with one blank between them: neither signs nor other letters hide a phrase. */
function wordsOf(text: string): string {
  const small = text.normalize('NFKC').replace(UNSEEN, '').toLocaleLowerCase('en-US').replace(addedMarks, '')
  return withoutLookalikes(small)
    .replaceAll('\u2019', "'")
    .replace(/[^\p{L}\p{N}']+/gu, ' ')
    .trim()
}

const withoutAccents = (words: string) =>
  withoutStrokes(words.normalize('NFD').replace(addedMarks, '').normalize('NFC'))

/** Whether a text holds one of some phrases as whole words. */
export type PhraseTest = (text: string) => boolean

/**
 * Every message is tested and a list may hold thousands of phrases, so the test looks up the text's own runs of words
 * instead of searching for each phrase.
 */
export function phraseTest(phrases: readonly string[]): PhraseTest {
  const known = new Set(phrases.map(wordsOf).filter(Boolean))
  const longest = Math.max(0, ...[...known].map((phrase) => phrase.split(' ').length))

  function isIn(text: string): boolean {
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

  return (text) => {
    if (!longest) return false
    const words = wordsOf(text)
    const plain = withoutAccents(words)
    // A phrase with accents of its own is another word without them.
    return isIn(words) || (plain !== words && isIn(plain))
  }
}

export function isResponseWorthyQuestion(message: string): boolean {
  const text = message.normalize('NFKC').trim().replace(/\s+/g, ' ')
  if (text.length < SHORTEST_QUESTION || text.length > LONGEST_QUESTION || reaction.test(text)) return false
  const words = wordsOf(text).split(' ').length
  return text.endsWith('?') ? words >= 3 : words >= 4 && questionWord.test(text)
}

export function classifyChat(message: string, blocked: PhraseTest): ChatClassification {
  return { responseWorthyQuestion: isResponseWorthyQuestion(message), blockedPhraseMatched: blocked(message) }
}
