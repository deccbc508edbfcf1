import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import type { PlatformId } from '../../../../base/core/platforms.ts'
import type { ChatFilter } from '../../../chat-readers/chat-platforms.ts'
import { newestOfEachPlatform, passesBy, type ShownChat } from './shown-chat.ts'

/** How many messages of each platform can be scrolled back to. */
const MOST_KEPT = 200
/** When more messages wait, those that couldn't be kept anyway are dropped. */
const MOST_WAITING = 6 * MOST_KEPT

/** The messages of the feed: those that have joined the list, and those that wait for its next step. */
export class FeedLines {
  /** The oldest first. */
  #joined: ShownChat[] = []
  #waiting: ShownChat[] = []
  /** The platforms of the waiting messages that were dropped; they still count as new. */
  #skipped: PlatformId[] = []
  /** Removed messages that left an empty place, so that no other row slides under a pointer that is about to click. */
  readonly #gaps = new Set<ShownChat>()
  #filter: ChatFilter = 'all'

  /** How many can be scrolled back to. */
  get length(): number {
    return this.#joined.length
  }

  /** Whether the next step would change the list. */
  get isDue(): boolean {
    return this.#waiting.length > 0 || this.hasGaps
  }

  get hasGaps(): boolean {
    return this.#gaps.size > 0
  }

  /** How many wait behind "12 new". Of those that pass by, most will be gone. */
  get unseen(): number {
    const skipped = this.#skipped.filter((platform) => this.#passes(platform))
    const lasting = this.#waiting.filter((chat) => !passesBy(chat) && this.#passes(chat.message.platform))
    return lasting.length + skipped.length
  }

  newestFirst(most: number): ShownChat[] {
    return this.#joined
      .filter(({ message }) => this.#passes(message.platform))
      .slice(-most)
      .reverse()
  }

  add(chat: ShownChat): void {
    this.#waiting.push(chat)
    if (this.#waiting.length <= MOST_WAITING) return
    const kept = new Set(newestOfEachPlatform(this.#waiting, MOST_KEPT))
    const dropped = this.#waiting.filter((chat) => !kept.has(chat) && !passesBy(chat))
    this.#skipped.push(...dropped.map(({ message }) => message.platform))
    this.#waiting = [...kept]
  }

  /** What waits joins the list. */
  join(): void {
    this.closeGaps()
    this.#joined = newestOfEachPlatform([...this.#joined, ...this.#waiting], MOST_KEPT)
    this.#waiting = []
    this.#skipped = []
  }

  closeGaps(): void {
    this.#joined = this.#joined.filter((chat) => !this.#gaps.has(chat))
    this.#gaps.clear()
  }

  /**
   * `leaveGap` is asked for each message in the list; one for which it answers true keeps its place, empty. Answers what
   * was removed.
   */
  remove(removal: Removal, leaveGap: (chat: ShownChat) => boolean): ShownChat[] {
    const all = [...this.#joined, ...this.#waiting]
    const removed = new Set(all.filter((chat) => !this.#gaps.has(chat) && chatRemovedBy(removal, chat.message)))
    for (const chat of this.#joined) if (removed.has(chat) && leaveGap(chat)) this.#gaps.add(chat)
    this.#joined = this.#joined.filter((chat) => this.#gaps.has(chat) || !removed.has(chat))
    this.#waiting = this.#waiting.filter((chat) => !removed.has(chat))
    return [...removed]
  }

  /** The messages that quote a removed one. */
  answersTo(removal: Removal): ShownChat[] {
    return [...this.#joined, ...this.#waiting].filter(({ message: { platform, reply } }) => {
      if (!reply || platform !== removal.platform) return false
      return removal.kind !== 'message' || removal.messageId === reply.messageId
    })
  }

  clear(): void {
    this.#gaps.clear()
    this.#joined = []
    this.#waiting = []
    this.#skipped = []
  }

  /** Answers whether another choice is in force now. */
  choose(filter: ChatFilter): boolean {
    if (filter === this.#filter) return false
    this.#filter = filter
    this.closeGaps()
    return true
  }

  #passes(platform: PlatformId): boolean {
    return this.#filter === 'all' || platform === this.#filter
  }
}
