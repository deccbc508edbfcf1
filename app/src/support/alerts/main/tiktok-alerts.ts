import type { TikTokGiftCatalogEntry } from '../../../chat/tiktok/gift-pictures.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'

/** What the assistant itself reads of a TikTok LIVE, for alerts. */
export interface TikTokAlerts {
  /** The notices after a cursor, for one creator; a cursor below 0 asks for the present position alone. */
  notices(creatorId: string, after: number): { events: AlertEvent[]; cursor: number }
  /** The creator's gift list. */
  gifts(): Promise<readonly TikTokGiftCatalogEntry[]>
}

/** While nobody reads TikTok. */
export const noTikTokAlerts: TikTokAlerts = {
  notices: () => ({ events: [], cursor: 0 }),
  gifts: async () => [],
}

/** A gift list that can't be read costs pictures, never an alert. */
export function visibleGifts(tiktok: TikTokAlerts): Promise<readonly TikTokGiftCatalogEntry[]> {
  return tiktok.gifts().catch(() => [])
}
