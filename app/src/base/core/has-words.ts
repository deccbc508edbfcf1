const folded = (words: string) => words.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase()

/** Whether each of the words that somebody looks for stands in the text. Capitals and accents make no difference. */
export function hasWords(text: string, words: string): boolean {
  const known = folded(text)
  return folded(words)
    .split(/\s+/)
    .every((word) => known.includes(word))
}
