import type { UnknownRecord } from './normalize.ts'
import type { PlatformId } from './platforms.ts'
import type { ComputerRole } from './saved-settings.ts'
import type { Health, Message, ModuleId, Profile, WidgetModulePreference } from './service-contract.ts'

export type ReleaseChannel = 'stable' | 'beta'

export type UpdateRoad = 'install' | 'download' | 'none'

export interface AccountEntitlement {
  serviceAdministrator?: boolean
  serviceAdministratorRole?: string
}

export const chatReaderStates = ['off', 'connecting', 'waiting', 'receiving', 'reconnecting', 'unavailable'] as const

export type ChatReaderState = (typeof chatReaderStates)[number]

/** Why a poll failed: fixed words, so that a support report can carry them. */
export const chatFailureCategories = [
  'authorization',
  'another_reader',
  'stream_unavailable',
  'rate_limit',
  'service_unavailable',
  'request_timeout',
  'request_failed',
  'desktop_delivery',
  'local_save',
] as const

export type ChatFailureCategory = (typeof chatFailureCategories)[number]

export interface ChatReaderDiagnostics {
  successfulPolls: number
  failedPolls: number
  consecutiveFailures: number
  recoveries: number
  lastSuccessAt: string
  lastFailureAt: string
  lastFailureReason: ChatFailureCategory | ''
}

export interface ChatReaderHealth {
  state: ChatReaderState
  detail: string
  lastMessageAt: string
  /** What keeps it from reading, as far as it is known; `detail` says it to the creator. */
  reason?: ChatFailureCategory
  /** It is on, but has failed for a while or must rest for minutes, so its chat is missing. */
  stalled?: boolean
  diagnostics?: ChatReaderDiagnostics
}

/** What the service observed of a platform's connection. A reading that is missing was never made: it isn't bad news. */
export type PlatformReadings = Partial<Health>

export interface DirectTikTokStatus extends UnknownRecord {
  connected: boolean
  /** Empty until Direct TikTok has started; before that the window offers nothing of it. */
  state: string
  handle: string
}

/** Something on stream that viewers take part in: a giveaway, a poll, a game. */
export interface StreamRound {
  /** By its switch. */
  feature: ModuleId
  /** As the creator knows it: "Sole Survivor". */
  title: string
  /** When it leaves the stream by itself, in epoch milliseconds; missing while nobody knows. */
  until?: number
}

/** A page of a creator's project that streaming software has open as a browser source. */
export interface OpenOutput {
  kind: 'background' | 'foreground' | 'alerts-giveaways'
  /** Its id; empty for whichever project is open in the editor. */
  project: string
  format: 'landscape' | 'portrait'
}

