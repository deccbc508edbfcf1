/** The same question, typed again with other capitals, spaces or marks, has the same key. Every script keeps its letters. */
export function normalizedQuestion(question: string): string {
  return question
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim()
}
