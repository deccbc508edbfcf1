import { authorOf, chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { platformNames } from '../../../base/core/platforms.ts'
import type { LiveAttentionItem } from '../../../evening/live-attention/live-attention.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { shownName } from '../../chat-readers/chat-display-name.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { normalizedQuestion } from '../../chat-rules/normalized-question.ts'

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
  /** What waits for an answer, by its words: several may ask the same, and the creator is told of it once. */
  const asked = new Map<string, { first: TavrinChatMessage; waiting: number }>()

  function ask(message: TavrinChatMessage): TavrinChatMessage {
    const words = normalizedQuestion(message.message)
    const { first, waiting } = asked.get(words) ?? { first: message, waiting: 0 }
    asked.set(words, { first, waiting: waiting + 1 })
    return first
  }

  /** The message under which the question was told; nothing while others wait who ask the same. */
  function answer(message: TavrinChatMessage): TavrinChatMessage | undefined {
    const words = normalizedQuestion(message.message)
    const { first, waiting } = asked.get(words) ?? { first: message, waiting: 1 }
    if (waiting > 1) asked.set(words, { first, waiting: waiting - 1 })
    else asked.delete(words)
    return waiting > 1 ? undefined : first
  }

  return {
    raise(kind, said, detail) {
      const message = kind === 'question' ? ask(said) : said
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
    resolve(kind, said) {
      const message = kind === 'question' ? answer(said) : said
      if (!message) return
      const { platform, id } = message
      resolveAttentionWhere((item) => item.kind === kind && item.platform === platform && item.referenceId === id)
    },
    moderate(removal) {
      for (const [words, { first }] of asked) if (chatRemovedBy(removal, first)) asked.delete(words)
      // The inbox outlives the window, so its own items must tell what they are about.
      const isRemoved = (item: LiveAttentionItem) => {
        const { platform = '', referenceId: id = '', authorId, createdAt: publishedAt } = item
        return isFromChat(item) && chatRemovedBy(removal, { id, platform, publishedAt, ...(authorId && { authorId }) })
      }
      // A question repeats the viewer's words. A matter of moderation only names why it was one.
      forgetAttentionWhere((item) => item.kind === 'question' && isRemoved(item))
      resolveAttentionWhere(isRemoved)
    },
    clear() {
      asked.clear()
      resolveAttentionWhere(isFromChat)
    },
  }
}