/** The one snapshot of the main process that the main window draws. The order of its fields is the order it is built in. */
export interface BridgeStatus {
  paired: boolean
  serverOnline: boolean
  lastHeartbeatAt: string
  accountEntitlement: AccountEntitlement
  widgetModules: WidgetModulePreference[]
  appMessages: Message[]
  teamSpeechPausedUntil: number
  minimumSupportedVersion: string
  upgradeRequired: boolean
  upgradeRequiredMessage: string
  tiktokSource: 'direct'
  directTikTok: DirectTikTokStatus
  chatReaderRunning: boolean
  /** The chat readers that run. */
  activePlatforms: PlatformId[]
  /** Those and the ones that the creator started but that can't run now. */
  wantedPlatforms: PlatformId[]
  /** Those of the running ones whose chat another computer of the creator's reads, and so speaks in. */
  standbyPlatforms: PlatformId[]
  /** Since when this computer answers what comes from the platforms whose chat it reads, by the service's time. */
  answeredSince: Partial<Record<PlatformId, number>>
  connectedPlatforms: PlatformId[]
  livePlatforms: PlatformId[]
  platformHealth: Partial<Record<PlatformId, PlatformReadings>>
  readerHealth: Partial<Record<PlatformId, ChatReaderHealth>>
  discordConfigured: boolean
  overlayConfigured: boolean
  mode: ComputerRole
  desktopVoiceName: string
  naturalVoicesInstalled: boolean
  naturalVoiceState: string
  /** The engine that speaks in place of the natural voice, in development only; empty when the real one does. */
  naturalVoiceTestEngine: string
  deviceName: string
  creatorId: string
  accountDisplayName: string
  tavrinName: string
  tavrinProfile: Partial<Profile>
  installedVersion: string
  installedReleaseChannel: ReleaseChannel
  latestReleaseChannel: ReleaseChannel
  latestVersion: string
  updateAvailable: boolean
  /** How the newer version gets onto this computer: by the app, by hand from the download page, or not yet. */
  updateRoad: UpdateRoad
  updateReleaseNotes: string
  updateChannel: ReleaseChannel
  updateStatus: string
  updateFailureDetail: string
  updateBlockedBySession: boolean
  updateInProgress: boolean
  updateProgressPercent: number
  /** Why nothing can be saved now. Like every trouble a sentence, and empty while there is none. */
  savingTrouble: string
  /** Why this computer can't work with the QIV service now. */
  serviceTrouble: string
  /** Why no overlay can be shown now. */
  overlayTrouble: string
  /** Why alerts go without the creator's own sounds and pictures. */
  alertsTrouble: string
  /** Why new support doesn't reach what counts it. */
  countingTrouble: string
  /** What became of the assistant's own recording, until the creator has seen it in the studio. */
  recordingTrouble: string
  /** What viewers take part in on stream now. */
  streamRounds: readonly StreamRound[]
  /** The browser sources that are there now. */
  openOutputs: readonly OpenOutput[]
  /** What the creator has to finish in their own browser, as a sentence; empty while nothing waits there. */
  browserTask: string
  /** The newest news. */
  detail: string
  /** When that was said, in epoch milliseconds; 0 for what stands until there is news. */
  saidAt: number
}

/** What a trouble costs for as long as it lasts, the worst first. */
export const troubleLosses = ['stream', 'saving', 'support', 'chat', 'voice', 'looks'] as const
export type TroubleLoss = (typeof troubleLosses)[number]

/** What keeps the app from its work, and what that costs. Its owner states it with `core.status.trouble`. */
export const troubleFields = {
  savingTrouble: 'saving',
  serviceTrouble: 'support',
  overlayTrouble: 'support',
  alertsTrouble: 'looks',
  countingTrouble: 'support',
} as const satisfies { [Field in keyof BridgeStatus]?: TroubleLoss }
export type TroubleField = keyof typeof troubleFields

/** What the snapshot says of a feature that has nothing to report. */
export function quietStatus(): BridgeStatus {
  return {
    paired: false,
    serverOnline: false,
    lastHeartbeatAt: '',
    accountEntitlement: {},
    widgetModules: [],
    appMessages: [],
    teamSpeechPausedUntil: 0,
    minimumSupportedVersion: '',
    upgradeRequired: false,
    upgradeRequiredMessage: '',
    tiktokSource: 'direct',
    directTikTok: { connected: false, state: '', handle: '' },
    chatReaderRunning: false,
    activePlatforms: [],
    wantedPlatforms: [],
    standbyPlatforms: [],
    answeredSince: {},
    connectedPlatforms: [],
    livePlatforms: [],
    platformHealth: {},
    readerHealth: {},
    discordConfigured: false,
    overlayConfigured: false,
    mode: 'tavrin',
    desktopVoiceName: '',
    naturalVoicesInstalled: false,
    naturalVoiceState: '',
    naturalVoiceTestEngine: '',
    deviceName: '',
    creatorId: '',
    accountDisplayName: '',
    tavrinName: 'Tavrin',
    tavrinProfile: {},
    installedVersion: '',
    installedReleaseChannel: 'stable',
    latestReleaseChannel: 'stable',
    latestVersion: '',
    updateAvailable: false,
    updateRoad: 'install',
    updateReleaseNotes: '',
    updateChannel: 'stable',
    updateStatus: '',
    updateFailureDetail: '',
    updateBlockedBySession: false,
    updateInProgress: false,
    updateProgressPercent: 0,
    savingTrouble: '',
    serviceTrouble: '',
    overlayTrouble: '',
    alertsTrouble: '',
    countingTrouble: '',
    recordingTrouble: '',
    streamRounds: [],
    openOutputs: [],
    browserTask: '',
    detail: 'Connect this computer to begin.',
    saidAt: 0,
  }
}
