import { isViewerArrival } from '@qiv/events/viewer-arrival'
import type { ChatScope } from '../../../../base/window-shell/window/index.ts'
import type { TavrinChatMessage } from '../../../chat-readers/chat-message.ts'
import type { ChatCounts } from '../../chat-feed-texts.ts'

/** A message as the feed got it. Whoever judges or answers it looks at the message, never at what is shown of it. */
export interface ShownChat {
  readonly message: TavrinChatMessage
  readonly scope: ChatScope
  /** How its row is highlighted. */
  readonly mark?: 'question' | 'quiet' | 'assistant'
  /** What it counts as, for as long as no platform takes it away. */
  readonly counted?: readonly (keyof ChatCounts)[]
  /** Makes the row of what nobody wrote, such as a gift. */
  readonly card?: () => HTMLElement
  /** One of many, such as a rose on a busy LIVE. It may turn out greater later. */
  readonly isSmall?: () => boolean
}

/** On a busy LIVE several viewers arrive or send a rose with each second, and nobody could read what the others say. */
const MOST_PASSING = 3

/** Whoever arrives, and each small gift, soon makes room for the next one. */
export function passesBy({ message, isSmall }: ShownChat): boolean {
  return isViewerArrival(message) || isSmall?.() === true
}

/**
 * The newest ones of each platform, so that a raid on one never drives the quieter chats out of sight, and the last few
 * of those that pass by.
 */
export function newestOfEachPlatform(chats: readonly ShownChat[], most: number): ShownChat[] {
  const counts = new Map<string, number>()
  const newestFirst = chats.toReversed().filter((chat) => {
    const { card, message } = chat
    const passing = passesBy(chat)
    const kind = passing ? `passing ${card ? 'gifts' : 'viewers'}` : message.platform
    const count = (counts.get(kind) ?? 0) + 1
    counts.set(kind, count)
    return count <= (passing ? MOST_PASSING : most)
  })
  return newestFirst.reverse()
}
