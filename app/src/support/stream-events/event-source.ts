import { isPlatform, platformNames } from '@qiv/events/platforms'
import { capitalized } from '../../base/core/capitalized.ts'

/** "Twitch", "Follow". Shops, tests and TikTok's notices write both in lower case. */
export function eventSource({ platform = '', eventType = '' }: { platform?: string; eventType?: string }): string[] {
  const named = isPlatform(platform) ? platformNames[platform] : platform
  return [named, eventType].filter(Boolean).map(capitalized)
}
