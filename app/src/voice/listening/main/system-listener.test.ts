/*
 * Runs `SystemListener` against a fake recognizer on in-memory pipes. The tests speak the
 * recognizer's side of the line protocol by hand: READY first, then TEXT or ERROR with base64 for
 * each LISTEN or CONVERSE. They show that a recognizer is kept after a good or silent turn and
 * replaced after a failed one. The real script is only examined as text, not run.
 */
import { PassThrough } from 'node:stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LISTENING_ABORTED, NOT_UNDERSTOOD, NOTHING_HEARD } from '../listening-texts.ts'
import { recognitionScript } from './recognition-script.ts'
import { type Recognizer, SystemListener } from './system-listener.ts'

const base64 = (text: string) => Buffer.from(text).toString('base64')

/**
 * Each start adds an entry to `started`, so its length counts the recognizers, and `started[1]` is
 * the one begun after a failure.
 */
function startFake() {
  const started: {
    say(line: string): Promise<void>
    exit(fault?: Error): Promise<void>
    asked(): string
    kill: () => void
  }[] = []
  // Gives the stream events and promise callbacks that a line sets off time to run before the test
  // looks at the result.
  const settle = () => new Promise<void>((done) => setImmediate(done))
  const listener = new SystemListener(() => {
    const [input, output] = [new PassThrough(), new PassThrough()]
    const ending = Promise.withResolvers<{ code: undefined; fault?: Error }>()
    const kill = vi.fn()
    started.push({
      async say(line) {
        output.write(`${line}\r\n`)
        await settle()
      },
      async exit(fault) {
        ending.resolve({ code: undefined, ...(fault && { fault }) })
        await settle()
      },
      // Reading empties the pipe, so each call shows only the commands written since the last one.
      asked: () => String(input.read() ?? ''),
      kill,
    })
    return { pipes: [input, output, undefined], closed: ending.promise, kill } as unknown as Recognizer
  })
  return { listener, started }
}

// `setImmediate` has to stay real, because `settle` waits for it and would otherwise never finish.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

test('one warm recognizer serves turn after turn, and a silent one leaves it warm', async () => {
  const { listener, started } = startFake()
  const first = listener.listen(true)
  const [recognizer] = started
  // No command may be sent before READY, although the turn has already been asked for.
  expect(recognizer!.asked()).toBe('')
  await recognizer!.say('READY')
  expect(recognizer!.asked()).toBe('CONVERSE\n')
  await expect(listener.listen()).rejects.toThrow('already listening')
  // A line that is neither TEXT nor ERROR is passed over, and the turn goes on.
  await recognizer!.say('What is this?')
  await recognizer!.say(`TEXT:${base64(' Hey Wisto, café ')}`)
  expect(await first).toBe('Hey Wisto, café')
  const silent = listener.listen()
  expect(recognizer!.asked()).toBe('LISTEN\n')
  // The expectation is attached before the answer is sent, so the rejection never stands
  // unhandled.
  const heard = expect(silent).rejects.toThrow(NOTHING_HEARD)
  await recognizer!.say('TEXT:')
  await heard
  expect(started).toHaveLength(1)
})

test.each([
  [
    'says what is wrong',
    (fake: ReturnType<typeof startFake>) => fake.started[0]!.say(`ERROR:${base64('No device.')}`),
    'No device.',
  ],
  ['dies', (fake: ReturnType<typeof startFake>) => fake.started[0]!.exit(), 'stopped'],
  [
    'never begins',
    (fake: ReturnType<typeof startFake>) => fake.started[0]!.exit(new Error('ENOENT')),
    'Could not start',
  ],
  ['never answers', async () => void vi.advanceTimersByTime(22_000), 'timed out'],
  ['is stopped', async ({ listener }: ReturnType<typeof startFake>) => listener.stop(), LISTENING_ABORTED],
])('a recognizer that %s ends the turn, and the next one starts afresh', async (_, happen, sentence) => {
  const fake = startFake()
  const turn = expect(fake.listener.listen()).rejects.toThrow(sentence)
  await happen(fake)
  await turn
  expect(fake.started[0]!.kill).toHaveBeenCalledTimes(1)
  const next = fake.listener.listen()
  // The abandoned recognizer speaks while the second turn waits. If its line counted, that turn
  // would end with “too late”.
  await fake.started[0]!.say(`TEXT:${base64('too late')}`)
  await fake.started[1]!.say('READY')
  await fake.started[1]!.say(`TEXT:${base64('clip that')}`)
  expect(await next).toBe('clip that')
})

test('the recognizer takes the microphone for one turn only, and gives it back whatever happens', () => {
  const turn = recognitionScript.slice(recognitionScript.indexOf('while'))
  // `[^}]+` allows no closing brace between attaching the microphone and recognizing, so both must
  // stand in one block, and the `finally` must start by releasing it.
  expect(turn).toMatch(/SetInputToDefaultAudioDevice[^}]+Recognize[\s\S]+finally \{\s+\$engine\.SetInputToNull/)
  expect(recognitionScript).toContain(`'${NOT_UNDERSTOOD}'`)
})
