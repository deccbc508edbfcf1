import { chatRemovedBy } from '@qiv/events/chat-moderation'
import { ChatRemovals } from '../../chat-rules/chat-removals.ts'
import { forgetOldest } from '../../core/forget-oldest.ts'
import { type ChatModerationEvent, MOST_STREAM_LINES, type TavrinChatMessage } from '../chat-message.ts'

const MOST_REMOVALS = 2000
/** Some signs are written because nothing is seen of them, and would push everybody else's words off the stream. */
const seen = /[^\p{White_Space}\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]/u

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
  readonly #removals = new ChatRemovals()
  /** The removals that were applied: the service tells each of them more than once. */
  readonly #applied = new Set<string>()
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
    if (!seen.test(line.message) || this.#removals.has(line)) return
    this.#lines = [...this.#lines, line].slice(-MOST_STREAM_LINES)
  }

  /** Answers false for a removal that was applied before. */
  remove(removal: ChatModerationEvent): boolean {
    this.#keepToCreator()
    if (this.#applied.has(keyOf(removal))) return false
    this.#applied.add(keyOf(removal))
    forgetOldest(this.#applied, MOST_REMOVALS)
    this.#removals.remember(removal)
    this.#lines = this.#lines.filter((line) => !chatRemovedBy(removal, line))
    return true
  }

  /** Lets a removal be applied once more. */
  forget(removal: ChatModerationEvent): void {
    this.#applied.delete(keyOf(removal))
  }

  #keepToCreator(): void {
    const creatorId = this.#creatorId()
    if (creatorId === this.#owner) return
    this.#owner = creatorId
    this.#lines = []
    this.#removals.forget()
    this.#applied.clear()
  }
}
