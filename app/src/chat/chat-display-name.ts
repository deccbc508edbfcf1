import type { ChatLine } from '../chat-readers/chat-message.ts'
import { isTikTokHandle } from '../chat-readers/chat-platforms.ts'

const LONGEST_NAME = 80

/**
 * A line from the creator's TikTok page as it is shown: under the viewer's nickname, with the handle as account name.
 * Any other line comes back as it is. Nicknames can be chosen freely, so whoever tells viewers apart or judges them uses
 * the line itself.
 */
export function chatDisplayMessage<Line extends ChatLine>(line: Line): Line {
  const { source, authorDisplayName, authorHandle, authorUsername } = line
  if (source !== 'direct-tiktok' || typeof authorDisplayName !== 'string') return line
  const authorName = authorDisplayName.replace(/[\p{Cc}\p{Cf}]/gu, '').trim()
  if (!authorName || authorName.length > LONGEST_NAME) return line
  const account = isTikTokHandle(authorHandle) ? authorHandle : authorUsername
  return { ...line, authorName, ...(account && { authorUsername: account }) }
}
