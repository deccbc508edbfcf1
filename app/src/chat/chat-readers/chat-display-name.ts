import { visibleText } from '../../base/core/normalize.ts'
import { isSeen } from '../chat-rules/is-seen.ts'
import { unnamedViewer } from '../chat-rules/sender-names.ts'
import type { ChatLine } from './chat-message.ts'
import { isTikTokHandle } from './chat-platforms.ts'

const LONGEST_NAME = 80

export type Named = Pick<ChatLine, 'source' | 'authorName' | 'authorUsername' | 'authorDisplayName'>

/** The nickname that a viewer chose on TikTok, when it can be shown. */
function nicknameOf({ source, authorDisplayName }: Named): string {
  if (source !== 'direct-tiktok' || typeof authorDisplayName !== 'string') return ''
  const nickname = visibleText(authorDisplayName).trim()
  return nickname.length <= LONGEST_NAME && isSeen(nickname) ? nickname : ''
}

/**
 * The name under which people see whoever wrote a line: on the creator's TikTok page their nickname, and the account's
 * where nothing is seen of their own. It can be chosen freely, so whoever tells viewers apart or judges them uses the
 * line itself.
 */
export function shownName(line: Named): string {
  return nicknameOf(line) || ([line.authorName, line.authorUsername ?? ''].find(isSeen) ?? unnamedViewer)
}

/** A line as people see it: under its `shownName`, with a TikTok viewer's handle as account name. */
export function chatDisplayMessage<Line extends ChatLine>(line: Line): Line {
  const { authorHandle, authorUsername } = line
  const authorName = shownName(line)
  const nickname = nicknameOf(line)
  if (authorName === line.authorName && !nickname) return line
  const account = nickname && isTikTokHandle(authorHandle) ? authorHandle : authorUsername
  return { ...line, authorName, ...(account && { authorUsername: account }) }
}
