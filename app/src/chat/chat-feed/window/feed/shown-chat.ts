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

/** The newest ones of each platform, so that a raid on one never drives the quieter chats out of sight. */
export function newestOfEachPlatform(chats: readonly ShownChat[], most: number): ShownChat[] {
  const counts = new Map<string, number>()
  const newestFirst = chats.toReversed().filter(({ message: { platform } }) => {
    const count = (counts.get(platform) ?? 0) + 1
    counts.set(platform, count)
    return count <= most
  })
  return newestFirst.reverse()
}
