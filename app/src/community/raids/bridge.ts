import { request } from '../../base/core/bridge-table.ts'
import type { KickRaidConfirmation, RaidSettings, RaidSettingsRequest } from '../../base/core/service-contract.ts'
import type { RaidRequestInput, RaidToolResponse } from './raid-request.ts'

/** The settings as they are after a load or a save; `message` after a confirmed raid. */
export type RaidSettingsAnswer = RaidSettings & { message: string }

export const raidsBridge = {
  raidRequest: request<[creatorId: string, input: RaidRequestInput], RaidToolResponse>('raids:request'),
  /** What happens when another channel raids this one. */
  raidSettings: request<[creatorId: string, asked: RaidSettingsRequest | KickRaidConfirmation], RaidSettingsAnswer>(
    'raids:settings',
  ),
}
