import type { ChatLine } from '../chat-readers/chat-message.ts'
import { isTikTokHandle } from '../chat-readers/chat-platforms.ts'
import type { DirectTikTokChatRow } from '../tiktok/observations.ts'

/**
 * The line of chat that a row becomes. It never has an account id or roles, whatever the row holds: anybody can take a
 * moderator's name on the page.
 */
export function directChatDisplay(row: DirectTikTokChatRow): ChatLine | undefined {
  const { id, identity, authorHandle, authorDisplayName, message, receivedAt, writtenAt, catchUp } = row
  const named = identity === 'public-handle' && isTikTokHandle(authorHandle)
  const authorName = named ? authorHandle : identity === 'display-name' ? authorDisplayName : ''
  if (!authorName || !message || Number.isNaN(Date.parse(receivedAt))) return undefined
  return {
    id,
    platform: 'tiktok',
    source: 'direct-tiktok',
    authorName,
    ...(named && { authorHandle }),
    authorDisplayName,
    message,
    publishedAt: writtenAt ?? receivedAt,
    identityVerified: false,
    automationAllowed: false,
    ...(catchUp === true && { catchUp }),
  }
}
