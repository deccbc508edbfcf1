import { push, request } from '../../base/core/bridge-table.ts'
import type { TikTokGiftCatalogEntry } from './gift-pictures.ts'
import type { DirectGiftNotice } from './observations.ts'

/** Asks TikTok for its newest list before the gifts are answered. */
export interface GiftCatalogRefresh {
  /** Whose gifts are meant; those of somebody else are never asked for. */
  creatorId: string
  refresh: boolean
  /** Also when the last list is still fresh. */
  force: boolean
}

/** What the page shows of gifts now. */
export interface DirectGiftNews {
  creatorId: string
  notices: DirectGiftNotice[]
  /** What one gift of each name costs, as far as the gift list knows. It decides which gifts stay in sight. */
  prices: Readonly<Record<string, number>>
}

export const tiktokGiftsBridge = {
  tiktokGiftCatalog: request<[refresh?: GiftCatalogRefresh], TikTokGiftCatalogEntry[]>('alerts:tiktok-gifts'),
  onDirectTikTokGifts: push<DirectGiftNews>('tiktok:direct-gifts'),
}
