/**
 * What the assistant and its hosted service say to each other: the records, and every call with its request and
 * answer. The client (`main/`) and the control center for one machine are both built from this file, so a change here
 * changes both sides.
 *
 * Times are ISO text in UTC with milliseconds (`Iso`) or epoch milliseconds (`Millis`). A record that arrives is only
 * trusted after its `normalize…` function; these types say what a well-behaved service sends.
 */

import type { PlatformId as Platform } from './platforms.ts'

/** The platforms by id, and their names as feeds and sentences write them. */
export { platformNames as PLATFORM_NAMES, supportedSourcePlatforms as PLATFORMS } from './platforms.ts'
export type { Platform }

export type Iso = string
export type Millis = number

export const MODULE_IDS = [
  'queue',
  'poll',
  'giveaways',
  'alerts',
  'rewards',
  'chat',
  'subathon',
  'sponsors',
  'countdown',
  'banner',
  'goal',
  'charity',
  'supporters',
  'credit',
  'credits',
  'tavrins',
  'pointgames',
  'crowdrace',
] as const
export type ModuleId = (typeof MODULE_IDS)[number]

/** Calls whose path has no leading "/" lie under this one and need the device key. */
export const DEVICE_API = '/api/tavrin-device/'

export const SESSION_COOKIE = 'wisto_session'

/** Where the control center for one machine listens unless it is told otherwise. */
export const LOCAL_CONTROL_CENTER = 'https://127.0.0.1:17850'

export const HOSTED_PAGES = {
  dashboard: '/dashboard/creators',
  account: '/account',
  streamDetails: '/workspace/stream-details',
  setup: '/workspace/setup',
  signIn: '/signin',
  approve: '/approve',
  terms: '/terms',
  /** Leads to the makers' chat community. */
  community: '/community',
  /** Leads to Club, where creators post to those who follow them. */
  club: '/club',
  features: '/features',
  download: '/download',
} as const

/** Sentences that both sides know by heart: the service answers them, or the client says them in its place. */
export const SERVICE_SENTENCES = {
  failed: 'QIV Tavrin request failed.',
  unavailable: 'The QIV service is temporarily unavailable. Your account connection is saved.',
  notPaired: 'QIV Tavrin is not paired.',
  wrongPairingCode: 'That pairing code is wrong or has expired. Create a new code in your creator profile.',
  approvalExpired: 'This approval has expired. Choose Sign In and Connect This Computer again.',
  approvalRefused: 'The connection was not approved in your browser.',
  tooManyComputers:
    'This creator already has five connected computers. Remove an old computer under Computers & Team, then try again.',
} as const

export interface ServiceFailure {
  /** One plain sentence for the creator, shown as it stands. */
  error: string
  code?: string
  retryAfterMillis?: number
}

type Empty = Record<string, never>

// ---- Account and connection

export const HEALTH_STATES = [
  'ready',
  'ready_when_live',
  'missing',
  'reconnect_needed',
  'server_setup_missing',
  'authorization_missing',
  'permission_missing',
  'permissions_missing',
  'limited',
  'requires_local_bridge',
  'not_configured',
  'read_only',
  'api_key',
  'unsupported',
  'not_implemented',
  'compatibility_required',
] as const
export type HealthState = (typeof HEALTH_STATES)[number]

export interface Health {
  authorization: HealthState
  chat: HealthState
  replies: HealthState
  deleteMessages: HealthState
  timeoutBan: HealthState
  liveDetection: HealthState
  /** New with every new grant, so a change means that the creator has just reconnected. */
  authorizationExpiresAt?: Iso
}

export interface Message {
  id: string
  title: string
  body: string
  tone: 'info' | 'warning'
  action: '' | 'connections' | 'account'
}

/** What moderators do to speech. The same record rides on the check-in, on chat pages and on the alert feed. */
export interface TeamControl {
  /** Each rise skips one spoken message. */
  speechSkip: number
  /** 0 while speech isn't paused. */
  speechPausedUntil: Millis
  /** Rises with every moderator action; of two records the one with the higher version holds. */
  version: number
}

export interface WidgetModulePreference {
  id: ModuleId
  enabled: boolean
  revision: string
  changedAt: Iso | null
}

