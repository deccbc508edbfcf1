import type { ChatLine } from './chat-message.ts'

/**
 * When a line was written, by the service's time; empty when nobody knows. What stands on TikTok's page was dated by this
 * computer.
 */
export function writtenAt(
  { publishedAt = '', source }: Pick<ChatLine, 'publishedAt' | 'source'>,
  serviceClock: { now(): number },
): string {
  const written = Date.parse(publishedAt) + (source === 'direct-tiktok' ? serviceClock.now() - Date.now() : 0)
  return Number.isNaN(written) ? '' : new Date(written).toISOString()
}
