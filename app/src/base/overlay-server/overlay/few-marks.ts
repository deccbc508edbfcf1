/** Signs without a picture, which set marks apart and leave them on the same letter. */
const UNSEEN = String.raw`(?!\p{M})[\p{Cf}\p{Default_Ignorable_Code_Point}]`
const PILE = new RegExp(String.raw`\p{M}(?:(?:${UNSEEN})*\p{M}){2,}`, 'gu')
/** Those that take no width of their own, but stand above and below the letter. */
const STACKED = /[\p{Mn}\p{Me}]/u
/** Accents that fit every letter, and the marks of Thai and Lao, pile up without an end. */
const ENDLESS = /[\p{Script=Inherited}\p{Script=Thai}\p{Script=Lao}]/u

/** Khmer and its relatives hang the next letter beneath the last one, after such a sign. No word hangs three of them. */
const HANGING = String.raw`[\u1039\u17D2\u1A60\u1B44\u1BAB\uA9C0\uAAF6\u{10A3F}\u{11133}\u{1134D}\u{113D0}\u{115BF}\u{1193E}\u{11A47}\u{11A99}]`
const HUNG = String.raw`${HANGING}\p{L}(?:(?!${HANGING})\p{M}|${UNSEEN})*`
const CHAIN = new RegExp(`((?:${HUNG}){2})((?:${HUNG})+)`, 'gu')

const unseen = (signs: string) => '\u2060'.repeat(signs.length)

/**
 * The text with at most two marks on a letter: more of them draw a bar over the whole picture. A syllable of Hindi or
 * Burmese may need a third one. What is taken out leaves unseen signs, since emotes are found by their position.
 */
export function withFewMarks(text: string): string {
  const flat = text.replace(CHAIN, (_chain, kept: string, rest: string) => kept + unseen(rest))
  return flat.replace(PILE, (marks) => {
    let stacked = 0
    return Array.from(marks, (mark) => {
      if (STACKED.test(mark)) stacked += 1
      return stacked > (ENDLESS.test(mark) ? 2 : 3) && STACKED.test(mark) ? unseen(mark) : mark
    }).join('')
  })
}