export interface CheckIn {
  connectedPlatforms: Platform[]
  livePlatforms: Platform[]
  /** A platform that isn't linked has no entry. */
  platformHealth: Partial<Record<Platform, Health>>
  discordConfigured: boolean
  overlayConfigured: boolean
  modules: WidgetModulePreference[]
  teamControl: TeamControl
  serviceMessages: Message[]
  tavrinName: string
  tavrinProfile: Profile
}

export interface Approval {
  status: 'approved'
  sessionId: string
  expiresAt: Millis
  account: { displayName: string }
  device: { token: string; creatorId: string; name: string }
}

export interface AccountState {
  serviceAdministrator: boolean
  serviceAdministratorRole: 'owner' | 'staff' | ''
  desktop: { minimumSupportedVersion: string; upgradeRequired: boolean }
}

// ---- Profile

export interface PlatformVoice {
  voiceName: string
  voiceRate: number
  voicePitch: number
}

export interface ModerationSettings {
  mode: 'off' | 'recommend' | 'automatic'
  blockLinks: boolean
  filterRepeatedCharacters: boolean
  filterExcessiveCaps: boolean
  filterBlockedWords: boolean
  /** Lower-case names without "@". */
  trustedUsers: string[]
  blockedWords: string[]
  customBlockedWords: string[]
}

export interface VoiceDialectRule {
  heardPhrase: string
  intendedPhrase: string
  enabled?: boolean
}

export interface Profile extends PlatformVoice {
  platformVoices: Partial<Record<Platform, PlatformVoice>>
  chatReaderEnabled: boolean
  readAllChat: boolean
  rememberChat: boolean
  chatRetentionDays: 1 | 7 | 30 | 90
  chatCooldownSeconds: number
  chatMaxLength: number
  moderation: ModerationSettings
  personality: string
  wakePhrase?: string
  dialectRules?: VoiceDialectRule[]
}

// ---- Chat

export type ChatRole = 'broadcaster' | 'owner' | 'moderator' | 'vip' | 'subscriber'

export interface Emote {
  start: number
  end: number
  name: string
  imageUrl: string
}

export interface ChatMessage {
  id: string
  authorId: string
  authorName: string
  /** The login, where the platform tells it apart from the name. */
  authorUsername?: string
  /** Kick only. */
  channelSlug?: string
  roles: ChatRole[]
  message: string
  /** A "/me" line. */
  action?: boolean
  speechText?: string
  messageShortened?: boolean
  emoteCount?: number
  emotes?: Emote[]
  publishedAt: Iso
  reply?: { messageId: string; authorName: string; message: string }
  automationCommand?: boolean
  giveawayEntry?: boolean
  giveawayClaim?: boolean
  /** The winner's `displayName`, on the line that claimed. */
  giveawayWinner?: string
}

interface Removal {
  id: string
  platform: Platform
  occurredAt: Iso
}

export type ChatRemoval =
  | (Removal & { kind: 'message'; messageId: string })
  /** Whoever never wrote is known by name alone. `forGood`: a ban. A time-out, which ends by itself, comes without. */
  | (Removal & { kind: 'user'; authorId: string; authorName?: string; authorUsername?: string; forGood?: boolean })
  | (Removal & { kind: 'clear' })

export interface ChatPage {
  /** At most 100, oldest first. */
  messages: ChatMessage[]
  moderationEvents: ChatRemoval[]
  nextPageToken: string
  profile: Profile
  pollingIntervalMillis?: number
  teamControl: TeamControl
  /** New with every start of the service. */
  serverInstanceId: string
  /** Rises when lines were lost before anyone read them. */
  gapVersion: number
  /** When another reader last asked, from which this one took over. */
  readBefore?: Millis
}

// ---- Alerts

export const SUPPORT_KINDS = [
  'subscription',
  'renewal',
  'gifted-subscription',
  'membership',
  'gifted-membership',
  'bits',
  'kicks',
  'super-chat',
  'super-sticker',
  'rant',
  'gift',
] as const
export type SupportKind = (typeof SUPPORT_KINDS)[number]

