const PILE = /\p{M}(?:\p{Cf}*\p{M}){2,}/gu
/** Those that take no width of their own, but stand above and below the letter. */
const STACKED = /[\p{Mn}\p{Me}]/u
/** Accents that fit every letter, and the marks of Thai and Lao, pile up without an end. */
const ENDLESS = /[\p{Script=Inherited}\p{Script=Thai}\p{Script=Lao}]/u

/**
 * The text with at most two marks on a letter: more of them draw a bar over the whole picture. A syllable of Hindi or
 * Burmese may need a third one. What is taken out leaves unseen signs, since emotes are found by their position.
 */
export function withFewMarks(text: string): string {
  return text.replace(PILE, (marks) => {
    let stacked = 0
    return Array.from(marks, (mark) => {
      if (STACKED.test(mark)) stacked += 1
      return stacked > (ENDLESS.test(mark) ? 2 : 3) && STACKED.test(mark) ? '\u2060'.repeat(mark.length) : mark
    }).join('')
  })
}
