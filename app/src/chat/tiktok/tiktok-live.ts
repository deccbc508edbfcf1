import type { Listeners } from '../../base/core/listeners.ts'
import type { UnknownRecord } from '../../base/core/normalize.ts'
import type { DirectEvent } from '../../base/core/service-contract.ts'
import type {
  DirectGiftNotice,
  DirectGiftReceipt,
  DirectPageSummary,
  DirectSupportNotices,
  DirectTikTokChatRow,
  GiftReceiptCapture,
  TikTokViewerReading,
} from './observations.ts'

/** Whose page is read, and which opening of it. Work that waits compares `epoch` and drops what comes too late. */
export interface TikTokScope {
  creatorId: string
  /** Without "@", as the creator typed it. */
  handle: string
  /** Rises whenever the creator stops TikTok, changes the channel or forgets the sign-in. */
  revision: number
  /** Rises with every change of the reader's state, and so with every reload. */
  generation: number
  /** The page is being read, and nobody is changing that. */
  connected: boolean
}

/** A row of chat that takes part in games and giveaways, on its way to the service. */
export interface SubmittedRow {
  event: DirectEvent
  /** What the service says to it. */
  answer: Promise<UnknownRecord>
  /** It was caught up: its outcome is recorded, but not announced. */
  quiet: boolean
}

/** The answer to a request for TikTok's list of gifts, as the page's own list has it. */
export type TikTokGiftList = { ok: true; gifts: unknown } | { ok: false; code: string }

/**
 * What Direct TikTok tells the features that take part. Chat itself reaches them with every other platform's
 * (`chat.listen`); here is what only TikTok has. Each piece of news is told once, and a listener is never waited for.
 */
export interface TikTokLive {
  /** New rows of chat, also those that were caught up. */
  readonly lines: Listeners<DirectTikTokChatRow>
  readonly joins: Listeners<DirectTikTokChatRow>
  /** What the page shows of gifts, subscriptions and follows: for alerts and thanks, never for counting. */
  readonly notices: Listeners<DirectSupportNotices>
  /**
   * Gifts that the page still shows from before it was read, as after a crash, with the time when they were sent. Those
   * on a page that is opened again come again.
   */
  readonly earlierGifts: Listeners<readonly DirectGiftNotice[]>
  /** Completed gifts. Whoever counts them listens to `completed` of `tiktok-gifts`, which tells each once. */
  readonly receipts: Listeners<DirectGiftReceipt>
  readonly captures: Listeners<GiftReceiptCapture>
  readonly viewers: Listeners<TikTokViewerReading>
  readonly summaries: Listeners<DirectPageSummary>
  readonly submitted: Listeners<SubmittedRow>
  /** The page began to be read, or is no longer read. */
  readonly reading: Listeners<boolean>
  /** Direct TikTok has started for this creator. */
  readonly started: Listeners<string>

  scope(): TikTokScope
  viewersNow(): TikTokViewerReading
  /** Whether the creator is live, as their page shows it. */
  liveNow(): 'live' | 'offline' | 'unavailable'
  /** The creator's LIVE begins now: looks for it at once, and waits for it anew. */
  lookForLive(): void
  /** Asks the creator's page for TikTok's present gifts. */
  giftList(): Promise<TikTokGiftList>
}