export interface Support {
  kind: SupportKind
  units: number
  /** Of the whole event, not of one gift. */
  coins?: number
  tier?: 1 | 2 | 3
  valueCents?: number
  currency?: string
}

export interface RewardGame {
  kind: 'wheel' | 'points_drop'
  labels: string[]
  selectedIndex: number
}

export interface ArcadeGame {
  gameId: string
  roundId: string
  title: string
  entrants: number
  placements: { place: number; name: string }[]
}

export interface Alert {
  id: number
  /** A platform's name as in `PLATFORM_NAMES`, "QIV Control" for the service's own rows, or a shop's id. */
  platform: string
  eventType: string
  title: string
  message: string
  createdAt: Iso
  senderName?: string
  senderUsername?: string
  profileImageUrl?: string
  channelUrl?: string
  giftName?: string
  giftQuantity?: number
  /** Of one gift. */
  giftCoins?: number
  /** On a "Channel Points" row the reward's id. */
  giftId?: string
  giftImageUrl?: string
  support?: Support
  /** On a purchase. A shop may report one order several times. */
  orderId?: string
  /** Only on "QIV Control" rows, as `arcadeGame`. */
  rewardGame?: RewardGame
  arcadeGame?: ArcadeGame
}

export interface AlertTrigger {
  id: string
  platform: string
  eventType: string
  detail: string
  sound: 'chime'
  graphicStyle: 'classic'
}

export type ChannelPointProvider = 'twitch' | 'kick'
export type ChannelPointSound = 'silent' | 'gentle' | 'chime' | 'celebrate' | 'pulse'
export type ChannelPointLook = 'classic' | 'neon' | 'glass' | 'spotlight'

export interface ChannelPointAlertSetting {
  provider: ChannelPointProvider
  rewardId: string
  rewardTitle: string
  enabled: boolean
  /** With {viewer}, {reward} and {cost}. */
  template: string
  readAloud: boolean
  sound: ChannelPointSound
  graphicStyle: ChannelPointLook
  imageUrl: string
}

export interface ChannelPointsActivityItem {
  seq: number
  platform: 'Twitch' | 'Kick'
  title: string
  message: string
  createdAt: Iso
  readAloud: boolean
  viewer: string
  viewerLogin: string
  viewerId: string
  rewardId: string
  rewardTitle: string
}

export interface PointDropEntry {
  command: string
  entryCost: number
  serverNow: Millis
  closesAt: Millis
}

export interface Standings {
  /** YYYY-MM */
  month: string
  rows: { viewer: string; platform: string; rank: number; score: number }[]
}

export interface ArcadeRound {
  gameId: 'pointdrop' | 'crowdrace'
  label: string
  command: string
  status: 'open' | 'closing'
  closesAt: Millis
  serverNow: Millis
  entrants: number
  drawn: { name: string; platform?: Platform }[]
  more: number
}

export interface FreeGiveawayReveal {
  id: string
  winner: string
  entrants: string[]
  eligibleCount: number
  createdAt: Millis
  celebration: boolean
  prizeName: string
}

export interface AlertFeed {
  /** Those above `after`, oldest first, at most 100. */
  events: Alert[]
  /** The last id looked at; never below the `after` it was asked with. */
  cursor: number
  recentEvents?: Alert[]
  settings: {
    tavrinShoutoutsEnabled: boolean
    individualAlerts: AlertTrigger[]
    channelPointAlerts: ChannelPointAlertSetting[]
  }
  modules: WidgetModulePreference[]
  teamControl: TeamControl
  channelPoints?: { cursor: number; items: ChannelPointsActivityItem[] }
  pointDropEntry?: PointDropEntry
  standings?: Standings
  /** `viewer`: whom the message is about. */
  pointGameNotices?: { id: string; message: string; viewer?: string; platform?: Platform }[]
  arcadeRound?: ArcadeRound | null
  freeEntryReveals?: FreeGiveawayReveal[]
}

export interface AlertFeedRequest {
  after: number
  initialize: boolean
  recentSupport?: true
  /** Without it redemptions come among `events`, as the overlay pages want them. */
  channelPointsActivity?: true
  channelPointsAfter?: number
}

