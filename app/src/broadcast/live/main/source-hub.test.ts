/*
 * Checks how one source is shared among several encoders, using a small fake source whose pictures
 * and packet numbers the tests can change. The cases cover copied pictures, separate sound queues,
 * late joining, and the shared start and failure of sound.
 */
import { expect, test, vi } from 'vitest'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { BroadcastAudioDiagnosticError, type BroadcastPcmPacket } from '../../shared/sound.ts'
import { BroadcastSourceHub } from './source-hub.ts'

function source(options: Partial<BroadcastCanvasSource> = {}) {
  const pixels = Buffer.from([1, 2, 3, 4])
  const shown = { sequence: 1 }
  const sounds = { next: 0 }
  return {
    pixels,
    shown,
    sounds,
    dimensions: { width: 1920, height: 1080 },
    hasAudio: true,
    // Hands out the same buffer each time without declaring its frames immutable, so the hub has
    // to copy the pixels.
    sample: () => ({ sequence: shown.sequence, pixels }),
    take: async () => {},
    startAudio: vi.fn(async () => {}),
    pullAudio: vi.fn(async (): Promise<BroadcastPcmPacket | null> => {
      // Packets are numbered from 0. A test that raises this counter itself makes the source
      // appear to have lost a packet.
      sounds.next += 1
      return { sequence: sounds.next - 1, samples: new Float32Array(4096) }
    }),
    close: vi.fn(),
    ...options,
  }
}

test('all encoders of a canvas get the same picture, which no later paint changes', () => {
  const shared = source()
  const hub = new BroadcastSourceHub(shared, ['a', 'b'])
  const [a, b] = ['a', 'b'].map((id) => hub.lease(id, 'landscape'))
  const first = a!.sample()
  expect(b!.sample()).toBe(first)
  shared.pixels[0] = 9
  shared.shown.sequence = 2
  // The first picture keeps its 1 although the source's buffer now holds 9; the new sequence
  // number makes the hub take a fresh copy.
  expect([first.pixels[0], b!.sample().pixels[0]]).toEqual([1, 9])

  a!.close()
  expect(() => a!.sample()).toThrow()
  expect(shared.close).not.toHaveBeenCalled()
  b!.close()
  // The last lease has already closed the source, so this call must not close it again.
  hub.close()
  expect(shared.close).toHaveBeenCalledTimes(1)
})

test('an encoder that is slow with its sound loses its own alone, and is told how much', async () => {
  const shared = source()
  const hub = new BroadcastSourceHub(shared, ['a', 'b'])
  const [a, b] = ['a', 'b'].map((id) => hub.lease(id, 'landscape'))
  await Promise.all([a!.startAudio(), b!.startAudio()])
  const [one, other] = await Promise.all([a!.pullAudio(), b!.pullAudio()])
  expect(one).toBe(other)
  // These pulls read packets 1 to 25. The other queue holds 24, so packet 1 is pushed out when 25
  // arrives.
  for (let pull = 0; pull < 25; pull++) expect((await a!.pullAudio())!.gap).toBeUndefined()
  // This is the source's packet 2, numbered 1 because this encoder has taken only one so far. The
  // gap reports the 2048 frames of the dropped packet.
  expect(await b!.pullAudio()).toMatchObject({ sequence: 1, gap: { sourceLoss: 0, backlog: 2048 } })
  expect(await b!.pullAudio()).toMatchObject({ sequence: 2 })
  expect(shared.startAudio).toHaveBeenCalledTimes(1)
})

test('a canvas that joins later counts from 0, and still sees what the source itself lost', async () => {
  const shared = source()
  const hub = new BroadcastSourceHub(shared, ['a'])
  const a = hub.lease('a', 'landscape')
  await a.startAudio()
  await a.pullAudio()
  await a.pullAudio()
  hub.addLease('b')
  expect(() => hub.addLease('c')).toThrow('Both canvas sources are already leased.')
  const b = hub.lease('b', 'landscape')
  // Packet 2 also lands in the queue of b, whose startAudio then empties it.
  const early = await a.pullAudio()
  await b.startAudio()
  const first = (await b.pullAudio())!
  expect(first.samples, 'sound from before its picture').not.toBe(early!.samples)
  const sequences = [first.sequence, (await b.pullAudio())!.sequence]
  // Skips source packet 5, so packet 6 follows 4. The loss of one moves b's next number from 2 to
  // 3.
  shared.sounds.next += 1
  sequences.push((await b.pullAudio())!.sequence)
  expect(sequences).toEqual([0, 1, 3])
  expect(shared.startAudio).toHaveBeenCalledTimes(1)
})

test('one encoder that fails while it starts keeps no other from its sound, and a failed sound is told to all', async () => {
  const failure = { version: 1, kind: 'audio-failure', cause: 'selected-track-ended' } as const
  const hub = new BroadcastSourceHub(source({ pullAudio: async () => null, audioFailure: failure }), [
    'a',
    'b',
    'closed',
    'ending',
  ])
  const [a, b, closed] = ['a', 'b', 'closed'].map((id) => hub.lease(id, 'landscape'))
  // Not awaited yet: the start stays pending until each of the four shares is ready, closed or
  // excused.
  const started = Promise.all([a!.startAudio(), b!.startAudio()])
  closed!.close()
  hub.excuse('ending')
  await started
  for (const lease of [a, b]) await expect(lease!.pullAudio()).rejects.toBeInstanceOf(BroadcastAudioDiagnosticError)
  expect(() => hub.validateCanvas('portrait')).toThrow('Prepare the selected output canvases first.')
})
