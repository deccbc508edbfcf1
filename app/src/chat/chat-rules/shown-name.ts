import type { Sender } from './sender-names.ts'

/** Any visible character. Some viewers use only invisible ones. */
const seen = /[^\p{White_Space}\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]/u

export function isSeen(words: string): boolean {
  return seen.test(words)
}

/** The name that stands before a message: the account's where nothing is seen of the viewer's own. */
export function shownName({ authorName, authorUsername = '' }: Sender): string {
  return [authorName, authorUsername].find(isSeen) ?? 'A viewer'
}
