/*
 * Runs `CreatorRecord` on a fake core whose files live in memory. Each test takes a fresh store
 * from `goals()`, queues changes through it, and then checks both what the callers were answered
 * and what was left behind. The order of the calls matters, since a change runs in its turn.
 */
import { expect, test, vi } from 'vitest'
import { record } from '../normalize.ts'
import { CreatorRecord } from './creator-record.ts'
import { createFakeCore } from './fake-core.ts'

async function goals() {
  const core = await createFakeCore({ saved: { creatorId: 'ann' } })
  const store = new CreatorRecord(core, {
    file: (creatorId) => `goals/${creatorId}.json`,
    normalize(stored) {
      const count = Number(record(stored).count ?? 0)
      // A throw here makes the record count as locked, which is how a negative count gets refused.
      if (count < 0) throw new Error('Nobody counts below zero.')
      return { count }
    },
    unreadable: 'Your goals could not be read, so nothing was changed.',
    creatorChanged: 'Your account changed. Open your goals again.',
  })
  return { core, store, count: () => store.change(({ count }) => ({ count: count + 1 })) }
}

test('changes build on each other, and a failed one costs only itself', async () => {
  const { core, store, count } = await goals()
  const failed = store.change(() => Promise.reject(new Error('The service is silent.')))
  await expect(Promise.all([count(), count()])).resolves.toEqual([{ count: 1 }, { count: 2 }])
  await expect(failed).rejects.toThrow('silent')
  const written = core.files.writes
  // Answering the very same object skips the write, so the counter must stand still.
  await store.change((saved) => saved)
  expect(core.files.writes).toBe(written)
  expect(JSON.parse(core.files.texts.get('/data/goals/ann.json')!)).toEqual({ count: 2 })
})

test('what could never be read again is refused, and leaves what was there', async () => {
  const { store, count } = await goals()
  await count()
  // The new value goes through `normalize` before it is written, and -1 throws there.
  await expect(store.change(() => ({ count: -1 }))).rejects.toThrow('nothing was changed')
  expect([await store.look(), await count()]).toEqual([{ value: { count: 1 }, state: 'intact' }, { count: 2 }])
})

test('a change never reaches the creator who took over meanwhile', async () => {
  const { core, store } = await goals()
  // The scope is taken at the call, for ann. When the edit ends, ben is the creator, so the check
  // before the write throws and neither file comes to be.
  const change = store.change(async () => {
    await core.settings.change({ creatorId: 'ben' })
    return { count: 9 }
  })
  await expect(change).rejects.toThrow('Open your goals again.')
  expect([await store.load('ann'), await store.load()]).toEqual([{ count: 0 }, { count: 0 }])
})

test('a locked file is left alone, a damaged one gives way', async () => {
  const { core, store, count } = await goals()
  const read = vi.spyOn(core.files, 'read').mockResolvedValue({ state: 'unreadable', value: undefined })
  expect(await store.look()).toEqual({ value: { count: 0 }, state: 'locked' })
  await expect(count()).rejects.toThrow('nothing was changed')
  // With `damaged` set the record starts from an empty one, so 0 becomes 1.
  read.mockResolvedValue({ state: 'unreadable', value: undefined, damaged: true })
  expect(await count()).toEqual({ count: 1 })
})
