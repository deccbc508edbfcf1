import { record } from '../../base/core/normalize.ts'

function textsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []
}

/** The words that a creator keeps out of speech, whatever else moderation is set to do. */
export function blockedWordsOf(moderation: unknown): string[] {
  const { blockedWords, customBlockedWords } = record(moderation)
  return [...textsOf(blockedWords), ...textsOf(customBlockedWords)]
}
