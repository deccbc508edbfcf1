import type { PlatformId } from '../../base/core/platforms.ts'
import type { ChatReaderHealth } from '../../base/core/status.ts'
import { readerSentences } from './reader-sentences.ts'

/** The control of each platform on the hosted connection page. */
export const connectionControls: Readonly<Record<PlatformId, string>> = {
  twitch: '#refreshTwitch',
  kick: '#refreshKick',
  youtube: '#refreshYouTube',
  rumble: '#rumbleKey',
  tiktok: '#refreshTikTok',
}

export interface ReconnectInput {
  /** The platform's reader is running. */
  active: boolean
  /** A stream session is running in the main window. */
  sessionActive: boolean
  health?: ChatReaderHealth
}

/**
 * The control that a platform's chat button leads to while its reader waits for new access, else nothing. The reader
 * keeps running meanwhile, so chat comes back by itself.
 */
export function chatReaderReconnectFocus(
  platform: PlatformId,
  { active, sessionActive, health }: ReconnectInput,
): string | undefined {
  if (!sessionActive || !active || health?.state !== 'unavailable') return undefined
  if (health.detail === readerSentences.notConnected) return undefined
  return health.detail.includes('Connection Center') ? connectionControls[platform] : undefined
}
