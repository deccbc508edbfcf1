import { keysOf, readingsOf, runTest, withUprights, wordsOf } from './readings.ts'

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

/** Whether a text holds one of some phrases as whole words. Neither signs nor other letters hide one. */
export type PhraseTest = (text: string) => boolean

export function phraseTest(phrases: readonly string[]): PhraseTest {
  const holds = runTest(phrases.flatMap(keysOf).map(wordsOf))
  return (text) =>
    readingsOf(text)
      .flatMap(withUprights)
      .some((reading) => holds(wordsOf(reading)))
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
