import { push, request } from '../../base/core/bridge-table.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import type { TikTokViewerReading } from '../tiktok/observations.ts'

export const tiktokActions = ['probe', 'send', 'timeout', 'mute', 'unmute', 'block'] as const

export type TikTokAction = (typeof tiktokActions)[number]

/** Something that the creator does on TikTok itself, as the account that is signed in on this computer. */
export interface DirectTikTokControlRequest {
  creatorId: string
  action: TikTokAction
  /** The account that the last probe named; every action but "probe" is done as this one or not at all. */
  actor?: string
  /** For "send": 1 to 200 characters. */
  message?: string
  /** The message whose author it is about. */
  messageId?: string
}

export const tiktokRefusals = ['sign-in', 'permission', 'blocked', 'invalid', 'rejected'] as const

export type TikTokRefusal = (typeof tiktokRefusals)[number]

export interface TikTokCapabilities {
  send: boolean
  mute: boolean
  unmute: boolean
  block: boolean
  delete: boolean
  pin: boolean
}

export interface DirectTikTokControlResult {
  ok: boolean
  /** Why TikTok refused. Without one, nobody knows whether it was done. */
  code?: TikTokRefusal
  actor?: string
  capabilities?: TikTokCapabilities
  messageId?: string
}

export const tiktokWindowActions = ['sign-in-if-needed', 'sign-in', 'show', 'room', 'hide', 'forget-sign-in'] as const

export type TikTokWindowAction = (typeof tiktokWindowActions)[number]

export interface TikTokSourceChoice {
  source: 'direct'
  /** As typed; an empty one keeps the saved one. */
  handle?: string
}

export interface TikTokViewerNews {
  creatorId: string
  reading: TikTokViewerReading
}

export const tiktokLiveBridge = {
  setTikTokSource: request<[choice: TikTokSourceChoice], BridgeStatus>('tiktok:source'),
  connectTikTok: request<[], BridgeStatus>('tiktok:connect'),
  disconnectTikTok: request<[], BridgeStatus>('tiktok:disconnect'),
  directTikTokNavigate: request<[action: TikTokWindowAction], boolean>('tiktok:direct-navigate'),
  directTikTokControl: request<[request: DirectTikTokControlRequest], DirectTikTokControlResult>(
    'tiktok:direct-control',
  ),
  /** The creator is changing the source, and once more when it is saved. */
  onSourceReset: push<void>('tiktok:source-reset'),
  onViewerReading: push<TikTokViewerNews>('tavrin:viewer-reading'),
}
