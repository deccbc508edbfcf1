import { randomBytes, randomUUID } from 'node:crypto'
import {
  type AlertTrigger,
  type CatalogReward,
  type ChannelPointAlertSetting,
  type ChannelPointProvider,
  type Iso,
  type Message,
  MODULE_IDS,
  type Platform,
  type Profile,
  type RaidDestination,
  type RewardMapping,
  type ShopConnection,
  type TeamControl,
  type UnknownRecord,
  type WidgetModulePreference,
} from './contract.ts'

/** A platform account that the creator has linked, and what it has granted. */
export interface Link {
  login: string
  displayName: string
  channelId: string
  grantedUntil: Iso
  revoked: boolean
  rewards: boolean
  streamDetails: boolean
}

interface GiveawaySetup {
  maximumWins: number
  claimSeconds: number
  spinDurationSeconds: number
  entryMode: 'chat' | 'manual'
  autoReroll: boolean
  showOpenWheel: boolean
  claimNeeded: boolean
}

interface RaidSetup {
  shoutouts: boolean
  minimumViewers: number
  template: string
  saved: boolean
  twitchDestination: RaidDestination | null
  kickDestination: RaidDestination | null
}

/** An answer to "!sponsors" or "!charity". `name` is what the creator calls the command. */
interface ChatReply {
  name: string
  response: string
  /** The text came from the assistant, so the assistant may replace it. */
  filled: boolean
}

interface CommunityPoints {
  dropCommand: string
  dropCost: number
  dropSeconds: number
  wheelLabels: string[]
  standings: { viewer: string; platform: Platform; score: number }[]
}

/** Everything that a creator keeps over a restart of this service. */
export interface Creator {
  id: string
  name: string
  links: Partial<Record<Platform, Link>>
  /** Providers with which the creator may sign in. */
  logins: string[]
  tavrinName: string
  profile: Profile
  memories: string[]
  modules: WidgetModulePreference[]
  teamControl: TeamControl
  messages: Message[]
  discordConfigured: boolean
  overlayConfigured: boolean
  role: 'owner' | 'staff' | ''
  /** Empty for a creator without a release channel of their own. */
  releaseChannel: 'stable' | 'beta' | ''
  thankSupporters: boolean
  alertTriggers: AlertTrigger[]
  rewardAlerts: ChannelPointAlertSetting[]
  showRewardsOnStream: boolean
  rewardMappings: RewardMapping[]
  rewards: Record<ChannelPointProvider, CatalogReward[]>
  shops: ShopConnection[]
  giveaways: GiveawaySetup
  points: CommunityPoints
  announcement: string
  raids: RaidSetup
  replies: Record<'sponsors' | 'charity', ChatReply>
  /** What the assistant's questions and spoken commands are answered with. */
  knows: Record<'help' | 'respond', UnknownRecord>
  /** Answer fields that were set by hand, by the path of the call that answers them. */
  set: Record<string, UnknownRecord>
}

const GRANT_DAYS = 60

/** A new grant has a new end, by which the assistant sees that the creator has just reconnected. */
export function newLink(platform: Platform, name: string, kept?: Link): Link {
  const login = loginOf(name)
  return {
    login,
    displayName: name,
    channelId:
      platform === 'youtube' ? `UC${randomBytes(16).toString('base64url')}` : String(randomBytes(4).readUInt32BE()),
    rewards: true,
    streamDetails: true,
    ...kept,
    grantedUntil: new Date(Date.now() + GRANT_DAYS * 86_400_000).toISOString(),
    revoked: false,
  }
}

/** What a platform would make of a name: lower-case letters, digits and underscores. */
export function loginOf(name: string): string {
  const plain = name
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^a-z0-9_]+/g, '')
  return plain.slice(0, 25) || 'viewer'
}

export function newProfile(): Profile {
  return {
    voiceName: '',
    voiceRate: 1,
    voicePitch: 1,
    platformVoices: {},
    chatReaderEnabled: false,
    readAllChat: true,
    rememberChat: false,
    chatRetentionDays: 7,
    chatCooldownSeconds: 5,
    chatMaxLength: 200,
    moderation: {
      mode: 'recommend',
      blockLinks: false,
      filterRepeatedCharacters: false,
      filterExcessiveCaps: false,
      filterBlockedWords: false,
      trustedUsers: [],
      blockedWords: [],
      customBlockedWords: [],
    },
    personality: '',
  }
}

const reward = (title: string, cost: number): CatalogReward => ({
  id: randomUUID(),
  title,
  cost,
  enabled: true,
  paused: false,
})

/** A creator as this service knows them at first: linked everywhere but on TikTok, and offline. */
export function newCreator(name: string): Creator {
  return {
    id: `creator-${randomBytes(9).toString('base64url')}`,
    name,
    links: {
      twitch: newLink('twitch', name),
      kick: newLink('kick', name),
      youtube: newLink('youtube', name),
      rumble: newLink('rumble', name),
    },
    logins: ['Google'],
    tavrinName: 'Tavrin',
    profile: newProfile(),
    memories: [],
    modules: MODULE_IDS.map((id) => ({ id, enabled: id !== 'crowdrace', revision: randomUUID(), changedAt: null })),
    teamControl: { speechSkip: 0, speechPausedUntil: 0, version: 0 },
    messages: [],
    discordConfigured: false,
    overlayConfigured: false,
    role: '',
    releaseChannel: '',
    thankSupporters: true,
    alertTriggers: [],
    rewardAlerts: [],
    showRewardsOnStream: true,
    rewardMappings: [],
    rewards: {
      twitch: [reward('Hydrate', 300), reward('Posture check', 500), reward('Ask Tavrin', 1000)],
      kick: [reward('Hydrate', 300), reward('Pick the next song', 1500)],
    },
    shops: [],
    giveaways: {
      maximumWins: 1,
      claimSeconds: 30,
      spinDurationSeconds: 6,
      entryMode: 'chat',
      autoReroll: false,
      showOpenWheel: true,
      claimNeeded: true,
    },
    points: {
      dropCommand: '!drop',
      dropCost: 0,
      dropSeconds: 60,
      wheelLabels: ['100 points', '250 points', 'Try again', '1000 points', 'Pick the next game'],
      standings: [],
    },
    announcement: 'I am live. Come and say hello!',
    raids: {
      shoutouts: true,
      minimumViewers: 5,
      template: '{raider} is raiding with {viewers} viewers. Welcome in!',
      saved: false,
      twitchDestination: null,
      kickDestination: null,
    },
    replies: {
      sponsors: { name: 'sponsors', response: '', filled: false },
      charity: { name: 'charity', response: '', filled: false },
    },
    knows: { help: {}, respond: {} },
    set: {},
  }
}
