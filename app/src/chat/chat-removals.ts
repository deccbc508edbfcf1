import { chatRemovedBy, type RemovableMessage } from '@qiv/events/chat-moderation'
import type { ChatModerationEvent } from '../chat-readers/chat-message.ts'

const MOST_REMOVALS = 2000

/** What platforms confirmed as removed, so that a message which arrives late is neither shown nor spoken. */
export class ChatRemovals {
  readonly #events = new Map<string, ChatModerationEvent>()

  remember(event: ChatModerationEvent): void {
    this.#events.set(`${event.platform}:${event.id}`, event)
    if (this.#events.size > MOST_REMOVALS) this.#events.delete(this.#events.keys().next().value!)
  }

  has(message: RemovableMessage): boolean {
    return [...this.#events.values()].some((event) => chatRemovedBy(event, message))
  }

  forget(): void {
    this.#events.clear()
  }
}
