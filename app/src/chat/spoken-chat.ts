import type { TavrinChatMessage } from '../chat-readers/chat-message.ts'
import type { ModerationSettings } from '../core/service-contract.ts'
import { moderationReasons } from './moderation-reasons.ts'

/** What TikTok writes when a viewer arrives. */
const ARRIVAL = '[QIV_VIEWER_JOIN]'

/** Whether a line of chat is something said to everybody: no command, no arrival, and nothing that moderation holds. */
export function isSpokenChat(line: TavrinChatMessage, moderation: Partial<ModerationSettings> | undefined): boolean {
  const { message, automationCommand } = line
  if (message === ARRIVAL || automationCommand || message.trimStart().startsWith('!')) return false
  return moderationReasons(line, moderation).length === 0
}
