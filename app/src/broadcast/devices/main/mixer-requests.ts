import type { Core } from '../../../base/core/main/index.ts'
import type { BroadcastOwner } from '../../shared/main/index.ts'
import { type AppliedMixer, devicesBridge } from '../bridge.ts'
import { type BroadcastMixerState, validateBroadcastMixer } from '../mixer.ts'
import { BroadcastMixerStore } from './mixer-store.ts'

/** Sets the sound of the output that is open. False when none is. */
export type LiveMixer = (mixer: BroadcastMixerState) => Promise<boolean>

const reopen = 'Reopen Audio Mixer for this account.'

/** Answers what reads a creator's saved mix. */
export function answerMixerRequests(
  core: Core,
  owner: BroadcastOwner,
  applyLive: LiveMixer,
): (creatorId: string) => Promise<BroadcastMixerState> {
  /** One for each creator, so that all their saves come in turn. */
  const stores = new Map<string, BroadcastMixerStore>()
  function storeOf(creatorId: string): BroadcastMixerStore {
    const store = stores.get(creatorId) ?? new BroadcastMixerStore(core, creatorId)
    stores.set(creatorId, store)
    return store
  }

  core.bridge.handle(devicesBridge.broadcastMixer, async () => {
    const authority = owner.sender()
    const { creatorId } = authority
    const state = await storeOf(creatorId).get()
    owner.checkOf(authority, reopen)()
    return { creatorId, state }
  })

  core.bridge.handle(devicesBridge.renewBroadcastMixer, () => storeOf(owner.sender().creatorId).renew())

  core.bridge.handle(devicesBridge.saveBroadcastMixer, async (asked) => {
    const authority = owner.sender()
    const { creatorId } = authority
    if (asked?.creatorId !== creatorId) throw new Error(reopen)
    const check = owner.checkOf(authority, reopen)
    const state = await storeOf(creatorId).save(validateBroadcastMixer(asked.state), check)
    check()
    const live: AppliedMixer = await applyLive(state).then(
      (applied) => ({ applied }),
      () => ({ applied: false, liveError: true }),
    )
    check()
    return { creatorId, state, ...live }
  })
  return (creatorId) => storeOf(creatorId).get()
}
