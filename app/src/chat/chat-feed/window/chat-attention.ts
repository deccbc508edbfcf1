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
  const asked = new Map<string, { told: TavrinChatMessage; waiting: TavrinChatMessage[] }>()

  function ask(message: TavrinChatMessage): TavrinChatMessage {
    const words = normalizedQuestion(message.message)
    const { told, waiting } = asked.get(words) ?? { told: message, waiting: [] }
    asked.set(words, { told, waiting: [...waiting, message] })
    return told
  }

  /** The message under which the question was told; nothing while others wait who ask the same. */
  function answer(message: TavrinChatMessage): TavrinChatMessage | undefined {
    const words = normalizedQuestion(message.message)
    const { told, waiting } = asked.get(words) ?? { told: message, waiting: [] }
    const others = waiting.filter(({ platform, id }) => platform !== message.platform || id !== message.id)
    if (others.length > 0) asked.set(words, { told, waiting: others })
    else asked.delete(words)
    return others.length > 0 ? undefined : told
  }

  function tell(kind: ChatMatter, message: TavrinChatMessage, detail: string): void {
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
  }

  function resolve(kind: ChatMatter, said: TavrinChatMessage): void {
    const message = kind === 'question' ? answer(said) : said
    if (!message) return
    const { platform, id } = message
    resolveAttentionWhere((item) => item.kind === kind && item.platform === platform && item.referenceId === id)
  }

  return {
    raise: (kind, said, detail) => tell(kind, kind === 'question' ? ask(said) : said, detail),
    resolve,
    moderate(removal) {
      const waiting = [...asked.values()].flatMap((question) => question.waiting)
      for (const message of waiting) if (chatRemovedBy(removal, message)) resolve('question', message)
      // The inbox outlives the window, so its own items must tell what they are about.
      const isRemoved = (item: LiveAttentionItem) => {
        const { platform = '', referenceId: id = '', authorId, createdAt: publishedAt } = item
        return isFromChat(item) && chatRemovedBy(removal, { id, platform, publishedAt, ...(authorId && { authorId }) })
      }
      // A question repeats the viewer's words. A matter of moderation only names why it was one.
      forgetAttentionWhere((item) => item.kind === 'question' && isRemoved(item))
      resolveAttentionWhere(isRemoved)
      // Whoever asked the same still waits.
      for (const question of asked.values()) {
        if (!chatRemovedBy(removal, question.told)) continue
        question.told = question.waiting[0]!
        tell('question', question.told, question.told.message)
      }
    },
    clear() {
      asked.clear()
      resolveAttentionWhere(isFromChat)
    },
  }
}
