/**
 * A text in the one form in which what was said or typed is compared: lower case, no punctuation, one space between two
 * words. Letters of every script stay, or all names in one script would be the same.
 */
export function plainWords(text: string): string {
  return text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()
}
