import { notice, push, request } from '../../base/core/bridge-table.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { ServiceAnswer, ServiceRequest } from '../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import type { ChatModerationEvent, TavrinChatMessage } from './chat-message.ts'

/** A line that the creator sends, or the assistant for them. */
export interface ChatResponseRequest {
  platform: PlatformId
  message: string
  replyToMessageId?: string
  /** The creator whose chat the window showed when the line was written. */
  expectedCreatorId: string
  /** The TikTok account that the creator expects to write as. The line is never sent from another one. */
  expectedTikTokAccount?: string
}

export interface ChatResponseResult {
  /** The platform took the line. */
  sent?: boolean
  /** It was accepted, but nobody knows yet whether it arrived. */
  handedOff?: boolean
  messageId?: string
  platform?: PlatformId
  message?: string
}

export type ModerationActionRequest = ServiceRequest<'moderation/action'> & { expectedCreatorId: string }

export interface ModerationActionResult {
  acted?: boolean
  message?: string
  moderation?: ChatModerationEvent
}

export type ChatReaderSettings = ServiceRequest<'chat-reader-settings'>

export type ChatFillRequest = Partial<ServiceRequest<'chat-commands/fill'>>

export type ChatFillResult =
  | { ok: true; message: string; response: string }
  | {
      ok: false
      reason: 'error' | 'custom_reply' | 'renamed' | 'unavailable'
      message: string
      /** The reply that the creator wrote on the service. */
      current?: string
    }

export type ViewerChannelRequest = Pick<TavrinChatMessage, 'platform' | 'authorId' | 'authorUsername' | 'channelSlug'>

export interface DetailResult {
  detail: string
}

export const chatReadersBridge = {
  startChat: request<[platform: PlatformId], BridgeStatus>('tavrin:start-chat'),
  stopChat: request<[platform: PlatformId], BridgeStatus>('tavrin:stop-chat'),
  onChatMessage: push<TavrinChatMessage>('tavrin:chat-message'),
  onChatModeration: push<ChatModerationEvent>('tavrin:chat-moderation'),
  setCreatorChatBots: notice<[creatorId: string, names: string[]]>('chat-bots:creator'),

  chatFollower: request<[authorId: string, creatorId: string], Partial<ServiceAnswer<'chat-follower'>>>(
    'tavrin:chat-follower',
  ),
  setChatLength: request<[length: number, creatorId: string], BridgeStatus>('tavrin:set-chat-length'),
  setChatReaderSettings: request<[edits: Partial<ChatReaderSettings>, creatorId: string], BridgeStatus>(
    'tavrin:set-chat-reader-settings',
  ),
  sendChatResponse: request<[response: ChatResponseRequest], ChatResponseResult>('tavrin:send-chat-response'),
  moderationAction: request<[action: ModerationActionRequest], ModerationActionResult>('tavrin:moderation-action'),
  fillChatCommand: request<[fill: ChatFillRequest], ChatFillResult>('chat-command:fill'),
  openViewerChannel: request<[viewer: ViewerChannelRequest], DetailResult>('chat:open-viewer'),
  openOriginalChat: request<[platform: PlatformId], DetailResult>('chat:open-original'),
}
