import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { RespondingPlatform } from '../../../base/core/service-contract.ts'
import type { ChatResponseResult } from '../bridge.ts'
import type { TikTokReader } from './tiktok-reader.ts'

const ANSWER_LIMIT = 15_000
/** What is longer loses its end. */
export const LONGEST_LINE = 500
/** What YouTube and TikTok take. */
export const LONGEST_SHORT_LINE = 200
export const takesShortLines = (platform: PlatformId): boolean => platform === 'youtube' || platform === 'tiktok'
const LONGEST_ID = 200

export interface OutgoingLine {
  platform: PlatformId
  message: string
  replyToMessageId?: string
  /** Runs right before a TikTok line leaves, which can take a while; throws to hold it back. */
  check?: () => void
  /** The account that must send a TikTok line; whichever is signed in when left out. */
  tiktokAccount?: string
}

/** Posts a line into a platform's chat as the creator. Nothing is ever sent a second time by itself. */
export type SendChat = (line: OutgoingLine) => Promise<ChatResponseResult>

export function chatSender(core: Core, tiktok: () => TikTokReader): SendChat {
  return async ({ platform, message, replyToMessageId, check = () => {}, tiktokAccount }) => {
    const line = text(message, LONGEST_LINE)
    if (platform === 'tiktok') {
      const messageId = await tiktok().send(line, check, tiktokAccount)
      return { sent: true, platform, message: line, ...(messageId && { messageId }) }
    }
    const request = {
      // The service refuses a chat that can't be written to, with a sentence of its own.
      platform: platform as RespondingPlatform,
      message: takesShortLines(platform) ? text(line, LONGEST_SHORT_LINE) : line,
      replyToMessageId: text(replyToMessageId, LONGEST_ID),
    }
    const answer = confirmed(await core.api('chat/respond', request, { limit: ANSWER_LIMIT }))
    return {
      sent: answer.sent === true,
      handedOff: answer.handedOff === true,
      messageId: text(answer.messageId, LONGEST_ID),
    }
  }
}
