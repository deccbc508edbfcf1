import { type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import type { DirectTikTokAnalytics, DirectTikTokObservation } from '../../chat/tiktok/live-analytics.ts'
import type { PlatformStreams, StreamStatus } from '../stream-session/platform-streams.ts'

/** What a report counts, in the order in which it is shown. */
export const recapEventTypes = [
  'chat',
  'question',
  'moderation',
  'supporter',
  'raid',
  'connection',
  'clip',
  'marker',
  'giveaway',
] as const
export type RecapEventType = (typeof recapEventTypes)[number]

/** The platforms that a report tells apart. */
export const recapPlatforms = supportedSourcePlatforms

/** As reports name a platform. Any is counted, but only `recapPlatforms` by the minute. */
export function normalizePlatform(platform: string | undefined): string {
  return (platform ?? '').trim().toLowerCase()
}

/** Something that happened, offered to the open report. */
export interface RecapEvent {
  type: RecapEventType
  /** The platform's own name of it: follow, gift, raid … */
  eventType?: string
  platform?: string
  title?: string
  detail?: string
  /** Now, when it doesn't say. */
  occurredAt?: string
  /** The source's own id. What comes with one counts once. */
  referenceId?: string
  /** Only a digest of it is kept. */
  authorId?: string
  /** That digest, once it has taken the place of who it was. */
  chatter?: string
  /** How much support matters, roughly in cents. */
  worth?: number
  /** Who gave it, for the credits alone. */
  viewer?: Viewer
  giftName?: string
  giftQuantity?: number
  giftImageUrl?: string
  directTikTok?: DirectTikTokObservation
}

/** A video that the creator has tied to a moment. It stays where it is. */
export interface ClipFile {
  path: string
  name: string
  size: number
  modifiedAt: number
}

export interface RecapMoment extends RecapEvent {
  occurredAt: string
  clipFile?: ClipFile
}

export interface CollectionGap {
  startedAt: string
  endedAt: string
}

export const creditCategories = ['followers', 'subscriptions', 'gifts', 'donations', 'raids'] as const
export type CreditCategory = (typeof creditCategories)[number]

export interface CreditEntry {
  category: CreditCategory
  title: string
  platform: string
  reference: string
  /** Whom the title names. Earlier versions kept the title alone. */
  viewer?: Viewer
}

/** The final totals of a YouTube video. */
export interface RecapProviderSummary {
  videoId: string
  checkedAt: string
  status: 'available' | 'unavailable' | 'error'
  endedAt?: string
  views?: number
  likes?: number
  comments?: number
}

/** One reading of a platform's broadcast. */
export interface AudienceObservation {
  platform: PlatformId
  checkedAt: string
  status: StreamStatus
  source?: 'tikfinity'
  streamId?: string
  endedAt?: string
  startedAt?: string
  viewers?: number
  title?: string
  category?: string
}

export interface MinuteCounts {
  chat: number
  support: number
  raid: number
}

export interface GiftRow {
  platform: PlatformId
  name: string
  quantity: number
  events: number
  imageUrl?: string
}

/** A live time that the creator has entered. */
export interface LiveWindow {
  startedAt: string
  endedAt?: string
  source: 'manual'
}

export interface StreamAnalytics {
  version: 1
  directTikTok?: DirectTikTokAnalytics
  /** Empty when the report never counted by the minute. */
  collectedFrom: string
  audience?: AudienceObservation[]
  /** By whole minutes since the report's start. */
  minutes: Record<string, Partial<Record<PlatformId, MinuteCounts>>>
  gifts: GiftRow[]
  /** Digests, never who it was. */
  chatters: Partial<Record<PlatformId, string[]>>
  chattersCapped?: true
  live?: Partial<Record<PlatformId | 'all', LiveWindow>>
}

/** What one session leaves. */
export interface StreamRecap {
  id: string
  creatorId?: string
  name: string
  goal: string
  startedAt: string
  endedAt?: string
  lastCollectedAt?: string
  /** The app was closed while the report was open. */
  collectionPausedAt?: string
  collectionGaps?: CollectionGap[]
  platforms: string[]
  chatByPlatform: Record<string, number>
  /** Missing in reports from before it was counted. */
  eventsByPlatform?: Record<string, Partial<Record<RecapEventType, number>>>
  totals: Record<RecapEventType, number>
  moments: RecapMoment[]
  credits?: CreditEntry[]
  processedReferences: string[]
  analytics?: StreamAnalytics
  platformStates?: PlatformStreams
  providerSummaries?: RecapProviderSummary[]
  completionWarning?: string
}

export interface StoredRecaps {
  /** The one that collects, or waits for the app's next start. */
  active?: StreamRecap
  /** The newest first. */
  history: StreamRecap[]
}
