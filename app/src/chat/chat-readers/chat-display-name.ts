import { isSeen, shownName } from '../chat-rules/shown-name.ts'
import type { ChatLine } from './chat-message.ts'
import { isTikTokHandle } from './chat-platforms.ts'

const LONGEST_NAME = 80

/** The nickname that a viewer chose on TikTok, when it can be shown. */
function nicknameOf({ source, authorDisplayName }: ChatLine): string {
  if (source !== 'direct-tiktok' || typeof authorDisplayName !== 'string') return ''
  const nickname = authorDisplayName.replace(/[\p{Cc}\p{Cf}]/gu, '').trim()
  return nickname.length <= LONGEST_NAME && isSeen(nickname) ? nickname : ''
}

/**
 * A line as the creator sees it: from their TikTok page under the viewer's nickname, with the handle as account name, and
 * never without a name. Nicknames can be chosen freely, so whoever tells viewers apart or judges them uses the line
 * itself.
 */
export function chatDisplayMessage<Line extends ChatLine>(line: Line): Line {
  const { authorHandle, authorUsername } = line
  const nickname = nicknameOf(line)
  const authorName = nickname || shownName(line)
  if (authorName === line.authorName && !nickname) return line
  const account = nickname && isTikTokHandle(authorHandle) ? authorHandle : authorUsername
  return { ...line, authorName, ...(account && { authorUsername: account }) }
}
