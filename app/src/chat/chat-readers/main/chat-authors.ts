import { authorOf } from '@qiv/events/chat-moderation'
import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { ServiceClock } from '../../../base/core/main/index.ts'
import type { RemovedViewer } from '../../chat-rules/removed-viewer.ts'
import { chatDisplayMessage } from '../chat-display-name.ts'
import type { ChatLine, ChatModerationEvent } from '../chat-message.ts'

const MOST_LINES = 5000
/** More than write in an evening. */
const MOST_ACCOUNTS = 20_000

interface Account {
  name: string
  account: string
}

interface Line extends Account {
  authorId: string
  words: string
}

/**
 * Who has written this evening: support comes under a viewer's name, and a removal may name no more than a message or an
 * account's number.
 */
export class ChatAuthors {
  readonly #lines = new Map<string, Line>()
  readonly #accounts = new Map<string, Account>()

  remember(line: ChatLine): void {
    const { platform, id, source, authorId = '', authorHandle, message } = line
    // What a viewer gives on TikTok comes under their nickname.
    const { authorName: name, authorUsername = authorHandle } =
      source === 'direct-tiktok' ? chatDisplayMessage(line) : line
    const known = { name, account: authorUsername ?? '' }
    keepNewest(this.#lines, `${platform}:${id}`, { ...known, authorId, words: message }, MOST_LINES)
    const account = authorOf(line)
    if (account) keepNewest(this.#accounts, `${platform}:${account}`, known, MOST_ACCOUNTS)
  }

  /** Nothing when a whole chat was cleared, or nobody knows who wrote the message. */
  removedBy(removal: ChatModerationEvent, clock: ServiceClock): RemovedViewer | undefined {
    const { platform, kind, occurredAt } = removal
    if (kind === 'clear') return undefined
    const removedAt = new Date(clock.here(Date.parse(occurredAt)) || Date.now()).toISOString()
    if (kind === 'message') {
      const line = this.#lines.get(`${platform}:${removal.messageId}`)
      return line && { platform, banned: false, removedAt, ...line }
    }
    const { authorId, authorName, authorUsername, forGood } = removal
    const known = this.#accounts.get(`${platform}:${authorId}`)
    const account = authorUsername || known?.account || ''
    const name = authorName || known?.name || ''
    return { platform, banned: true, removedAt, words: '', authorId, account, name, ...(forGood && { forGood }) }
  }

  forget(): void {
    this.#lines.clear()
    this.#accounts.clear()
  }
}
