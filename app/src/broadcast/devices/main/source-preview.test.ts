/*
 * Checks that a private preview needs consent, belongs to one creator and session, and closes its
 * picture once on each way out. The fake source counts its closings, and the tests that stop early
 * hold back the opening with a promise they settle themselves, which fixes the order of stop and
 * arrival.
 */
import { expect, test, vi } from 'vitest'
import { BroadcastSourcePreview } from './source-preview.ts'

function createPreview() {
  const source = { close: vi.fn(), monitorAudio: vi.fn(async () => {}), isClosed: () => false }
  const state = { sessionId: 'now', open: async () => source }
  const preview = new BroadcastSourcePreview({
    authority: () => ({ creatorId: 'ada', sessionId: state.sessionId, allowed: true }),
    // Looked up at each call, so a test can still replace or spy on state.open after the preview
    // was made.
    open: () => state.open(),
  })
  return { preview, source, state }
}

test('a preview opens only what was approved, one at a time', async () => {
  const { preview, source, state } = createPreview()
  const open = vi.spyOn(state, 'open')
  await expect(preview.start('plan', false)).rejects.toThrow('Approve the selected private preview')
  expect(open).not.toHaveBeenCalled()
  expect(await preview.start('plan', true)).toEqual({ active: true, ready: true })
  await expect(preview.start('another', true)).rejects.toThrow('Approve the selected private preview')
  await preview.stop()
  expect(source.close).toHaveBeenCalledOnce()
})

test('a preview ends with its creator, and its picture is closed once', async () => {
  const { preview, source, state } = createPreview()
  await preview.start('plan', true)
  state.sessionId = 'next'
  // Reading the state is what notices the new session and ends the attempt. The stop() after it
  // finds nothing left to close.
  expect(preview.state).toEqual({ active: false, ready: false })
  await preview.stop()
  expect(source.close).toHaveBeenCalledOnce()
})

test('a picture that comes after the creator has stopped is closed', async () => {
  const { preview, source, state } = createPreview()
  const late = Promise.withResolvers<typeof source>()
  state.open = () => late.promise
  const starting = preview.start('plan', true)
  // stop() aborts at once but waits for the opening, so it must not be awaited before the picture
  // arrives.
  const stopping = preview.stop()
  late.resolve(source)
  await expect(starting).rejects.toThrow('Private preview was canceled.')
  await stopping
  // The late picture is closed on arrival, and the check after it throws before any sound is
  // monitored.
  expect([source.close.mock.calls.length, source.monitorAudio.mock.calls.length]).toEqual([1, 0])
})

test('a preview that is stopped while it opens says so, whatever broke off with it', async () => {
  const { preview, state } = createPreview()
  const opening = Promise.withResolvers<never>()
  state.open = () => opening.promise
  const starting = preview.start('plan', true)
  const stopping = preview.stop()
  opening.reject(new Error('Output was closed.'))
  // Once the attempt was aborted, start() reports the cancellation in place of the error that came
  // from the opening.
  await expect(starting).rejects.toThrow('Private preview was canceled.')
  await stopping
  expect(preview.active).toBe(false)
})

test('a microphone that is gone is told, and nothing stays open', async () => {
  const { preview, source } = createPreview()
  // The picture is already held when its sound fails, so ending the attempt closes it. Nobody
  // canceled, so the error is passed on unchanged.
  source.monitorAudio.mockRejectedValue(new Error('A selected microphone is unavailable.'))
  await expect(preview.start('plan', true)).rejects.toThrow('A selected microphone is unavailable.')
  expect([preview.active, source.close.mock.calls.length]).toEqual([false, 1])
})
