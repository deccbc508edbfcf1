import { isRecord } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import { type DeliveryProgress, normalizeDeliveryProgress } from '../chat-checkpoint-policy.ts'

/** How far a platform's chat was delivered: a part of the saved record, changed in place and saved with it. */
export function openProgress(saved: SavedSettings, platform: PlatformId): DeliveryProgress {
  if (!isRecord(saved.chatDeliveryCheckpoints)) saved.chatDeliveryCheckpoints = {}
  const progress = normalizeDeliveryProgress(saved.chatDeliveryCheckpoints[platform])
  saved.chatDeliveryCheckpoints[platform] = progress
  return progress
}

/**
 * A stopped reader begins anew with the chat of the moment. Some platforms then show their last lines once more, so the
 * ids of those that were delivered stay.
 */
export function endProgress(saved: SavedSettings | undefined, platform: PlatformId): void {
  if (!isRecord(saved?.chatDeliveryCheckpoints)) return
  const { acknowledgedMessageIds } = normalizeDeliveryProgress(saved.chatDeliveryCheckpoints[platform])
  if (acknowledgedMessageIds.length > 0) saved.chatDeliveryCheckpoints[platform] = { acknowledgedMessageIds }
  else delete saved.chatDeliveryCheckpoints[platform]
}
