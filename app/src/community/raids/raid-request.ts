import type { UnknownRecord } from '../../base/core/normalize.ts'

export type RaidPlatform = 'twitch' | 'kick'

export const raidOperations = ['status', 'twitch-start', 'twitch-cancel', 'kick-record', 'kick-undo'] as const
export type RaidOperation = (typeof raidOperations)[number]

/** One request of the raid tool. It is sent once: whoever presses again makes another one. */
export interface RaidRequestInput {
  action: RaidOperation
  /** The channel on Twitch. */
  login?: string
  /** The channel on Kick. */
  slug?: string
  requestId?: string
}

export interface RaidToolResponse {
  /** The service accepted it. */
  ok: boolean
  /** 0 when the service could not be reached. */
  status: number
  body: UnknownRecord
}
