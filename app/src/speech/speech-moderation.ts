import { wordsOf } from '../chat/chat-classifier.ts'
import { record } from '../core/normalize.ts'

export type MutedPhrases = (text: string) => boolean

function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []
}

/** The words that a creator keeps out of speech, whatever else moderation is set to do. */
export function blockedWordsOf(moderation: unknown): string[] {
  const { blockedWords, customBlockedWords } = record(moderation)
  return [...textsOf(blockedWords), ...textsOf(customBlockedWords)]
}

/**
 * A test for texts that hold one of these phrases as whole words. It is asked for every waiting message and a list may
 * hold thousands of phrases, so it looks up the text's own runs of words instead of searching for each phrase.
 */
export function mutedPhrases(phrases: readonly string[]): MutedPhrases {
  const muted = new Set(phrases.map(wordsOf).filter(Boolean))
  const longest = Math.max(0, ...[...muted].map((phrase) => phrase.split(' ').length))

  return (text) => {
    if (!longest) return false
    const words = wordsOf(text).split(' ')
    return words.some((_, start) => {
      let run = ''
      for (const word of words.slice(start, start + longest)) {
        run = run ? `${run} ${word}` : word
        if (muted.has(run)) return true
      }
      return false
    })
  }
}

export function containsMutedPhrase(text: string, moderation: unknown): boolean {
  return mutedPhrases(blockedWordsOf(moderation))(text)
}
