import { authorOf, chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { platformNames } from '../../../base/core/platforms.ts'
import type { LiveAttentionItem } from '../../../evening/live-attention/live-attention.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { shownName } from '../../chat-readers/chat-display-name.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'

type ChatMatter = 'question' | 'moderation'

export interface ChatAttention {
  raise(kind: ChatMatter, message: TavrinChatMessage, detail: string): void
  /** The creator, or the platform, has dealt with it. */
  resolve(kind: ChatMatter, message: TavrinChatMessage): void
  moderate(removal: Removal): void
  /** The creator cleared the chat. */
  clear(): void
}

const openings: Readonly<Record<ChatMatter, string>> = {
  question: 'Question from',
  moderation: 'Check a message from',
}

function isFromChat({ kind }: LiveAttentionItem): boolean {
  return kind in openings
}

/** Puts what chat asks of the creator into their inbox, and takes it out when its message is gone. */
export function createChatAttention({
  addLiveAttention,
  resolveAttentionWhere,
  forgetAttentionWhere,
}: Pick<LiveAttention, 'addLiveAttention' | 'resolveAttentionWhere' | 'forgetAttentionWhere'>): ChatAttention {
  return {
    raise(kind, message, detail) {
      const { platform, id, publishedAt } = message
      const authorId = authorOf(message)
      addLiveAttention({
        dedupeKey: `${kind}:${platform}:${id}`,
        kind,
        priority: kind === 'moderation' ? 'high' : 'normal',
        title: `${openings[kind]} ${shownName(message)} on ${platformNames[platform]}`,
        detail,
        platform,
        referenceId: id,
        ...(authorId && { authorId }),
        ...(publishedAt && { createdAt: publishedAt }),
      })
    },
    resolve(kind, { platform, id }) {
      resolveAttentionWhere((item) => item.kind === kind && item.platform === platform && item.referenceId === id)
    },
    moderate(removal) {
      // The inbox outlives the window, so its own items must tell what they are about.
      const isRemoved = (item: LiveAttentionItem) => {
        const { platform = '', referenceId: id = '', authorId, createdAt: publishedAt } = item
        return isFromChat(item) && chatRemovedBy(removal, { id, platform, publishedAt, ...(authorId && { authorId }) })
      }
      // A question repeats the viewer's words. A matter of moderation only names why it was one.
      forgetAttentionWhere((item) => item.kind === 'question' && isRemoved(item))
      resolveAttentionWhere(isRemoved)
    },
    clear: () => resolveAttentionWhere(isFromChat),
  }
}
