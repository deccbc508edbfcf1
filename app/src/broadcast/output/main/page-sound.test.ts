/*
 * Feeds `PageSound` made-up answers of the page and checks what `pull` returns, what it keeps as
 * observation and what it reports as failure. The answers pass through the same checks as real
 * ones, since only the asking function is replaced.
 */
import { expect, test, vi } from 'vitest'
import { PageSound } from './page-sound.ts'

const observation = { renderer: null, worklet: null, workletBasis: 'none', clipped: true }
/**
 * 4096 floats of 4 bytes make 16384 bytes, the one length that is accepted.
 */
const samples = Buffer.from(new Float32Array(4096).fill(0.25).buffer).toString('base64')

function ask(answer: unknown) {
  const failure = vi.fn()
  return { failure, sound: new PageSound(async () => answer, failure) }
}

test('a packet comes as the page sent it, with what the page counted', async () => {
  const { sound } = ask({ value: { sequence: 3, samples }, observation })
  expect(await sound.pull()).toEqual({ sequence: 3, samples: new Float32Array(4096).fill(0.25) })
  expect(sound.observation).toEqual({ ...observation, rendererBasis: 'read-response' })
  sound.ended({ ...observation, clipped: false })
  expect(sound.observation).toMatchObject({ rendererBasis: 'end-response', clipped: false })
  expect(await ask({ value: null, observation: null }).sound.pull()).toBeNull()
})

test('the reason for which the page lost its sound is told', async () => {
  const { sound, failure } = ask({ value: { version: 1, kind: 'audio-failure', cause: 'context-state' }, observation })
  expect(await sound.pull()).toBeNull()
  expect(failure).toHaveBeenCalledWith('context-state')
})

// Cutting 8 base64 characters takes away 6 bytes and leaves valid base64, so only the length is
// wrong.
test.each([
  ['a short packet', { value: { sequence: 0, samples: samples.slice(8) }, observation }],
  ['a packet without a number', { value: { samples }, observation }],
  ['another answer', { value: 'C:\\Users', observation }],
  ['no answer', undefined],
])('%s is refused without a word of it', async (_, answer) => {
  // Anchored at both ends, so that nothing from the answer, such as the path above, can slip into
  // the message.
  await expect(ask(answer).sound.pull()).rejects.toThrow(/^Shared Sound response could not be validated\.$/)
})
