import { isRecord, text } from '../../base/core/normalize.ts'

/** Whose words a platform has taken away, by the names that chats and events have for viewers. */
export interface RemovedViewer {
  platform: string
  /** Banned or timed out; otherwise one message was removed. */
  banned: boolean
  /** Only a line of theirs shows that they were let back in. A time-out ends without a word. */
  forGood?: boolean
  /** That message. */
  words: string
  /** Each may be empty. */
  authorId: string
  account: string
  name: string
  /** ISO time by this computer's clock. */
  removedAt: string
}

const LONGEST = 200
const LONGEST_MESSAGE = 2000

export function normalizeRemovedViewer(value: unknown): RemovedViewer | undefined {
  if (!isRecord(value)) return undefined
  const words = (name: keyof RemovedViewer) => text(value[name], LONGEST)
  return {
    platform: words('platform'),
    banned: value.banned === true,
    ...(value.forGood === true && { forGood: true }),
    words: text(value.words, LONGEST_MESSAGE),
    authorId: words('authorId'),
    account: words('account'),
    name: words('name'),
    removedAt: words('removedAt'),
  }
}
