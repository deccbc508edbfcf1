import { request } from '../../base/core/bridge-table.ts'
import type { LocalConversationReply } from './conversation-reply.ts'

export const localConversationBridge = {
  /** One turn: the service's shared help first, then the language model on this computer. */
  conversationTurn: request<[text: string], LocalConversationReply>('conversation:turn'),
  /** What became of an action that a reply proposed. */
  conversationResult: request<[outcome: string], void>('conversation:result'),
  conversationStatus: request<[], { ready: boolean; message: string }>('conversation:status'),
  conversationReset: request<[], void>('conversation:reset'),
}