export interface DeliveryTrail {
  id: string
  type: string
  platform: string
  occurredAt: Iso
  state: 'needs_attention' | 'delivered' | 'received' | 'skipped'
  deliveries: {
    action: string
    status: 'pending' | 'delivered' | 'failed' | 'skipped'
    detail: string
    updatedAt: Iso
  }[]
}

// ---- Rewards and shops

export interface CatalogReward {
  id: string
  title: string
  cost: number
  enabled: boolean
  paused: boolean
  image?: string
}

export interface RewardCatalog {
  provider: ChannelPointProvider
  state: 'available' | 'not_connected' | 'missing_permission' | 'unavailable'
  detail: string
  rewards: CatalogReward[]
  liveExecutionEnabled: false
}

export interface RewardMapping {
  provider: ChannelPointProvider
  rewardId: string
  action: 'alert' | 'speech'
  text: string
  enabled: boolean
}

export const SHOP_IDS = ['shopify', 'woocommerce', 'fourthwall', 'spring', 'printful'] as const
export type ShopId = (typeof SHOP_IDS)[number]

export interface ShopConnection {
  id: string
  name: string
  provider: ShopId
  enabled: boolean
  /** Fourthwall connects in two steps; this is true between them. */
  awaitingSecret: boolean
  webhookUrl: string
  storeHost: string
}

export interface Shops {
  providers: { id: ShopId; name: string; detail: string; mode: 'signed-webhook' }[]
  connections: ShopConnection[]
}

/** Unused texts are sent empty. The secret never comes back. */
export interface ShopConnectRequest {
  provider: ShopId
  name: string
  url: string
  shopId: string
  secret: string
}

// ---- Support, giveaways, games

export type SupportConsumer = 'goal-set' | 'subscription-goal'

export interface SupportEvent {
  id: number
  platform: Platform
  support: Support
}

export interface SupportBatch {
  consumer?: SupportConsumer
  cursor: number
  events: SupportEvent[]
  hasMore: boolean
}

export interface SupportRequest {
  asyncRefresh: true
  initialize?: true
  after?: number
  consumer?: SupportConsumer
}

export interface Giveaway {
  id: string
  prizeName: string
  keyword: string
  entryMode: 'chat' | 'manual'
  status: 'collecting' | 'paused' | 'closed'
  maximumWins: number
  claimSeconds: number
  spinDurationSeconds: number
  autoReroll: boolean
  recoveryRequired: boolean
}

/**
 * Whose a name is: the platform, ":" and the account's id there, on TikTok its handle. Services that tell it take whoever is
 * banned or timed out off the wheel. They can enter anew.
 */
export type EntrantAccount = string

export interface LatestDraw {
  id: number
  displayName: string
  account?: EntrantAccount
  claimOpensAt: Iso
  claimDeadline: Iso
  outcome: 'pending' | 'claimed' | 'expired'
  claimedAt: Iso | null
}

export interface GiveawayServiceState {
  giveaway: Giveaway | null
  latestDraw: LatestDraw | null
  /** `slices` holds a name an entry, so one viewer may stand in it more than once; `accounts` is as long. */
  openWheel: { slices: string[]; accounts?: EntrantAccount[]; hiddenNames: number } | null
  drawSlices: number
}

export interface GiveawayDrawResult {
  winner: { displayName: string; account?: EntrantAccount }
  wheelEntrants: string[]
  wheelAccounts?: EntrantAccount[]
  /** The last one is this draw. */
  draws: { id: number; giveawayId: string; claimOpensAt: Iso; claimDeadline: Iso }[]
  claimless: boolean
  resumeAfterSpin: boolean
  giveaway: Giveaway
}

export interface GiveawayStartRequest {
  prizeName: string
  keyword: string
  useSavedSetup: true
  maximumWins?: number
  claimSeconds?: 15 | 30 | 45 | 60
  spinDurationSeconds?: 6 | 10 | 15 | 20
}

export interface Claim {
  eventId: string
  drawId: number
  winner: string
  opensAt: Iso
  deadline: Iso
  claimedAt: Iso
}

