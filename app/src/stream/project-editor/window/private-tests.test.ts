/*
 * Checks that a private test waits for the save, gives up with the right words, and falls silent
 * once it is stopped or another project is open. Each case starts `play` without awaiting it, then
 * settles the save and lets faked time run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPrivateTests } from './private-tests.ts'

// Waiting for the preview takes up to 50 pauses of 100 ms. Fake timers let those five seconds pass
// at once.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function mounted({ ready = true, failed = false } = {}) {
  let finishSave = (_saved: boolean) => {}
  const editing = {
    creator: 'ann',
    project: { id: 'live', canvasFormat: 'landscape' },
    // The save stays pending until `saved` settles it, which leaves room to stop or switch project
    // in between.
    save: () => new Promise<boolean>((settle) => (finishSave = settle)),
  }
  const preview = { ready, failed, retry: vi.fn(), test: vi.fn(() => true) }
  const say = vi.fn()
  const tests = createPrivateTests({ editing } as never, preview, say)
  // 6000 ms is more than the 5000 ms that `play` waits at most, so it has given its answer by
  // then.
  const saved = async (done: boolean) => {
    finishSave(done)
    await vi.advanceTimersByTimeAsync(6000)
  }
  return { ...tests, editing, preview, say, saved, last: () => say.mock.lastCall?.[0] as string }
}

const sample = { name: 'alert box' }

test('a test plays once, of what is saved', async () => {
  const { play, preview, saved, last } = mounted()
  void play('alert', sample)
  // The save is still pending here, so nothing may have played yet.
  expect(preview.test).not.toHaveBeenCalled()
  await saved(true)
  expect(preview.test.mock.calls).toEqual([[{ kind: 'alert' }]])
  expect(last()).toContain('Playing a private alert test.')
})

test.each([
  ['the project is not saved', {}, false, 'Save this project before testing'],
  ['the preview never reports', { ready: false }, true, 'Preview is still loading'],
  ['a page of the preview failed', { ready: false, failed: true }, true, 'Select Retry preview'],
])('when %s, it says so and plays nothing', async (_, options, done, words) => {
  const { play, preview, saved, last } = mounted(options)
  void play('alert', sample)
  await saved(done)
  expect(preview.test).not.toHaveBeenCalled()
  expect(last()).toContain(words)
})

test('whoever stops it, or opens another project, hears no more of it', async () => {
  const stopped = mounted()
  void stopped.play('alert', sample)
  stopped.stop()
  await stopped.saved(true)
  // The last sentence must still be the one from `stop`: the earlier attempt may not speak after
  // it.
  expect([stopped.preview.test.mock.calls.length, stopped.last()]).toEqual([0, 'Preview cleared.'])

  const left = mounted()
  void left.play('alert', sample)
  // `play` noted `live` when it began, so it finds another project once the save is done.
  left.editing.project.id = 'brb'
  await left.saved(true)
  expect(left.preview.test).not.toHaveBeenCalled()
})
