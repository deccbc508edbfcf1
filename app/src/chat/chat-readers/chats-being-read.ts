import { capitalized } from '../../base/core/capitalized.ts'
import { listText } from '../../base/core/counted.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus, ChatFailureCategory } from '../../base/core/status.ts'
import { waitsForStream } from './resting-readers.ts'

const numbers = ['no', 'one', 'two', 'three', 'four', 'five']

/** Why a poll came back without an answer. */
export const unanswered: readonly ChatFailureCategory[] = ['service_unavailable', 'request_timeout', 'request_failed']

type ReaderStatus = Pick<BridgeStatus, 'activePlatforms' | 'wantedPlatforms' | 'standbyPlatforms' | 'readerHealth'>

type JoinStatus = ReaderStatus & Pick<BridgeStatus, 'tavrinProfile'>

/** How a chat stands, for every page that tells of it. */
export type ChatStanding =
  /** Nobody has started it. */
  | 'off'
  | 'connecting'
  | 'read'
  /** A hiccup, which is over in a moment. */
  | 'reconnecting'
  /** Its reader can't start, has failed for a while or has to rest. It is tried again by itself. */
  | 'missing'
  /** It waits for the creator: to let its reader in again, or to sign in to TikTok. */
  | 'held up'
  /** It is read as soon as the creator is live there. */
  | 'not live'
  /** Another computer reads it, and this one takes over when that one stops. */
  | 'elsewhere'

export function chatStanding(
  platform: PlatformId,
  { activePlatforms, wantedPlatforms, standbyPlatforms, readerHealth }: ReaderStatus,
): ChatStanding {
  const runs = activePlatforms.includes(platform)
  if (!runs && !wantedPlatforms.includes(platform)) return 'off'
  const health = readerHealth[platform]
  if (waitsForStream(health)) return 'not live'
  // One that this computer couldn't read doesn't go on here when the other one stops.
  if (standbyPlatforms.includes(platform) && health?.state !== 'unavailable') return 'elsewhere'
  switch (health?.state) {
    case 'waiting':
    case 'receiving':
      return 'read'
    case 'unavailable':
      return 'held up'
    case 'reconnecting':
      return runs && !health.stalled ? 'reconnecting' : 'missing'
    case 'off':
      return 'missing'
    default:
      return 'connecting'
  }
}

/** The chats that the creator started, in that order. */
export function chatsStarted({ wantedPlatforms, activePlatforms }: ReaderStatus): PlatformId[] {
  return [...new Set([...wantedPlatforms, ...activePlatforms])]
}

const chatsThatAre = (standing: ChatStanding) => (status: ReaderStatus) =>
  chatsStarted(status).filter((platform) => chatStanding(platform, status) === standing)

export const chatsBeingRead = chatsThatAre('read')
export const chatsMissing = chatsThatAre('missing')
export const chatsHeldUp = chatsThatAre('held up')

export const readElsewhere = 'Another computer reads your chat'

/** The chats that another computer reads, while this one reads none and is about to read none. */
export function chatsReadElsewhere(status: ReaderStatus): PlatformId[] {
  const live = chatsStarted(status).filter((platform) => chatStanding(platform, status) !== 'not live')
  return live.every((platform) => chatStanding(platform, status) === 'elsewhere') ? live : []
}

/** What the readers that the creator started wait for before any of them reads, in a word; empty once one does. */
export function chatsAwaited(status: ReaderStatus): string {
  const standings = status.wantedPlatforms.map((platform) => chatStanding(platform, status))
  if (standings.length === 0 || standings.includes('read')) return ''
  // A chat that broke off is missed, whoever else isn't live.
  if (standings.includes('reconnecting') || standings.includes('missing')) return 'Connecting'
  if (chatsReadElsewhere(status).length > 0) return 'Standing by'
  return standings.includes('not live') ? 'Waiting for stream' : 'Connecting'
}