/** A TikTok chat line, which only the assistant can read. */
export interface DirectEvent {
  /** "direct:" and 64 hex digits. */
  id: string
  platform: 'tiktok'
  source: 'direct-tiktok'
  /** The handle in lower case, as `authorUsername`. */
  authorName: string
  authorUsername: string
  message: string
  occurredAt: Iso
}

export const GAME_STATUSES = [
  'game-output-queued',
  'drop-entered',
  'drop-already-entered',
  'game-already-processed',
  'command-conflict',
  'game-paused',
  'entry-closed',
  'game-cooldown',
  'balance-required',
  'game-rejected',
  'games-disabled',
] as const
export type GameStatus = (typeof GAME_STATUSES)[number]

export interface AutomationOutput {
  id: string
  claimToken: string
  action: 'alert' | 'speech'
  text: string
  status: 'claimed'
  expiresAt: Millis
}

// ---- Stream, raids, charity

export type ObservedPlatform = Exclude<Platform, 'tiktok'>

export interface StreamObservation {
  platform: ObservedPlatform
  status: 'live' | 'offline' | 'unavailable' | 'error'
  checkedAt: Iso
  /** On YouTube the video's id. Always there while live. */
  streamId?: string
  startedAt?: Iso
  endedAt?: Iso
  viewers?: number
  title?: string
  category?: string
  /** The reading is held over from an earlier one. */
  lastKnown?: true
}

export interface FinalObservation extends StreamObservation {
  videoStatistics: { views: number; likes: number; comments: number }
}

export interface RumbleInsights {
  sampledAt: Iso
  streams: { live: boolean; viewerCount: number }[]
}

export interface RaidDestination {
  platform: 'twitch' | 'kick'
  destinationName: string
  destinationLogin: string
}

export interface RaidStatus {
  twitch: {
    connected: boolean
    login: string
    displayName: string
    live: boolean
    hasRaidScope: boolean
    needsReconnect: boolean
    destination: RaidDestination | null
    discord: { status: 'updated' | 'partial' | 'failed'; at: Iso } | null
  }
  kick: {
    connected: boolean
    displayName: string
    live: boolean
    undoAvailable: boolean
    undoUntil: Iso | null
    destination: RaidDestination | null
  }
}

export interface RaidSettings {
  incomingRaidShoutoutsEnabled: boolean
  incomingRaidMinimumViewers: number
  incomingRaidTemplate: string
  /** True after the first save. */
  incomingRaidAfterAlert: boolean
  kickConnected: boolean
  kickRaidStatus?: { detail: string }
}

export type RaidSettingsRequest =
  | { operation: 'load' }
  | ({ operation: 'save' } & Pick<
      RaidSettings,
      'incomingRaidShoutoutsEnabled' | 'incomingRaidMinimumViewers' | 'incomingRaidTemplate'
    >)

export interface KickRaidConfirmation {
  operation: 'confirm-kick'
  requestId: string
  handle: string
  viewers: string
}

export interface CharityCampaign {
  status: 'fresh' | 'stale' | 'unavailable'
  message: string
  name?: string
  raised?: number
  target?: number
  currency?: string
  updatedAt?: Millis
}

// ---- Assistant, updates, public lists

export interface HelpAnswer {
  answered: boolean
  response: string
  spoken?: string
  source?: string
  featureId?: string
  walkthrough?: { id: string; title: string; steps: string[] }
  /** `href` lies on the service's own origin. */
  nextAction?: { href: string; label: string; desktopTask?: string }
}

export interface ReleaseArtifact {
  downloadUrl: string
  sha256: string
  size: number
}

export interface Release extends ReleaseArtifact {
  version: string
  channel: 'stable' | 'beta'
  stableVersion: string
  releaseNotes: string
  artifacts: { win32: ReleaseArtifact; darwin?: ReleaseArtifact; linux?: ReleaseArtifact }
}

export interface OwnerChatRequest {
  model: string
  stream: false
  think: false
  keep_alive: string | number
  /** The JSON schema that the answer's text follows. */
  format: Record<string, unknown>
  options: Record<string, unknown>
  messages: { role: 'system' | 'user'; content: string }[]
}

export interface OwnerChatAnswer {
  done: true
  done_reason: 'stop'
  message: { content: string }
}

