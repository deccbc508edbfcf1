import { capitalized } from '../../base/core/capitalized.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import { isReadElsewhere, waitsForStream } from './resting-readers.ts'

const numbers = ['no', 'one', 'two', 'three', 'four', 'five']

/** A reader that is on but still connects, waits for a stream or lost its access reads nothing. */
export function chatsBeingRead({
  activePlatforms,
  readerHealth,
}: Pick<BridgeStatus, 'activePlatforms' | 'readerHealth'>): PlatformId[] {
  return activePlatforms.filter((platform) => {
    const state = readerHealth[platform]?.state
    return state === 'waiting' || state === 'receiving'
  })
}

/** Chats that the creator started but whose reader can't start, fails or has to rest. It is tried again by itself. */
export function chatsMissing({
  wantedPlatforms,
  activePlatforms,
  readerHealth,
}: Pick<BridgeStatus, 'wantedPlatforms' | 'activePlatforms' | 'readerHealth'>): PlatformId[] {
  return wantedPlatforms.filter((platform) => {
    const { state = 'connecting', stalled = false } = readerHealth[platform] ?? {}
    return activePlatforms.includes(platform) ? stalled : state !== 'connecting'
  })
}

/** Chats whose readers run, but wait for the creator: to let them in again, or to sign in to TikTok. */
export function chatsHeldUp({
  activePlatforms,
  readerHealth,
}: Pick<BridgeStatus, 'activePlatforms' | 'readerHealth'>): PlatformId[] {
  return activePlatforms.filter((platform) => {
    const health = readerHealth[platform]
    return health?.state === 'unavailable' && !waitsForStream(health)
  })
}

export const readElsewhere = 'Another computer reads your chat'

/** The chats that another computer reads, while this one reads none and is about to read none. */
export function chatsReadElsewhere({
  activePlatforms,
  readerHealth,
}: Pick<BridgeStatus, 'activePlatforms' | 'readerHealth'>): PlatformId[] {
  const live = activePlatforms.filter((platform) => !waitsForStream(readerHealth[platform]))
  return live.every((platform) => isReadElsewhere(readerHealth[platform])) ? live : []
}

/** What the readers that the creator started wait for before any of them reads, in a word; empty once one does. */
export function chatsAwaited(
  status: Pick<BridgeStatus, 'activePlatforms' | 'wantedPlatforms' | 'readerHealth'>,
): string {
  if (status.wantedPlatforms.length === 0 || chatsBeingRead(status).length > 0) return ''
  const health = status.wantedPlatforms.map((platform) => status.readerHealth[platform])
  // A chat that broke off is missed, whoever else isn't live.
  if (health.some((reader) => reader?.state === 'reconnecting' && !isReadElsewhere(reader))) return 'Connecting'
  if (chatsReadElsewhere(status).length > 0) return 'Standing by'
  return health.some(waitsForStream) ? 'Waiting for stream' : 'Connecting'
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
export function missingChatsHeadline(status: Parameters<typeof chatsMissing>[0]): string | undefined {
  const missing = chatsMissing(status)
  if (missing.length === 0) return undefined
  return sayOfChats(missing, 'is not being read', 'are not being read')
}

/** The same with what comes next. */
export function missingChatsSentence(status: Parameters<typeof chatsMissing>[0]): string | undefined {
  const headline = missingChatsHeadline(status)
  if (!headline) return undefined
  // Whoever has to rest says why, and until when.
  const resting = chatsMissing(status).find((platform) => {
    const { state, stalled } = status.readerHealth[platform] ?? {}
    return state === 'off' || stalled
  })
  return `${headline}. ${resting ? status.readerHealth[resting]?.detail : 'The app tries again by itself.'}`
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
