/** Any visible character. Some viewers use only invisible ones. */
const seen = /[^\p{White_Space}\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]/u

export function isSeen(words: string): boolean {
  return seen.test(words)
}
