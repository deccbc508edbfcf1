import { chatRemovedBy } from '@qiv/events/chat-moderation'
import { MOST_CHAT_LINES } from '../../chat/chat-widget-line.ts'
import type { ChatModerationEvent, TavrinChatMessage } from '../chat-message.ts'

const MOST_REMOVALS = 2000

function keyOf({ platform, id }: ChatModerationEvent): string {
  return `${platform}:${id}`
}

/**
 * The newest lines for the stream's chat widget, and the removals that platforms confirmed. Both belong to the creator
 * in force: whoever reads or writes them after a change finds them empty.
 */
export class RecentChat {
  #owner = ''
  #lines: TavrinChatMessage[] = []
  readonly #removals = new Map<string, ChatModerationEvent>()
  readonly #creatorId: () => string

  constructor(creatorId: () => string) {
    this.#creatorId = creatorId
  }

  lines(): readonly TavrinChatMessage[] {
    this.#keepToCreator()
    return this.#lines
  }

  add(line: TavrinChatMessage): void {
    this.#keepToCreator()
    // A page of the service can hold a line and, beside it, its removal.
    for (const removal of this.#removals.values()) if (chatRemovedBy(removal, line)) return
    this.#lines = [...this.#lines, line].slice(-MOST_CHAT_LINES)
  }

  /** Answers false for a removal that was applied before. */
  remove(removal: ChatModerationEvent): boolean {
    this.#keepToCreator()
    if (this.#removals.has(keyOf(removal))) return false
    this.#removals.set(keyOf(removal), removal)
    if (this.#removals.size > MOST_REMOVALS) this.#removals.delete(this.#removals.keys().next().value!)
    this.#lines = this.#lines.filter((line) => !chatRemovedBy(removal, line))
    return true
  }

  /** Lets a removal be applied once more. */
  forget(removal: ChatModerationEvent): void {
    this.#removals.delete(keyOf(removal))
  }

  #keepToCreator(): void {
    const creatorId = this.#creatorId()
    if (creatorId === this.#owner) return
    this.#owner = creatorId
    this.#lines = []
    this.#removals.clear()
  }
}
