import { plainWords } from '../../base/core/plain-words.ts'

/** The form in which spoken words are compared. */
export const normalizeVoiceText = plainWords

const betweenDenied = 'you|ever|even|please|just|dare|want|need|have|be|been|to|make|take|save|me|us|a|the'

/**
 * A normalized sentence without those of these words that it denies, as "don't you ever clip that" does. In "I don't
 * believe it, clip that" the two have nothing to do with each other.
 */
export function withoutDenied(sentence: string, words: string, denials = 'don t|do not|never'): string {
  return sentence.replace(new RegExp(`\\b(?:${denials})(?: (?:${betweenDenied}))* (?:${words})\\b`, 'g'), '')
}

/** How many letters must be added, dropped or replaced to make one word of the other. */
export function editDistance(one: string, other: string): number {
  let row = Array.from({ length: other.length + 1 }, (_, index) => index)
  for (const [line, letter] of [...one].entries()) {
    const next = [line + 1]
    for (const [index, known] of [...other].entries()) {
      const replaced = row[index]! + (letter === known ? 0 : 1)
      next.push(Math.min(replaced, row[index + 1]! + 1, next[index]! + 1))
    }
    row = next
  }
  return row.at(-1)!
}