export interface ReviewedBundles {
  version: number
  entries: {
    path: string
    actor: string
    /** YYYY-MM-DD */
    reviewedAt: string
    host: string
  }[]
}

// ---- The calls

interface Call<Request, Answer> {
  request: Request
  answer: Answer
}

interface ReaderRequest {
  /** A random id that the computer keeps. */
  readerId: string
}

export type RespondingPlatform = 'twitch' | 'kick' | 'youtube'

type ReaderStarts = { [P in 'twitch' | 'kick' as `chat/${P}/start`]: Call<ReaderRequest, Empty> }
type ReaderPolls = {
  [P in ObservedPlatform as `chat/${P}/poll`]: Call<ReaderRequest & { pageToken: string }, ChatPage>
}
type ReaderStops = { [P in Platform as `chat/${P}/stop`]: Call<ReaderRequest, Empty> }

/**
 * Every call by its path. It is a POST unless the key begins with another method; the request of a GET or DELETE
 * travels in the query. A path without a leading "/" lies under `DEVICE_API`.
 */
export interface ServiceCalls extends ReaderStarts, ReaderPolls, ReaderStops {
  '/api/bridge/pair': Call<{ code: string; deviceName: string }, { creatorId: string; deviceToken: string }>
  '/api/desktop-auth/start': Call<
    Empty,
    { requestId: string; secret: string; expiresAt: Millis; verificationUrl: string }
  >
  '/api/desktop-auth/status': Call<{ requestId: string; secret: string }, { status: 'pending' } | Approval>
  '/api/bridge/heartbeat': Call<
    { confirmedLive?: [] | ['tiktok']; confirmedLiveHandles?: { tiktok?: string } },
    CheckIn
  >
  account: Call<{ desktopVersion: string }, AccountState>
  logout: Call<Empty, Empty>
  diagnostics: Call<Empty, { checkedAt: Iso; service: string; platformHealth: CheckIn['platformHealth'] }>

  'chat/enable': Call<Empty, { profile: Profile }>
  'chat/respond': Call<
    { platform: RespondingPlatform; message: string; replyToMessageId: string },
    { sent: boolean; handedOff?: boolean; messageId?: string }
  >
  'GET chat/original': Call<{ platform: RespondingPlatform | 'tiktok' }, { url?: string; detail: string }>
  'chat-follower': Call<{ authorId: string }, { follower: boolean | null }>
  'chat-bots': Call<Empty, { accounts: string[] }>
  'moderation/action': Call<
    {
      platform: Platform
      action: 'warn' | 'delete' | 'timeout' | 'ban'
      messageId: string
      authorId: string
      authorName: string
      reason: string
      manual: boolean
    },
    { acted: boolean; message: string; moderation?: ChatRemoval }
  >
  'chat-commands/fill': Call<
    { command: 'sponsors' | 'charity'; response: string; previous: string; replaceCustom: boolean },
    { message: string; response: string }
  >

  'chat-length': Call<Pick<Profile, 'chatMaxLength'>, { profile: Profile }>
  'chat-reader-settings': Call<
    Pick<Profile, 'chatReaderEnabled' | 'readAllChat' | 'rememberChat' | 'chatRetentionDays' | 'chatCooldownSeconds'>,
    { profile: Profile }
  >
  voice: Call<Pick<Profile, 'voiceName'>, { profile: Profile }>
  'platform-voices': Call<Pick<Profile, 'platformVoices'>, { profile: Profile }>

  alerts: Call<AlertFeedRequest, AlertFeed>
  'individual-alerts': Call<
    { operation: 'list' } | { operation: 'save'; rule: AlertTrigger } | { operation: 'delete'; id: string },
    { rules: AlertTrigger[]; activeRuleIds: string[]; rule?: AlertTrigger }
  >
  'reliability-activity': Call<Empty, { activity: DeliveryTrail[] }>
  'widget-modules': Call<
    Empty | Pick<WidgetModulePreference, 'id' | 'enabled' | 'revision'>,
    { modules: WidgetModulePreference[] }
  >

