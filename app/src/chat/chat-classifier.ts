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

/** The text as words in lower case with single spaces between them, so that punctuation can't hide a phrase. */
export function wordsOf(text: string): string {
  return text
    .normalize('NFKC')
    .toLocaleLowerCase('en-US')
    .replaceAll('\u2019', "'")
    .replace(/[^\p{L}\p{N}']+/gu, ' ')
    .trim()
}

function holdsPhrase(words: string, blockedPhrase: string): boolean {
  const phrase = wordsOf(blockedPhrase)
  return phrase !== '' && ` ${words} `.includes(` ${phrase} `)
}

export function matchesBlockedPhrase(message: string, blockedPhrase: string): boolean {
  return holdsPhrase(wordsOf(message), blockedPhrase)
}

export function isResponseWorthyQuestion(message: string): boolean {
  const text = message.normalize('NFKC').trim().replace(/\s+/g, ' ')
  if (text.length < SHORTEST_QUESTION || text.length > LONGEST_QUESTION || reaction.test(text)) return false
  const words = wordsOf(text).split(' ').length
  return text.endsWith('?') ? words >= 3 : words >= 4 && questionWord.test(text)
}

export function classifyChat(message: string, blockedPhrases: readonly string[]): ChatClassification {
  const words = wordsOf(message)
  return {
    responseWorthyQuestion: isResponseWorthyQuestion(message),
    blockedPhraseMatched: blockedPhrases.some((phrase) => holdsPhrase(words, phrase)),
  }
}
