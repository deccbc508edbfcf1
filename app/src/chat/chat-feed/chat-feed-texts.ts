import { counted } from '../../base/core/counted.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import {
  chatAccessAdvice,
  chatAccessOff,
  chatsReadElsewhere,
  chatsStarted,
  missingChatsSentence,
  readElsewhere,
} from '../chat-readers/chats-being-read.ts'

export interface ChatCounts {
  /** Whoever only arrived said nothing. */
  messages: number
  questions: number
  /** Held from speech. */
  flagged: number
}

/** Empty while nobody has said anything. */
export function chatCountsText({ messages, questions, flagged }: ChatCounts): string {
  if (messages === 0) return ''
  const parts = [
    `${counted(messages, 'message')} this session`,
    questions > 0 && `${counted(questions, 'question')} highlighted`,
    flagged > 0 && `${flagged} held from speech`,
  ]
  // Where the text breaks, no dot is left alone at the end of a line.
  return `${parts.filter(Boolean).join('\u00a0·\u00a0')}.`
}

/** What an empty feed says. It must not make anybody reconnect a chat that is only quiet. */
export function emptyChatGuidance(status: BridgeStatus | undefined): string {
  if (!status) return 'Loading chat connection status…'
  if (!status.paired) return 'Connect this computer in Connection Center to load your chats.'
  if (!status.serverOnline) return 'QIV is unreachable. Review connection status; your platform links are preserved.'
  if (chatAccessOff(status)) return chatAccessAdvice
  const missing = missingChatsSentence(status)
  if (missing) return missing
  if (chatsReadElsewhere(status).length > 0) return `${readElsewhere}. This one takes over when that one stops.`
  if (chatsStarted(status).length > 0) {
    return 'Chat readers are active. Waiting for incoming messages; a quiet chat does not require reconnecting.'
  }
  if (status.connectedPlatforms.length > 0 || status.directTikTok.handle) {
    return 'Your platforms are connected. Start Dazivo Dirududov when you are ready to read chat.'
  }
  return 'Connect a streaming platform in Connection Center, then start Dazivo Dirududov.'
}
