import { isRecord } from '../../core/normalize.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'
import { type DeliveryProgress, normalizeDeliveryProgress } from '../chat-checkpoint-policy.ts'

/** How far a platform's chat was delivered: a part of the saved record, changed in place and saved with it. */
export function openProgress(saved: SavedSettings, platform: PlatformId): DeliveryProgress {
  if (!isRecord(saved.chatDeliveryCheckpoints)) saved.chatDeliveryCheckpoints = {}
  const progress = normalizeDeliveryProgress(saved.chatDeliveryCheckpoints[platform])
  saved.chatDeliveryCheckpoints[platform] = progress
  return progress
}

export function forgetProgress(saved: SavedSettings | undefined, platform: PlatformId): void {
  if (isRecord(saved?.chatDeliveryCheckpoints)) delete saved.chatDeliveryCheckpoints[platform]
}
