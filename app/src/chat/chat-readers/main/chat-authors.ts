import { authorOf } from '@qiv/events/chat-moderation'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { ServiceClock } from '../../../base/core/main/index.ts'
import type { RemovedViewer } from '../../chat-rules/removed-viewer.ts'
import { chatDisplayMessage } from '../chat-display-name.ts'
import type { ChatLine, ChatModerationEvent } from '../chat-message.ts'

const MOST_KEPT = 5000

type Author = Pick<ChatLine, 'authorId' | 'authorUsername' | 'authorName' | 'message'>

/** Who wrote lately: a removal names a message or an account's number, and support comes under a viewer's name. */
export class ChatAuthors {
  readonly #authors = new Map<string, Author>()

  remember(line: ChatLine): void {
    const { platform, id, source, authorId, authorHandle, message } = line
    // What a viewer gives on TikTok comes under their nickname.
    const { authorName, authorUsername = authorHandle } = source === 'direct-tiktok' ? chatDisplayMessage(line) : line
    const author = { authorId, authorUsername, authorName, message }
    keepNewest(this.#authors, `${platform}:message:${id}`, author, MOST_KEPT)
    const account = authorOf(line)
    if (account) keepNewest(this.#authors, `${platform}:user:${account}`, author, MOST_KEPT)
  }

  /** Nothing when a whole chat was cleared, or nobody knows who wrote the message. */
  removedBy(removal: ChatModerationEvent, clock: ServiceClock): RemovedViewer | undefined {
    const { platform, kind, occurredAt } = removal
    if (kind === 'clear') return undefined
    const banned = kind === 'user'
    const about = banned ? removal.authorId : removal.messageId
    const author = this.#authors.get(`${platform}:${kind}:${about}`)
    if (!banned && !author) return undefined
    return {
      platform,
      banned,
      words: banned ? '' : (author?.message ?? ''),
      authorId: banned ? about : (author?.authorId ?? ''),
      account: author?.authorUsername ?? '',
      name: author?.authorName ?? '',
      removedAt: new Date(clock.here(Date.parse(occurredAt)) || Date.now()).toISOString(),
    }
  }

  forget(): void {
    this.#authors.clear()
  }
}
