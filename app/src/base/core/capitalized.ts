/** Words that begin a sentence or stand alone as a label. */
export function capitalized(words: string): string {
  return words.charAt(0).toUpperCase() + words.slice(1)
}
