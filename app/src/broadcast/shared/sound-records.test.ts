/*
 * Holds the sound records to their rules: what is copied, what is refused, and when a report may
 * carry them. One valid `record` and a `context` that matches it are the base, and the refusal
 * cases change one thing about them, so that a null has one cause. The last two tests cover the
 * memory of a first failure and the numbering of sources.
 */
import { expect, test } from 'vitest'
import { AudioFailureMemory, BroadcastAudioDiagnosticError, broadcastAudioError } from './sound.ts'
import type { SoundObservationV1 } from './sound-observation.ts'
import {
  emptySoundMain,
  projectSoundObservation,
  readSoundSource,
  SoundSourceBindings,
  soundCounter,
  soundObservation,
} from './sound-records.ts'

/**
 * The numbers agree with each other: 100 packets of 2048 frames are 204,800 frames, and sequences
 * count from 0, so the last of 100 is 99.
 */
const worklet = {
  atFrame: 204_800,
  sampleRate: 48_000,
  produced: 100,
  producedSeq: 99,
  creditDelivered: 96,
  creditDeliveredSeq: 95,
  credits: 0,
  failedFrame: null,
} as const
const record: SoundObservationV1 = {
  version: 1,
  source: 1,
  generation: 7,
  state: 'running',
  audioCause: null,
  freeze: 'none',
  main: emptySoundMain(),
  renderer: null,
  worklet,
  rendererBasis: 'none',
  workletBasis: 'pcm-message',
  clipped: false,
}
const feeds = (output: number, attempt: number) => ({ output, source: 1, generation: 7, attempt })
const context = { source: 1, generation: 7, routes: [{ output: 2, attempt: 19 }], reportBytes: 0, eventCount: 0 }

test('a record is copied exactly, without a part that is wrong', () => {
  expect(soundObservation(record)).toEqual(record)
  // 5 is one above the most credits a record may hold. Only the worklet part falls away, and its
  // basis with it; the rest of the record stays.
  expect(soundObservation({ ...record, worklet: { ...worklet, credits: 5 } })).toMatchObject({
    worklet: null,
    workletBasis: 'none',
  })
})

test.each([
  ['a field too many', { ...record, path: 'C:\\Users' }],
  ['a field that is computed', Object.defineProperty({ ...record }, 'state', { get: () => expect.unreachable() })],
  ['another word', { ...record, state: 'Webcam' }],
  ['no main part', { ...record, main: null }],
])('no record is read that has %s', (_, value) => {
  // The computed field throws if it is ever read, and only this call would show that:
  // `readSoundSource` catches the error and answers null either way.
  expect(soundObservation(value)).toBeNull()
  expect(readSoundSource({ soundObservation: value })).toBeNull()
})

test('a report names the outputs that the sound feeds in their present attempt', () => {
  expect(projectSoundObservation(record, [feeds(2, 19)], context)).toEqual({
    soundObservation: record,
    soundAssociations: [feeds(2, 19)],
  })
  const largest = { ...record, generation: 2_147_483_647 }
  const routes = [1, 2, 3, 4, 5, 6].map((output) => ({ output, attempt: 2_147_483_647 }))
  const all = routes.map((route) => ({ ...route, source: 1, generation: largest.generation }))
  // Six outputs with the longest numbers must still fit: 20,000 bytes and 64 for separators leave
  // 4512, so the projection's own bound of 4096 is the tighter one.
  const full = { ...context, generation: largest.generation, routes, reportBytes: 20_000 }
  expect(projectSoundObservation(largest, all, full)?.soundAssociations).toHaveLength(6)
})

test.each([
  ['an earlier attempt', [feeds(2, 18)], context],
  ['one output twice', [feeds(2, 19), feeds(2, 19)], context],
  ['another generation', [], { ...context, generation: 8 }],
  ['a report without room', [], { ...context, reportBytes: 24_000 }],
])('a report leaves the sound out: %s', (_, associations, around) => {
  // An empty list of associations is valid by itself, so the last two cases fail by their context
  // alone. With 24,000 bytes used, 24,576 - 24,000 - 64 leaves 512, too few for this record.
  expect(projectSoundObservation(record, associations, around)).toBeNull()
})

test('the first reason for which a sound stopped stays', () => {
  const cause = (word: string) => ({ version: 1, kind: 'audio-failure', cause: word })
  const memory = new AudioFailureMemory()
  // What isn't a failure record leaves the memory empty, so the next cause still counts as the
  // first.
  expect(memory.capture(new Error('rtmp://secret'))).toBeNull()
  memory.capture(cause('context-state'))
  expect(memory.capture(cause('processor-error'))).toEqual(cause('context-state'))
  expect(broadcastAudioError(new BroadcastAudioDiagnosticError(memory.value))).toEqual(cause('context-state'))
})

test('counts and generations stop at their bounds', () => {
  expect(soundCounter(4_294_967_295)).toBe(4_294_967_295)
  // One number is left. The first source takes it, the second gets none, and the first keeps its
  // own when bound again, since known sources are looked up before the bound is checked.
  const bindings = new SoundSourceBindings(2_147_483_646)
  const [first, second] = [{}, {}]
  expect([bindings.bind(first), bindings.bind(second), bindings.bind(first)]).toEqual([
    2_147_483_647,
    undefined,
    2_147_483_647,
  ])
  expect(bindings.owns(second, 2_147_483_647)).toBe(false)
})
