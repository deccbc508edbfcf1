/*
 * Raises inbox items for chat messages that need the creator, and withdraws them once they are
 * dealt with or their message is removed. It remembers the raised messages themselves, because a
 * removal is matched against a whole message while an inbox item carries just its id. Raising
 * therefore fills that memory, and moderation searches it before it touches the inbox.
 */
import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { platformNames } from '../../core/platforms.ts'
import type { LiveAttention } from '../../live-attention/window/index.ts'
import { chatDisplayMessage } from '../chat-display-name.ts'

/** As many as the creator's inbox holds. */
const MOST_RAISED = 100

type ChatMatter = 'question' | 'moderation'

export interface ChatAttention {
  raise(kind: ChatMatter, message: TavrinChatMessage, detail: string): void
  /** The creator, or the platform, has dealt with it. */
  resolve(kind: ChatMatter, message: TavrinChatMessage): void
  moderate(removal: Removal): void
}

/** Puts what chat asks of the creator into their inbox, and takes it out when its message is gone. */
export function createChatAttention({
  addLiveAttention,
  resolveAttentionWhere,
}: Pick<LiveAttention, 'addLiveAttention' | 'resolveAttentionWhere'>): ChatAttention {
  const openings = { question: 'Question from', moderation: 'Check a message from' }
  let raised: TavrinChatMessage[] = []

  return {
    // The key joins kind, platform and id, as in question:twitch:42, so one message can stand in
    // the inbox both as a question and as a moderation matter.
    raise(kind, message, detail) {
      const { platform, id } = message
      // Keeps the newest hundred: the 101st pushes out the first, and a later removal of that one
      // no longer finds it here.
      raised = [...raised, message].slice(-MOST_RAISED)
      addLiveAttention({
        dedupeKey: `${kind}:${platform}:${id}`,
        kind,
        priority: kind === 'moderation' ? 'high' : 'normal',
        title: `${openings[kind]} ${chatDisplayMessage(message).authorName} on ${platformNames[platform]}`,
        detail,
        platform,
        referenceId: id,
      })
    },
    // Takes out one kind of matter and leaves the other kind for the same message standing. The
    // message stays remembered, so its removal can still withdraw the rest.
    resolve(kind, { platform, id }) {
      resolveAttentionWhere((item) => item.kind === kind && item.platform === platform && item.referenceId === id)
    },
    moderate(removal) {
      // One removal can match several messages, so their ids are gathered before the inbox is
      // searched once.
      const gone = new Set(raised.filter((message) => chatRemovedBy(removal, message)).map(({ id }) => id))
      if (gone.size === 0) return
      raised = raised.filter(({ id }) => !gone.has(id))
      resolveAttentionWhere(
        ({ kind, platform, referenceId = '' }) =>
          (kind === 'question' || kind === 'moderation') && platform === removal.platform && gone.has(referenceId),
      )
    },
  }
}
