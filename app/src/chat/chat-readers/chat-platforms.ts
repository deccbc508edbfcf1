import { listText } from '../../base/core/counted.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus } from '../../base/core/status.ts'

export type CreatorPlatform = PlatformId

/** The order in which the window lists them. */
export const creatorPlatformOrder = [
  'twitch',
  'kick',
  'youtube',
  'tiktok',
  'rumble',
] as const satisfies readonly CreatorPlatform[]

/** Those whose chat can be written to. Rumble's can only be read. */
export const writablePlatforms = ['twitch', 'kick', 'youtube', 'tiktok'] as const
export type WritablePlatform = (typeof writablePlatforms)[number]

export function canWriteTo(platform: string): platform is WritablePlatform {
  return writablePlatforms.some((writable) => writable === platform)
}

/** A handle as TikTok writes it, without "@" and never a link. */
export function isTikTokHandle(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9._]{2,24}$/.test(value)
}

export interface TikTokSetup {
  directTikTok?: { handle?: string }
}

/**
 * The platforms whose reader this computer can start. A saved handle is enough for TikTok, since this computer reads it
 * itself; the others must be linked.
 */
export function availableChatPlatforms(platforms: readonly PlatformId[], tiktok?: TikTokSetup): PlatformId[] {
  const own: PlatformId[] = isTikTokHandle(tiktok?.directTikTok?.handle) ? ['tiktok'] : []
  return [...new Set([...platforms, ...own])]
}

/** The same of a snapshot. */
export function platformsSetUp(status: Pick<BridgeStatus, 'connectedPlatforms'> & TikTokSetup): PlatformId[] {
  return availableChatPlatforms(status.connectedPlatforms, status)
}

/** Those of them that can be read: TikTok is found by its handle alone, also when it is linked. */
export function platformsReady(status: Pick<BridgeStatus, 'connectedPlatforms'> & TikTokSetup): PlatformId[] {
  const hasHandle = isTikTokHandle(status.directTikTok?.handle)
  return platformsSetUp(status).filter((platform) => platform !== 'tiktok' || hasHandle)
}

export type PlatformStatus = Pick<BridgeStatus, 'connectedPlatforms' | 'activePlatforms' | 'directTikTok'>

/** The platforms that the creator uses. This isn't saved anywhere, but follows from what is linked or running. */
export function platformsTurnedOn(status: PlatformStatus | undefined): CreatorPlatform[] {
  if (!status) return []
  const on = new Set(platformsSetUp(status))
  for (const platform of status.activePlatforms) on.add(platform)
  if (status.directTikTok.connected) on.add('tiktok')
  return creatorPlatformOrder.filter((platform) => on.has(platform))
}

/**
 * Why a line that the assistant posts by itself never reaches the creator's viewers; empty where it does. `chats` are those
 * that it is meant for.
 */
export function nowhereToPost(
  status: PlatformStatus | undefined,
  chats: readonly PlatformId[] = writablePlatforms,
): string {
  const used = platformsTurnedOn(status)
  if (used.length === 0 || used.some((platform) => chats.includes(platform))) return ''
  const names = listText(used.map((platform) => platformNames[platform]))
  if (used.some(canWriteTo)) return `Nothing is posted: you use ${names}, and no chat of yours is chosen.`
  return `Nothing can be posted on ${names}: its chat can only be read.`
}

/** Where samples and tests take place: most creators stream on one platform, and know no other. */
export function samplePlatform(status: PlatformStatus | undefined): CreatorPlatform {
  return platformsTurnedOn(status)[0] ?? 'twitch'
}

export type ChatFilter = 'all' | CreatorPlatform

export function visibleChatFilter(filter: ChatFilter, on: readonly CreatorPlatform[]): ChatFilter {
  return filter !== 'all' && on.includes(filter) ? filter : 'all'
}

/** Whether the composer offers YouTube and TikTok. Before the computer is connected it shows both. */
export function optionalDestinationsShown(status: (PlatformStatus & Pick<BridgeStatus, 'paired'>) | undefined): {
  youtube: boolean
  tiktok: boolean
} {
  if (!status?.paired) return { youtube: true, tiktok: true }
  const on = platformsTurnedOn(status)
  return { youtube: on.includes('youtube'), tiktok: on.includes('tiktok') }
}
