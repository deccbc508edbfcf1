import type { PlatformId } from './platforms.ts'

/** The part of a removal that decides what it removes. */
export interface Removal {
  platform: PlatformId
  /** One message, one viewer's messages (a ban or a time-out), or the whole chat. */
  kind: 'message' | 'user' | 'clear'
  messageId?: string
  authorId?: string
  occurredAt: string
}

/** What a removal looks at in a message. */
export interface RemovableMessage {
  id: string
  platform: string
  authorId?: string
  /** Names the account where a page tells no id: on TikTok. */
  authorHandle?: string
  publishedAt?: string
}

/** The account that wrote a message, as removals name it; empty when nobody knows. */
export function authorOf({ authorId, authorHandle }: Pick<RemovableMessage, 'authorId' | 'authorHandle'>): string {
  return authorId || authorHandle || ''
}

/** Whether a removal that a platform confirmed takes this message away. */
export function chatRemovedBy(event: Removal, message: RemovableMessage): boolean {
  if (event.platform !== message.platform) return false
  if (event.kind === 'message') return Boolean(event.messageId) && event.messageId === message.id
  // A time that doesn't parse is NaN, which is never before anything.
  const published = Date.parse(message.publishedAt ?? '')
  if (!(published <= Date.parse(event.occurredAt))) return false
  return event.kind === 'clear' || (Boolean(event.authorId) && event.authorId === authorOf(message))
}
