import { expect, test, vi } from 'vitest'
import { SceneSession } from './scene-session.ts'

const layer = (type: string, id = type) => ({ id, type, visible: true, sourceId: id })
const scene = (id: string) => ({
  id,
  kind: 'live',
  layers: [layer('alerts'), layer('foreground'), layer('background')],
})

function engine() {
  return {
    prepare: vi.fn(async () => ({})),
    commit: vi.fn(async () => {}),
    release: vi.fn(async () => {}),
    commitBatch: vi.fn(async () => {}),
  }
}

test('a scene that was edited while it was prepared is not shown', async () => {
  const shows = engine()
  const session = new SceneSession(shows, scene('one'))
  // Not awaited: `apply` has already copied the draft and waits for the engine, so the edit below
  // lands in the middle of preparation.
  const applying = session.apply(0)
  session.edit(scene('two'))
  await expect(applying).rejects.toThrow('live scene preserved')
  expect([shows.commit.mock.calls.length, shows.release.mock.calls.length]).toEqual([0, 1])
  // The one edit raised the revision to 1, so that is the number to apply.
  expect((await session.apply(1)).program?.id).toBe('two')
})

test('two outputs change together, or neither does', async () => {
  const shows = engine()
  const pair = [new SceneSession(shows, scene('one')), new SceneSession(shows, scene('two'))]
  shows.commitBatch.mockRejectedValueOnce(new Error('No frame.'))
  await expect(SceneSession.applyTogether(pair, [0, 0])).rejects.toThrow('No frame.')
  expect(pair.map(({ state }) => [state.program, state.applying])).toEqual([
    [null, false],
    [null, false],
  ])
  const states = await SceneSession.applyTogether(pair, [0, 0])
  expect(states.map(({ program }) => program?.id)).toEqual(['one', 'two'])
  // Two scenes are prepared in each of the two attempts, and the failed attempt releases its pair
  // as well.
  expect(shows.release).toHaveBeenCalledTimes(4)
})
