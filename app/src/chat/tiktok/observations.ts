/**
 * What is read of the creator's TikTok LIVE page. The page proves nothing: a name or handle keys what is shown and who
 * takes part, never an account, a right or a value. Only a completed gift's receipt carries coins.
 */

export const tiktokReaderStates = [
  'observing',
  'opening',
  'navigating',
  'recovering',
  'capture-stalled',
  'sign-in',
  'waiting-for-live',
  'live-wait-ended',
  'other-page',
  'capture-unavailable',
  'observer-failed',
  'page-unavailable',
  'stopped',
  'closed',
  'unavailable',
] as const

export type DirectTikTokReaderState = (typeof tiktokReaderStates)[number]

/** One line of chat, or one viewer who joined. */
export interface DirectTikTokChatRow {
  id: string
  identity: 'public-handle' | 'display-name'
  /** Empty when the page showed only a name. */
  authorHandle: string
  authorDisplayName: string
  message: string
  /** When it was read, also for a row that was shown again. */
  receivedAt: string
  /** When it was written, on a row that comes late and of which TikTok tells: it enters nothing that opened after it. */
  writtenAt?: string
  /** The same whenever the page shows this row: 16 to 64 hexadecimal digits. Rows that TikTok doesn't number have none. */
  rowKey?: string
  /** The same as well: 64 hexadecimal digits. */
  participationKey?: string
  /** Shown after a reload or a repair, and not live. */
  catchUp?: true
  eventKind?: 'arrival'
}

/** A gift as the page showed it. The quantity is that of the picture on the page, which grows during a streak. */
export interface DirectGiftNotice {
  giftName: string
  senderDisplayName?: string
  displayedQuantity: number
  /** Empty without a picture on TikTok's own image hosts. */
  imageUrl: string
  observedAt: string
  /** The same whenever the page shows this gift or streak: 64 hexadecimal digits. Without TikTok's own record there is none. */
  rowKey?: string
}

/** A subscription or a follow in the page's own words. */
export interface DirectSupportNotice {
  text: string
  observedAt: string
}

export interface DirectSupportNotices {
  giftNotices: DirectGiftNotice[]
  subscriptionNotices: DirectSupportNotice[]
  followNotices: DirectSupportNotice[]
}

/** One completed gift, of a streak its end. It is reported once, but whoever counts it keeps its key all the same. */
export interface DirectGiftReceipt {
  /** The room, the sender and the gift as TikTok numbers them, then the streak ("g…") or the message ("m…"). */
  id: string
  giftName?: string
  quantity: number
  /** Of the whole receipt; missing while its value is unknown. */
  coins?: number
  /** Both in milliseconds. */
  createdAt: number
  observedAt: number
}

/** How the newest gift was read. `reason` is one of the fixed words for a record that was refused. */
export interface GiftReceiptCapture {
  state: 'captured' | 'pending-streak' | 'native-unavailable' | 'native-rejected'
  reason: string
}

export interface DirectViewerDisplay {
  /** As the page writes it, such as "1.2K". */
  viewerDisplayText: string
  viewerDisplayAt: string
}

/** TikTok's figures after the end of a LIVE. */
export interface DirectPageSummary {
  checkedAt: string
  views?: number
  likes?: number
  gifts?: number
  coins?: number
  durationSeconds?: number
}

export type DirectReaderObservation =
  | { kind: 'chat' | 'arrival'; value: DirectTikTokChatRow }
  | { kind: 'viewer-display'; value: DirectViewerDisplay }
  | { kind: 'support-notices'; value: DirectSupportNotices }
  | { kind: 'earlier-gifts'; value: DirectGiftNotice[] }
  | { kind: 'gift-receipt'; value: DirectGiftReceipt }
  | { kind: 'gift-capture'; value: GiftReceiptCapture }
  | { kind: 'page-summary'; value: DirectPageSummary }

/** The count of viewers as the window shows it. */
export interface TikTokViewerReading {
  platform: 'tiktok'
  source: 'direct-tiktok'
  status: 'live' | 'unavailable'
  checkedAt?: string
  displayText?: string
  /** Read before a short interruption. */
  lastKnown?: true
}
