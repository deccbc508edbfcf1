/*
 * Two frame pumps draw on one shared list of pictures under fake timers. One sink finishes each
 * write after 1 ms, the other needs 100 ms for its first five, so the pumps let go of a picture at
 * different moments. Both must still receive 30 full pictures of 16 bytes, and afterwards only the
 * newest picture may have pixels.
 */
import { Writable } from 'node:stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BroadcastBufferedFramePump } from '../../encoding/main/buffered-pumps.ts'
import { HeldFrame } from './held-frame.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a picture stays whole until the encoder that hesitates has taken it, and keeps no memory afterwards', async () => {
  const painted: HeldFrame[] = []
  const begun = performance.now()
  const sample = () => {
    const sequence = Math.floor((performance.now() - begun) / 30)
    // Within one 30 ms step both pumps get the same object: at 65 ms the sequence is 2 for either.
    if (painted.at(-1)?.sequence !== sequence) painted.push(new HeldFrame(sequence, Buffer.alloc(16, sequence)))
    return painted.at(-1)!
  }
  const encode = (firstWrites: number) => {
    const taken: number[] = []
    const sink = new Writable({
      write(bytes: Buffer, _, done) {
        const take = () => {
          taken.push(bytes.length)
          done()
        }
        setTimeout(take, taken.length < 5 ? firstWrites : 1)
      },
    })
    const options = { width: 2, height: 2, fps: 30, frames: 30, sample, sink, immutableSamples: true } as const
    return { taken, run: new BroadcastBufferedFramePump(options).start() }
  }
  const encoders = [encode(1), encode(100)]
  await vi.advanceTimersByTimeAsync(3000)
  await Promise.all(encoders.map(({ run }) => run))
  for (const { taken } of encoders) expect(taken).toEqual(Array(30).fill(16))
  // Letting go detaches the memory, so the length of a freed picture reads 0.
  expect(painted.filter(({ pixels }) => pixels.length > 0)).toEqual([painted.at(-1)])
})
