import { listText } from '../../base/core/counted.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus, ChatReaderHealth, ChatReaderState, PlatformReadings } from '../../base/core/status.ts'
import { platformsReady, platformsTurnedOn } from '../../chat/chat-readers/chat-platforms.ts'
import { chatReaderReconnectFocus } from '../../chat/chat-readers/chat-reader-reconnect.ts'
import { chatStanding, missingChatsSentence } from '../../chat/chat-readers/chats-being-read.ts'
import { readerSentences } from '../../chat/chat-readers/reader-sentences.ts'
import { accessIsLost, type ConnectionSummary, connectionSummary } from './connection-summary.ts'
import { type CapabilityGuidance, type PlatformFeature, platformCapability } from './platform-guidance.ts'
import { tiktokByHand } from './tiktok-connection.ts'

export const platformFeatures: readonly { feature: PlatformFeature; label: string }[] = [
  { feature: 'chat', label: 'Reading chat' },
  { feature: 'replies', label: 'Replies' },
  { feature: 'deleteMessages', label: 'Deleting messages' },
  { feature: 'timeoutBan', label: 'Time-outs and bans' },
]

/** One platform as the Connection Center shows it. */
export interface PlatformConnection {
  summary: ConnectionSummary
  /** What its reader says itself, or whose access is gone; empty while there is nothing to add. */
  words: string
  /** Its chat isn't read now, and nothing is wrong. */
  resting: boolean
  /** In the order of `platformFeatures`. */
  features: CapabilityGuidance[]
  /** What the button that leads to the platform's own controls says; absent while nothing can be done there. */
  setup?: string
  /** Access that once worked is gone, so nothing but that button helps. */
  lost: boolean
  /** The creator started its reader, and didn't stop it. */
  reading: boolean
  startable: boolean
}

function setupLabel(platform: PlatformId, configured: boolean): string {
  const name = platformNames[platform]
  if (platform === 'tiktok') return `Set up ${name}`
  return configured ? `Reconnect ${name}` : `Connect ${name}`
}

/** The service's readings, and what the reader knows before the service's next check tells of it. */
function readingsOf(platform: PlatformId, status: BridgeStatus): PlatformReadings {
  const health = status.readerHealth[platform]
  const active = chatStanding(platform, status) !== 'off'
  const refused = chatReaderReconnectFocus(platform, { active, sessionActive: true, health }) !== undefined
  return { ...status.platformHealth[platform], ...(refused && { authorization: 'reconnect_needed' }) }
}

const LIVELY_CHAT = 5 * 60_000

/** Viewers write before the stream begins, too. Compared with the last check-in, since no time passes in a snapshot. */
function writtenLately(health: ChatReaderHealth, { lastHeartbeatAt }: BridgeStatus): boolean {
  return Date.parse(lastHeartbeatAt) - Date.parse(health.lastMessageAt) < LIVELY_CHAT
}

/**
 * The reader's state as far as it tells of the platform. A reader that finds no stream isn't broken, and one that waits
 * for messages on a running stream, or between two messages, doesn't wait for the stream.
 */
function readerState(platform: PlatformId, status: BridgeStatus): ChatReaderState | undefined {
  const reader = status.readerHealth[platform]
  const standing = chatStanding(platform, status)
  if (standing === 'missing') return 'unavailable'
  if (standing === 'not live') return 'waiting'
  if (reader?.state !== 'waiting') return reader?.state
  return status.livePlatforms.includes(platform) || writtenLately(reader, status) ? 'receiving' : 'waiting'
}

function readerWords(platform: PlatformId, status: BridgeStatus): string | undefined {
  const answersElsewhere = platform === 'tiktok' && chatStanding(platform, status) === 'elsewhere'
  return answersElsewhere ? readerSentences.tiktokStandby : status.readerHealth[platform]?.detail
}

/** Its chat isn't read now, and nothing is wrong. */
function rests(platform: PlatformId, { state }: ConnectionSummary, status: BridgeStatus): boolean {
  const { wantedPlatforms, activePlatforms, directTikTok } = status
  // A channel that is set up needs no attention while nobody wants it to be read.
  const unwanted = ![...wantedPlatforms, ...activePlatforms].includes('tiktok') && directTikTok.handle !== ''
  const standing = chatStanding(platform, status)
  return state === 'Waiting for stream' || standing === 'elsewhere' || (platform === 'tiktok' && unwanted)
}

/** The platforms that the creator has to connect again. */
export function lostPlatforms(status: BridgeStatus): PlatformId[] {
  return platformsTurnedOn(status).filter((platform) => platformConnection(platform, status).lost)
}

/** What keeps chats from being read, besides the service; empty while all is well. */
export function chatTrouble(status: BridgeStatus): string {
  if (!status.paired || !status.serverOnline) return ''
  const lost = lostPlatforms(status)
  if (lost.length === 0) return missingChatsSentence(status) ?? ''
  return `${accessLost(lost)}. Reconnect ${lost.length === 1 ? 'it' : 'them'} in Connection Center.`
}

export function platformList(platforms: readonly PlatformId[]): string {
  return listText(platforms.map((platform) => platformNames[platform]))
}

/** Without a full stop, so that it can stand in a list. */
export function accessLost(lost: readonly PlatformId[]): string {
  return `${platformList(lost)} no longer ${lost.length === 1 ? 'lets' : 'let'} QIV read your chat`
}

export function platformConnection(platform: PlatformId, status: BridgeStatus): PlatformConnection {
  const { paired, serverOnline: online, tiktokSource, connectedPlatforms, activePlatforms, wantedPlatforms } = status
  const readings = readingsOf(platform, status)
  const configured = connectedPlatforms.includes(platform)
  const reading = activePlatforms.includes(platform) || wantedPlatforms.includes(platform)
  const known = {
    platform,
    paired,
    online,
    configured,
    authorization: readings.authorization,
    tiktokSource,
    bridgeConnected: status.directTikTok.connected,
  }
  const features = platformFeatures.map(({ feature }) => {
    const byHand = platform === 'tiktok' ? tiktokByHand(feature, status) : undefined
    return byHand ?? platformCapability({ ...known, feature, permission: readings[feature] })
  })
  const mendable = features.findIndex(({ setup }) => setup)
  // Its channel and sign-in can be changed nowhere else.
  const hasSetup = mendable >= 0 || platform === 'tiktok'
  const missing = mendable > 0 ? `${platformFeatures[mendable]!.label}: ${features[mendable]!.state}` : ''
  const { chat, liveDetection } = readings
  const elsewhere = chatStanding(platform, status) === 'elsewhere'
  const reader = readerState(platform, status)
  const summary = connectionSummary({ ...known, chat, liveDetection, reader, elsewhere })
  // One that was unlinked while its chat is read is missed as much.
  const lost = mendable === 0 && (configured || reading) && platform !== 'tiktok' && accessIsLost(readings)
  return {
    summary,
    words: lost ? `${accessLost([platform])}.` : (reading && online && readerWords(platform, status)) || missing,
    resting: rests(platform, summary, status),
    features,
    ...(hasSetup && { setup: setupLabel(platform, configured) }),
    lost,
    reading,
    startable: !reading && online && platformsReady(status).includes(platform),
  }
}
