/*
 * Sends mixer requests over the bridge of a fake core with files in memory, and looks at both the
 * answers and the files left behind. The cases cover conflicts, unreadable files, a failing
 * stream, a foreign account and a failing disk. Each test builds its own core, with a live mixer
 * of its choice.
 */
import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore, MemoryFiles } from '../../../base/core/main/fake-core.ts'
import { BroadcastOwner } from '../../shared/main/broadcast-owner.ts'
import { devicesBridge } from '../bridge.ts'
import { emptyBroadcastMixer } from '../mixer.ts'
import { answerMixerRequests, type LiveMixer } from './mixer-requests.ts'

const { applyBroadcastMixer, broadcastMixer, saveBroadcastMixer } = devicesBridge
/**
 * The creator's id is escaped for use as a folder name: the space of "ada l*" becomes %20 and the
 * star %2A.
 */
const path = '/data/broadcast-mixer/creator-ada%20l%2A/broadcast-mixer.json'

async function mixerOf(creatorId: string, live: LiveMixer = async () => false, files = new MemoryFiles()) {
  const core = await createFakeCore({ saved: { creatorId }, files })
  const mixOf = answerMixerRequests(
    core,
    new BroadcastOwner(core, { changed: new Listeners(), sessionChanged: new Listeners() }, () => false),
    live,
  )
  const state = { ...emptyBroadcastMixer(), selectedIds: ['mic'] }
  return {
    core,
    files,
    mixOf,
    // Each save starts from the same state unless `changes` says otherwise, its revision included.
    // A second save therefore has to name the revision that the first one reached.
    save: (changes = {}) => core.ask(saveBroadcastMixer, { creatorId, state: { ...state, ...changes } }),
  }
}

test('of two windows that save one mix, the second is told', async () => {
  const { core, save } = await mixerOf('ada l*')
  // Both saves are sent before either is done and build on the same revision. The first raises it
  // to 1, so the second no longer matches and is refused, not merged.
  const [first, second] = await Promise.allSettled([save(), save({ selectedIds: [] })])
  expect(first).toMatchObject({ value: { applied: false, state: { revision: 1, selectedIds: ['mic'] } } })
  expect(second).toMatchObject({ reason: { message: expect.stringContaining('changed in another window') } })
  expect(await core.ask(broadcastMixer)).toMatchObject({ state: { revision: 1, selectedIds: ['mic'] } })
  expect(core.files.texts.has(path)).toBe(true)
})

test('a mix that can not be read is kept', async () => {
  const { core, files, save } = await mixerOf('ada l*')
  files.texts.set(path, 'broken')
  await expect(core.ask(broadcastMixer)).rejects.toThrow('Saved data was preserved.')
  // Saving must fail as well, or a new mix would overwrite the file that could not be read.
  await expect(save()).rejects.toThrow('Saved data was preserved.')
  expect(files.texts.get(path)).toBe('broken')
})

test('a saved mix counts although the stream did not take it', async () => {
  const { save } = await mixerOf('ada', async () => {
    // The live step comes after the file is written, so its failure shows up as `liveError` and
    // the revision is still 1.
    throw new Error('Audio output changed.')
  })
  expect(await save()).toMatchObject({ applied: false, liveError: true, state: { revision: 1 } })
})

test('no mix is saved for somebody else', async () => {
  const { core, files } = await mixerOf('ada')
  const saving = core.ask(saveBroadcastMixer, { creatorId: 'bo', state: emptyBroadcastMixer() })
  await expect(saving).rejects.toThrow('Reopen Audio Mixer for this account.')
  // The creator is compared before a store is touched, so not even an empty file is left for
  // either account.
  expect([...files.texts.keys()].filter((file) => file.includes('mixer'))).toEqual([])
})

test('who is muted stays so in every output, also when that can not be saved', async () => {
  const live: boolean[][] = []
  const { core, files, mixOf, save } = await mixerOf('ada', async ({ channels }) => {
    live.push(channels.map(({ muted }) => muted))
    return true
  })
  await save()
  const channels = [{ id: 'mic', name: 'Microphone', db: 0, muted: true }]
  await core.ask(applyBroadcastMixer, { creatorId: 'ada', state: { ...emptyBroadcastMixer(), channels } })
  // The first entry comes from save, whose mix has no channels, the second from apply with the
  // muted microphone.
  expect(live).toEqual([[], [true]])
  // From here on writing this file fails, while the mix saved before, without channels, stays
  // readable.
  files.broken.add('/data/broadcast-mixer/creator-ada/broadcast-mixer.json')
  await expect(save({ revision: 1, channels })).rejects.toThrow('no space left')
  // Revision and selection come from the last good save. The muted channel comes from memory,
  // where apply put it, and is laid over the saved one for both ways of reading.
  const kept = { revision: 1, selectedIds: ['mic'], channels }
  expect([await mixOf('ada'), await core.ask(broadcastMixer)]).toMatchObject([kept, { state: kept }])
})
