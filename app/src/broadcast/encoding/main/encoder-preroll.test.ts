/*
 * Checks the warm-up of an encoder against fake pipes and a fake clock. The pipes record what they
 * took and can answer a chosen write late, and moving the clock forward decides which writes
 * finish and which run out of time. Pictures of two by two pixels keep a frame at 16 bytes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { primeBroadcastEncoder } from './encoder-preroll.ts'
import { fakePipe } from './fake-pipe.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const size = { width: 2, height: 2 }

test('gives a new encoder one second of black and silence, and leaves its pipes open', async () => {
  const [video, audio] = [fakePipe(), fakePipe()]
  await primeBroadcastEncoder({ ...size, video, audio, signal: new AbortController().signal })
  expect(video.taken).toEqual(Array.from({ length: 30 }, () => Buffer.alloc(16)))
  expect(Buffer.concat(audio.taken)).toEqual(Buffer.alloc(384_000))
  expect([video.writableEnded, audio.writableEnded]).toEqual([false, false])
})

test('keeps the pace of the stream, and stops between two pictures', async () => {
  const video = fakePipe()
  const stop = new AbortController()
  const run = primeBroadcastEncoder({ ...size, video, audio: null, signal: stop.signal, paced: true })
  // Attached before the clock moves, so that the rejection finds a handler. A run that succeeded
  // would give undefined and fail the check below.
  const failed = run.then(
    () => undefined,
    (error: Error) => error,
  )
  await vi.advanceTimersByTimeAsync(100)
  expect(video.taken.length).toBeLessThanOrEqual(4)
  const before = video.taken.length
  stop.abort()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await failed).toBeInstanceOf(Error)
  expect(video.taken).toHaveLength(before)
})

test('waits for an encoder that starts slowly, as long as it takes anything', async () => {
  // The first write takes longer than the usual 2000 ms and passes only because the limit is
  // 10,000 ms until two pictures are taken. The pictures need 4000 + 29 × 300 = 12,700 ms in all.
  const slow = () => fakePipe((write) => (write === 0 ? 4000 : 300))
  const [video, audio] = [slow(), slow()]
  const run = primeBroadcastEncoder({ ...size, video, audio, signal: new AbortController().signal, paced: true })
  await vi.advanceTimersByTimeAsync(14_000)
  await run
  expect([video.taken.length, Buffer.concat(audio.taken).length]).toEqual([30, 384_000])
})

test('names the write that an encoder never took', async () => {
  const run = primeBroadcastEncoder({
    ...size,
    video: fakePipe((write) => (write === 2 ? 9999 : 0)),
    audio: null,
    signal: new AbortController().signal,
  }).catch((error: Error) => error)
  // Two pictures are already through when the third hangs, so the short limit of 2000 ms applies.
  await vi.advanceTimersByTimeAsync(2000)
  expect(await run).toMatchObject({
    transportCause: 'write-timeout',
    message: 'Encoder preparation video frame 3/30 write timed out after 2000 ms.',
  })
})