  'GET channel-point-alerts': Call<Empty, { alerts: ChannelPointAlertSetting[]; showOnStream: boolean; limit: 100 }>
  'PUT channel-point-alerts': Call<ChannelPointAlertSetting, { alert: ChannelPointAlertSetting }>
  'DELETE channel-point-alerts': Call<Pick<ChannelPointAlertSetting, 'provider' | 'rewardId'>, { reset: boolean }>
  'PUT channel-point-alerts/show-on-stream': Call<{ showOnStream: boolean }, { showOnStream: boolean }>
  'GET native-rewards/catalog': Call<{ provider: ChannelPointProvider }, RewardCatalog>
  'GET native-rewards': Call<Empty, { mappings: RewardMapping[]; liveExecutionEnabled: boolean }>
  'PUT native-rewards': Call<RewardMapping, { mapping: RewardMapping; liveExecutionEnabled: boolean }>
  shops: Call<Empty, Shops>
  'shops/connect': Call<ShopConnectRequest, Shops>
  'shops/pause': Call<{ id: string }, Shops>

  'support-events': Call<SupportRequest, SupportBatch>
  'giveaways/start': Call<GiveawayStartRequest, { giveaway: Giveaway }>
  'giveaways/state': Call<Empty, GiveawayServiceState>
  'giveaways/draw': Call<Empty, GiveawayDrawResult>
  'giveaways/reveal': Call<{ giveawayId: string; drawId: number; revealSeconds: number }, Empty>
  'giveaways/won': Call<{ giveawayId: string; drawId: number }, Empty>
  'giveaways/resume': Call<Empty, Empty>
  /** Somebody was blocked where only the assistant reads the chat: on TikTok. */
  'giveaways/remove': Call<{ account: EntrantAccount }, Empty>
  '/api/bridge/events': Call<
    { events: [DirectEvent] },
    { accepted: number; gameResults: { id: string; status: GameStatus }[]; giveawayClaims: Claim[] }
  >
  'automation/claim': Call<Empty, { output: AutomationOutput | null }>
  'automation/acknowledge': Call<{ id: string; claimToken: string; result: 'played' | 'failed' | 'skipped' }, Empty>

  'stream-observations': Call<
    { finalYouTubeVideoId?: string },
    { observations?: StreamObservation[]; finalYouTube?: FinalObservation }
  >
  'rumble/insights': Call<Empty, { insights: RumbleInsights }>
  'clip/twitch': Call<{ title?: string }, { chatPosted: boolean; discordNote?: string; url?: string; editUrl?: string }>
  shoutout: Call<{ handle: string; platform?: 'twitch' | 'kick' }, { message: string }>
  'GET raid/status': Call<Empty, RaidStatus>
  'raid/twitch/start': Call<
    { login: string; requestId: string },
    { started: true; discord: 'awaiting_twitch_confirmation' | 'twitch_events_unconfirmed' }
  >
  'raid/twitch/cancel': Call<Empty, Empty>
  'raid/kick/record': Call<
    { slug: string; requestId: string },
    { recorded: true; undoUntil: Iso; discord: 'updated' | 'no_announcement'; destination: RaidDestination }
  >
  'raid/kick/undo': Call<Empty, { discord: 'updated' | 'no_announcement' }>
  'raid/settings': Call<RaidSettingsRequest | KickRaidConfirmation, RaidSettings | { message: string }>
  'charity/tiltify': Call<{ reference: string }, CharityCampaign>

  help: Call<{ question: string; audience: 'public' | 'private' }, HelpAnswer>
  respond: Call<{ transcript: string }, { response: string; tavrinName?: string; profile?: Profile }>
  'owner-ai/status': Call<Empty, { available: boolean }>
  'owner-ai/chat': Call<OwnerChatRequest, OwnerChatAnswer>
  /** `null` when the account has no channel of its own; the public release holds then. */
  update: Call<{ desktopVersion: string }, Release | null>
  'GET /api/desktop/latest': Call<Empty, Release>
  'GET /api/desktop/tiktok-reviewed-bundles': Call<Empty, ReviewedBundles>
}

export type ServicePath = keyof ServiceCalls
export type ServiceRequest<Path extends ServicePath> = ServiceCalls[Path]['request']
export type ServiceAnswer<Path extends ServicePath> = ServiceCalls[Path]['answer']