/** The creator turned chat access off: the readers run on, but hand no message to anybody. */
export function chatAccessOff({
  activePlatforms,
  tavrinProfile,
}: Pick<BridgeStatus, 'activePlatforms' | 'tavrinProfile'>): boolean {
  return activePlatforms.length > 0 && tavrinProfile.chatReaderEnabled === false
}

/** The platforms whose chat reaches the window. */
export function chatsHandedOn(
  status: Pick<BridgeStatus, 'activePlatforms' | 'tavrinProfile'> | undefined,
): readonly PlatformId[] {
  return !status || chatAccessOff(status) ? [] : status.activePlatforms
}

/** What the creator reads wherever chat would be while its access is off. */
export const chatAccessAdvice = 'Messages stay away until you turn “Chat access” on in Audience & Chat.'

/** For chats that only the creator can bring back. */
export function lostChatsHeadline(lost: readonly PlatformId[]): string {
  return sayOfChats(lost, 'needs a look', 'need a look')
}

/** "Kick chat is not being read", "Three chats are not being read"; nothing while all of them are. */
export function missingChatsHeadline(status: ReaderStatus): string | undefined {
  const missing = chatsMissing(status)
  if (missing.length === 0) return undefined
  return sayOfChats(missing, 'is not being read', 'are not being read')
}

/** The same with what comes next, or what a reader waits for that only the creator can bring back. */
export function missingChatsSentence(status: ReaderStatus): string | undefined {
  const headline = missingChatsHeadline(status)
  if (!headline) return chatsHeldUp(status).map((platform) => status.readerHealth[platform]?.detail)[0]
  return `${headline}. ${whyMissing(status)}`
}

/** Whoever has to rest says why, and until when. Who only got no answer has nothing to say. */
export function whyMissing(status: ReaderStatus): string {
  const reasons = chatsMissing(status).map((platform) => {
    const { state, stalled, detail, reason } = status.readerHealth[platform] ?? {}
    return (state === 'off' || stalled) && !(reason && unanswered.includes(reason)) ? detail : ''
  })
  return reasons.find(Boolean) ?? 'The app tries again by itself.'
}

/**
 * Which viewers can't take part in something from their chat, and why; empty while all can, or are about to. Before it
 * is open, only whom another computer reads.
 */
export function whoCantJoin(status: JoinStatus | undefined, isOpen: boolean): string {
  const elsewhere = status?.standbyPlatforms.map((platform) => platformNames[platform]) ?? []
  const others =
    elsewhere.length > 0 && `Viewers on ${listText(elsewhere)} can’t take part: another computer reads their chat.`
  return (isOpen && whyNobodyCanJoin(status)) || others || ''
}

function whyNobodyCanJoin(status: JoinStatus | undefined): string {
  if (!status) return ''
  const standings = chatsStarted(status).map((platform) => chatStanding(platform, status))
  if (standings.length === 0) return 'Nobody can take part: no chat is being read.'
  if (chatAccessOff(status)) return `Nobody can take part. ${chatAccessAdvice}`
  if (standings.some((standing) => ['read', 'connecting', 'reconnecting'].includes(standing))) return ''
  const elsewhere = chatsReadElsewhere(status).length > 0 && `${readElsewhere}.`
  return `Nobody can take part. ${missingChatsSentence(status) || elsewhere || 'Your chat is read once you are live.'}`
}

/** "Twitch chat", "three chats". */
export function chatsInWords(platforms: readonly PlatformId[]): string {
  if (platforms.length === 1) return `${platformNames[platforms[0]!]} chat`
  return `${numbers[platforms.length]} chats`
}

/** Begins a sentence with these chats: "Twitch chat is off", "Three chats are off". */
export function sayOfChats(platforms: readonly PlatformId[], one: string, several: string): string {
  return `${capitalized(chatsInWords(platforms))} ${platforms.length === 1 ? one : several}`
}
