import { chatRemovedBy, type RemovableMessage } from '@qiv/events/chat-moderation'
import { isViewerArrival } from '@qiv/events/viewer-arrival'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { ChatRemovals } from '../../chat-rules/chat-removals.ts'
import { isSeen } from '../../chat-rules/is-seen.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import { type ChatModerationEvent, MOST_STREAM_LINES, type TavrinChatMessage } from '../chat-message.ts'

const MOST_REMOVALS = 2000

/**
 * Whoever arrives takes the place of whoever arrived before: on a busy LIVE several do with each second, and would leave
 * no room for what anybody says.
 */
function withLastArrival(lines: readonly TavrinChatMessage[]): TavrinChatMessage[] {
  const last = lines.findLast(isViewerArrival)
  return lines.filter((line) => line === last || !isViewerArrival(line))
}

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

  /** The lines that stand on the stream now, the oldest first. */
  lines(): readonly TavrinChatMessage[] {
    this.#keepToCreator()
    return this.#lines
  }

  add(line: TavrinChatMessage): void {
    this.#keepToCreator()
    // Lines of which nothing is seen would push everybody else's words off the stream.
    if (!isSeen(line.message) || this.#isEcho(line)) return
    this.#lines = withLastArrival([...this.#lines, line]).slice(-MOST_STREAM_LINES)
  }

  /** Whether a line's platform took it back before it came: a page of the service can hold both. */
  isRemoved(line: RemovableMessage): boolean {
    this.#keepToCreator()
    return this.#removals.has(line)
  }

  /** What is written to all chats at once, by the creator or for them, comes back from each of them. */
  #isEcho(line: TavrinChatMessage): boolean {
    const isTwin = (other: TavrinChatMessage) =>
      other.message === line.message && other.platform !== line.platform && isFromCreator(other)
    return isFromCreator(line) && this.#lines.some(isTwin)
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

  /** Those of one platform, or all. */
  forgetLines(platform?: PlatformId): void {
    this.#lines = platform ? this.#lines.filter((line) => line.platform !== platform) : []
  }

  #keepToCreator(): void {
    const creatorId = this.#creatorId()
    if (creatorId === this.#owner) return
    this.#owner = creatorId
    this.forgetLines()
    this.#removals.forget()
    this.#applied.clear()
  }
}
