import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { text } from '../../base/core/normalize.ts'
import type { ChatLine } from '../chat-readers/chat-message.ts'

export type KeptMessage = Pick<ChatLine, 'id' | 'platform' | 'authorId' | 'authorName' | 'message' | 'publishedAt'>

const MOST_KEPT = 3
const LONGEST_NAME = 100
const LONGEST_MESSAGE = 2000

/** The few messages that a creator keeps in view. They live as long as the window, and never reach a platform. */
export class KeptChatMessages {
  #creator = ''
  #kept: KeptMessage[] = []

  /** Another creator finds an empty list, also when they come back. */
  setCreator(creator: string): void {
    if (creator === this.#creator) return
    this.#creator = creator
    this.clear()
  }

  clear(): void {
    this.#kept = []
  }

  list(): KeptMessage[] {
    return this.#kept.map((message) => ({ ...message }))
  }

  /** Answers whether the message is kept, now or already. */
  keep({ id, platform, authorId, authorName, message, publishedAt }: KeptMessage): boolean {
    if (!this.#creator || !id) return false
    if (this.#kept.some((kept) => kept.id === id && kept.platform === platform)) return true
    if (this.#kept.length >= MOST_KEPT) return false
    this.#kept.push({
      id,
      platform,
      authorName: text(authorName, LONGEST_NAME),
      message: text(message, LONGEST_MESSAGE),
      ...(authorId && { authorId }),
      ...(publishedAt && { publishedAt }),
    })
    return true
  }

  moderate(removal: Removal): void {
    this.#kept = this.#kept.filter((message) => !chatRemovedBy(removal, message))
  }

  remove(platform: string, id: string): void {
    this.#kept = this.#kept.filter((message) => message.platform !== platform || message.id !== id)
  }
}
