/*
 * Joins a real CapturePackets to a real PulledPackets with plain callbacks, so packets go one way
 * and credits come back at once. The first test follows sequence numbers and counters through
 * taking and closing. The second shows the two ways a sound ends here: nobody takes it, or a
 * packet comes out of turn.
 */
import { expect, test, vi } from 'vitest'
import type { AudioPortMessage } from '../audio-port.ts'
import { CapturePackets } from './capture-packets.ts'
import { PulledPackets } from './pulled-packets.ts'

/** The audio thread and the page, without a browser between them. */
function connect() {
  const ends = vi.fn()
  // Each object needs the other. This callback names capture before it exists, which works because
  // it runs only when a packet is taken.
  const pulled = new PulledPackets(({ dequeuedSequence }) => capture.credit(dequeuedSequence))
  const capture: CapturePackets = new CapturePackets((message) => {
    const cause = pulled.add(message)
    if (cause) ends(cause)
  }, 'page')
  const produce = (count: number) => {
    for (let packet = 0; packet < count; packet += 1) capture.take([new Float32Array(2048)], 0)
  }
  const take = (count: number) => Array.from({ length: count }, () => pulled.take()?.sequence)
  return { pulled, produce, take, ends }
}

test('packets are taken in order, each makes room for another, and all are counted', () => {
  const { pulled, produce, take, ends } = connect()
  pulled.reach('armed')
  produce(4)
  // The fifth take finds an empty queue and gets null, which the optional chaining turns into
  // undefined.
  expect(take(5)).toEqual([0, 1, 2, 3, undefined])
  produce(4)
  expect(take(3)).toEqual([4, 5, 6])
  expect(ends).not.toHaveBeenCalled()
  // Eight packets came and seven were taken, so one waits and the last sequences are 7 and 6. The
  // peak stays at the four that waited together.
  const counted = {
    renderer: {
      received: 8,
      receivedSeq: 7,
      pulled: 7,
      pulledSeq: 6,
      creditPosted: 7,
      creditPostedSeq: 6,
      queueDepth: 1,
      queuePeak: 4,
      startState: 'armed',
    },
    worklet: { produced: 8 },
    workletBasis: 'pcm-message',
    clipped: false,
  }
  expect(pulled.observation).toMatchObject(counted)
  pulled.close()
  expect(pulled.take()).toBeNull()
  // Closing empties the queue, yet the depth is still 1, since the observation was frozen before.
  expect(pulled.observation).toMatchObject(counted)
})

test('sound that nobody takes ends, and so does a packet out of turn', () => {
  const { pulled, produce, ends } = connect()
  // Nothing is taken, so no credit returns. Four packets get through, then a single failure is
  // told, and the sixth adds no second one.
  produce(6)
  expect(ends.mock.calls).toEqual([['worklet-failure']])
  expect(pulled.observation).toMatchObject({ workletBasis: 'failed-message', worklet: { produced: 4 } })
  // The size is right, but a new queue expects sequence 0, so the order alone is the reason for
  // the refusal.
  const late = { type: 'pcm', sequence: 7, samples: new ArrayBuffer(16_384) } as AudioPortMessage
  expect(new PulledPackets(() => {}).add(late)).toBe('packet-contract')
})
