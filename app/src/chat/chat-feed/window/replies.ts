import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { madeLine, type TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import type { Delivery } from '../chat-broadcast.ts'
import type { ChatBridge, LiveChat, TikTokChat } from './live-chat.ts'
import type { ReceiveChat } from './receive-chat.ts'
import type { ViewerQuestion } from './viewer-questions.ts'
import { quietProfile } from './welcomes/welcome-card.ts'

export interface ReplyOptions {
  status: StatusView
  showReply: ReceiveChat['showReply']
  sendChatResponse: ChatBridge['sendChatResponse']
  broadcast: LiveChat['broadcast']
  /** Absent until Direct TikTok has started. */
  tiktok(): TikTokChat | undefined
}

/** The assistant's name and voice, as they came with an answer. */
export interface Answerer {
  tavrinName?: string
  profile?: TavrinChatMessage['profile']
}

export interface Replies {
  /**
   * The assistant says something in the chat's list and aloud; `quiet`: in the list alone. What is `about` a viewer's
   * message isn't said any more once a platform has removed that. `from`: who answers, where the answer says so.
   */
  tavrinReply(text: string, how?: { quiet?: boolean; about?: TavrinChatMessage; from?: Answerer | undefined }): void
  /** Posts an answer beneath a viewer's question, once. */
  postReply(question: ViewerQuestion, text: string): Promise<Delivery>
}

/** What is said in answer: to the creator in the window, and to viewers in their chat. */
export function createReplies({ status, showReply, sendChatResponse, broadcast, tiktok }: ReplyOptions): Replies {
  return {
    tavrinReply(text, { quiet, about, from } = {}) {
      const { tavrinName, tavrinProfile = quietProfile } = status.current ?? {}
      const reply = madeLine({
        id: `voice:${Date.now()}`,
        platform: 'tiktok',
        authorName: from?.tavrinName || tavrinName || 'Tavrin',
        message: text,
        ...(quiet && { catchUp: true }),
        profile: from?.profile ?? tavrinProfile,
      })
      showReply(reply, about)
    },
    async postReply({ message, scope }, text) {
      const { platform, id } = message
      const account = platform === 'tiktok' ? await tiktok()?.checkAccount(scope.creator) : undefined
      return broadcast.follow(platform, text, () =>
        sendChatResponse({
          platform,
          message: text,
          replyToMessageId: id,
          expectedCreatorId: scope.creator,
          ...(account && { expectedTikTokAccount: account }),
        }),
      )
    },
  }
}
