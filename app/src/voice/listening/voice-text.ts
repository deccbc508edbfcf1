/**
 * Spoken words in the one form in which they are compared: lower case, no punctuation, one space between two words.
 * Letters of every script stay, or all names in one script would be the same.
 */
export function normalizeVoiceText(text: string): string {
  return text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()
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
