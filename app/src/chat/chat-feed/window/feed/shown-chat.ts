import { isViewerArrival } from '@qiv/events/viewer-arrival'
import type { ChatScope } from '../../../../base/window-shell/window/index.ts'
import type { TavrinChatMessage } from '../../../chat-readers/chat-message.ts'

/** A message as the feed got it. Whoever judges or answers it looks at the message, never at what is shown of it. */
export interface ShownChat {
  readonly message: TavrinChatMessage
  readonly scope: ChatScope
  /** How its row is highlighted. */
  readonly mark?: 'question' | 'quiet' | 'assistant'
  /** Makes the row of what nobody wrote, such as a gift. */
  readonly card?: () => HTMLElement
}

/** On a busy LIVE several viewers arrive with each second, and nobody could read what the others say. */
const MOST_ARRIVALS = 3

/**
 * The newest ones of each platform, so that a raid on one never drives the quieter chats out of sight, and the last few
 * viewers who arrived.
 */
export function newestOfEachPlatform(chats: readonly ShownChat[], most: number): ShownChat[] {
  const counts = new Map<string, number>()
  const newestFirst = chats.toReversed().filter(({ message }) => {
    const arrived = isViewerArrival(message)
    const kind = arrived ? 'arrivals' : message.platform
    const count = (counts.get(kind) ?? 0) + 1
    counts.set(kind, count)
    return count <= (arrived ? MOST_ARRIVALS : most)
  })
  return newestFirst.reverse()
}
