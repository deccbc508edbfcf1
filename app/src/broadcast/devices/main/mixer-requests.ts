/*
 * Connects the mixer window with the saved mix and the sound of the open output. Reading takes the
 * stored mix and lays the levels applied last over it; applying changes memory and the output
 * without saving. Saving writes first and then sends the mix on to the output. Requests that name
 * a creator are compared with the current account, and slow ones check it again after waiting.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { BroadcastAuthority, BroadcastOwner } from '../../shared/main/index.ts'
import { type AppliedMixer, type CreatorMixer, devicesBridge } from '../bridge.ts'
import { type BroadcastMixerChannel, type BroadcastMixerState, validateBroadcastMixer } from '../mixer.ts'
import { BroadcastMixerStore } from './mixer-store.ts'

/** Sets the sound of the output that is open. False when none is. */
export type LiveMixer = (mixer: BroadcastMixerState) => Promise<boolean>

const reopen = 'Reopen Audio Mixer for this account.'

/** Answers what reads a creator's mix. */
export function answerMixerRequests(
  core: Core,
  owner: BroadcastOwner,
  applyLive: LiveMixer,
): (creatorId: string) => Promise<BroadcastMixerState> {
  /** One for each creator, so that all their saves come in turn. */
  const stores = new Map<string, BroadcastMixerStore>()
  // Must answer the same store for the same creator each time; two stores for one creator would
  // not wait for each other's saves.
  function storeOf(creatorId: string): BroadcastMixerStore {
    const store = stores.get(creatorId) ?? new BroadcastMixerStore(core, creatorId)
    stores.set(creatorId, store)
    return store
  }

  /** The levels that each creator has set last. A mute that can't be saved is still a mute. */
  const heard = new Map<string, BroadcastMixerChannel[]>()
  const asHeard = (creatorId: string, state: BroadcastMixerState): BroadcastMixerState => ({
    ...state,
    channels: heard.get(creatorId) ?? state.channels,
  })
  const mixOf = async (creatorId: string) => {
    const saved = await storeOf(creatorId).get()
    return asHeard(creatorId, saved)
  }

  core.bridge.handle(devicesBridge.broadcastMixer, async () => {
    const authority = owner.sender()
    const { creatorId } = authority
    const state = await mixOf(creatorId)
    // The account may have changed while the file was read, and the mix must not reach the next
    // one.
    owner.checkOf(authority, reopen)()
    return { creatorId, state }
  })

  core.bridge.handle(devicesBridge.renewBroadcastMixer, () => storeOf(owner.sender().creatorId).renew())

  function senderOf(asked: CreatorMixer): BroadcastAuthority {
    const authority = owner.sender()
    if (asked?.creatorId !== authority.creatorId) throw new Error(reopen)
    return authority
  }

  core.bridge.handle(devicesBridge.applyBroadcastMixer, async (asked) => {
    const { creatorId } = senderOf(asked)
    const state = validateBroadcastMixer(asked.state)
    // Comes before the output is asked, so the levels hold even if applyLive fails. They are kept
    // in memory only and last as long as this process.
    heard.set(creatorId, state.channels)
    await applyLive(state)
  })

  core.bridge.handle(devicesBridge.saveBroadcastMixer, async (asked) => {
    const authority = senderOf(asked)
    const { creatorId } = authority
    const check = owner.checkOf(authority, reopen)
    // Validation comes first, so a malformed mix is thrown out before the store sees it.
    const state = await storeOf(creatorId).save(validateBroadcastMixer(asked.state), check)
    check()
    // The output gets the levels applied last, even where the saved ones differ. A rejection
    // becomes `liveError` instead of failing the request, because the mix is already saved by now.
    const live: AppliedMixer = await applyLive(asHeard(creatorId, state)).then(
      (applied) => ({ applied }),
      () => ({ applied: false, liveError: true }),
    )
    // Setting the output takes time too, so the account is checked once more before the answer
    // goes out.
    check()
    return { creatorId, state, ...live }
  })
  return mixOf
}
