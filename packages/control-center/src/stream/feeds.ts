import { type ChatFeed, newChatFeed } from '../chat-feed.ts'
import type {
  Alert,
  ChannelPointsActivityItem,
  Iso,
  Millis,
  ObservedPlatform,
  Platform,
  RaidDestination,
} from '../contract.ts'
import { LiveRoom } from '../live-page/live-room.ts'
import type { ArcadeGameRound } from './arcade-round.ts'
import type { Round } from './giveaway-round.ts'

const KEPT_ROWS = 1000

export interface Stream {
  live: boolean
  viewers: number
  title: string
  category: string
  streamId: string
  startedAt?: Iso
  endedAt?: Iso
  chat: 'open' | 'ended' | 'unavailable'
}

interface Redeemed {
  redemption: ChannelPointsActivityItem
  alert: Alert
}

/** What happens on the creator's streams. All of it is gone after a restart. */
export interface Feeds {
  chat: Record<Platform, ChatFeed>
  streams: Record<ObservedPlatform, Stream>
  /** TikTok is read by the assistant itself, which says here that it sees the creator live. */
  tiktokLiveUntil: Millis
  /** The LIVE page that it reads. */
  room: LiveRoom
  alerts: Alert[]
  redeemed: Redeemed[]
  /** Alert rows that a reader has been given, by their ids. */
  delivered: Map<number, Iso>
  followers: Set<string>
  round?: Round
  arcade?: ArcadeGameRound | undefined
  twitchRaid?: { to: RaidDestination; startsAt: Millis }
  twitchRaidNews?: { status: 'updated' | 'partial' | 'failed'; at: Iso }
  kickRaid?: { before: RaidDestination | null; undoUntil: Millis }
  /** Viewers who used the command of the current points drop. */
  dropEntrants: Set<string>
}

export function newStream(): Stream {
  return {
    live: false,
    viewers: 0,
    title: 'Just getting started',
    category: 'Just Chatting',
    streamId: '',
    chat: 'open',
  }
}

export function newFeeds(): Feeds {
  return {
    chat: {
      twitch: newChatFeed(),
      kick: newChatFeed(),
      youtube: newChatFeed(),
      rumble: newChatFeed(),
      tiktok: newChatFeed(),
    },
    streams: { twitch: newStream(), kick: newStream(), youtube: newStream(), rumble: newStream() },
    tiktokLiveUntil: 0,
    room: new LiveRoom(),
    alerts: [],
    redeemed: [],
    delivered: new Map(),
    followers: new Set(),
    dropEntrants: new Set(),
  }
}

export function addAlert(feeds: Feeds, alert: Alert): void {
  feeds.alerts.push(alert)
  if (feeds.alerts.length > KEPT_ROWS) feeds.delivered.delete(feeds.alerts.shift()!.id)
}

export function addRedemption(feeds: Feeds, redeemed: Redeemed): void {
  feeds.redeemed.push(redeemed)
  if (feeds.redeemed.length > KEPT_ROWS) feeds.redeemed.shift()
}
