import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastDeviceInventory } from './device-inventory.ts'
import type { BroadcastMixerState } from './mixer.ts'

export interface CreatorMixer {
  creatorId: string
  state: BroadcastMixerState
}

/** Whether the output that is open sounds like it now. */
export interface AppliedMixer {
  applied: boolean
  /** It is saved, but the open output didn't take it. */
  liveError?: true
}

export const devicesBridge = {
  /** Lists what could be captured. Nothing is opened for it. */
  listBroadcastDevices: request<[], BroadcastDeviceInventory>('broadcast:devices:list'),
  broadcastMixer: request<[], CreatorMixer>('broadcast:mixer:get'),
  /** Begins with an empty mix where the saved one can't be read. */
  renewBroadcastMixer: request<[], void>('broadcast:mixer:renew'),
  /** The open output sounds like it at once, and so does every later one, whether or not it can be saved. */
  applyBroadcastMixer: request<[mixer: CreatorMixer], void>('broadcast:mixer:apply'),
  saveBroadcastMixer: request<[mixer: CreatorMixer], CreatorMixer & AppliedMixer>('broadcast:mixer:save'),
}
