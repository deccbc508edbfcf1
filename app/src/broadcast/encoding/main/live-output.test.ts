/*
 * Drives a BroadcastLiveOutput through whole attempts against fake programs, a fake clock and a
 * generated source, and reads the result from its state. The output helper builds one with
 * defaults that succeed, and goneLive takes it as far as the live phase. A test then breaks or
 * stops one thing, lets time pass and checks phase, stage, failure and stop reason. Nothing moves
 * without pass, because the timers stand still between calls. The fake program's pipes are
 * addressed by index: 0 takes the picture, 1 carries progress, 3 takes the sound and 4 brings
 * encoded output back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import { BroadcastLiveOutput } from './live-output.ts'
import type { BroadcastLiveOutputOptions } from './services.ts'
import { createTestSource } from './test-source.ts'

// setImmediate is left out of this list and so stays real; pass needs it to let stream callbacks
// run while the clock is held.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] }))
afterEach(() => void vi.useRealTimers())

const destination = { server: 'rtmp://127.0.0.1/app', key: 'live_secret' }
const runtime = {
  ffmpeg: '/runtime/ffmpeg',
  ffprobe: '/runtime/ffprobe',
  outputRoot: '/videos',
  encoder: 'h264_mf',
} as const

/**
 * Advances in steps of at most 20 ms and yields to the real event loop after each, so that pipe
 * events are handled before later timers fire. pass(50) moves by 20, 20 and 10.
 */
async function pass(milliseconds: number): Promise<void> {
  for (let left = milliseconds; left > 0; left -= 20) {
    await vi.advanceTimersByTimeAsync(Math.min(20, left))
    await new Promise((later) => setImmediate(later))
  }
}

interface Setup {
  options?: Partial<BroadcastLiveOutputOptions>
  source?: Partial<BroadcastCanvasSource>
  endsWhenAsked?: boolean
}

/**
 * Case options are spread last and replace any default, even with undefined. The helper's start
 * gives consent, so a refusal has to come from somewhere else.
 */
function output({ options, source, endsWhenAsked = true }: Setup = {}) {
  const { started, programs } = fakePrograms({ endsWhenAsked })
  const size = { width: 64, height: 36 }
  const close = vi.fn()
  const onLive = vi.fn()
  const encoder = new BroadcastLiveOutput({
    runtime,
    programs,
    check() {},
    verify: async () => {},
    // The case's source members come after the generated ones, so a case replaces just what it
    // wants to break.
    openOutput: async () => ({ ...createTestSource({ size }), close, ...source }),
    onState() {},
    onLive,
    encodedOutput: { write() {}, end() {} },
    ...options,
  })
  const start = () => encoder.start('plan', destination, true)
  return { encoder, start, started, close, onLive }
}

/**
 * Enough frames and bytes for an encoder past its preroll to count as delivering.
 */
const delivering = { frame: 40, total_size: 200_000, progress: 'continue' }

/** Past the first second that nobody sees, and live. */
async function goneLive(setup: Setup = {}) {
  // The order matters: 1500 ms take the attempt past its preroll, and only then does the report
  // arrive. The last 20 ms let it be read from the pipe.
  const made = output(setup)
  made.start()
  await pass(1500)
  made.started[0]!.report(delivering)
  await pass(20)
  expect(made.encoder.state).toMatchObject({ phase: 'live', live: true, diagnostic: { stage: 'live', failure: null } })
  return made
}

test('is live only once the encoder has delivered more than its first, unseen second', async () => {
  const { encoder, start, started, onLive } = output()
  expect(start()).toMatchObject({ phase: 'starting', attempt: 1 })
  await pass(500)
  // Frames and bytes already arrive here, but at 500 ms the attempt is still in its preroll and
  // they make nothing live.
  started[0]!.report({ frame: 9, total_size: 61_656, progress: 'continue' })
  await pass(20)
  expect(encoder.state).toMatchObject({ phase: 'starting', diagnostic: { stage: 'preroll', videoFrames: 9 } })
  await pass(1000)
  // Each report falls short in one way: 30 frames are no more than the unseen second, 1 frame is
  // fewer still, and 33 frames come with no bytes. The 90,000 bytes of the first report don't make
  // up for the 0 in the last.
  for (const [frame, total_size] of [
    [30, 90_000],
    [1, 0],
    [33, 0],
  ] as const) {
    started[0]!.report({ frame, total_size, progress: 'continue' })
    await pass(20)
    expect(encoder.state).toMatchObject({ phase: 'starting', diagnostic: { stage: 'media' } })
  }
  // Enough frames and bytes in the same report are what makes it live.
  started[0]!.report({ frame: 33, total_size: 90_000, progress: 'continue' })
  await pass(20)
  expect(encoder.state.phase).toBe('live')
  expect(onLive).toHaveBeenCalledTimes(1)
})

test('a stop closes everything once, and its program ends before the output does', async () => {
  const { encoder, started, close } = await goneLive()
  // The phase changes before the promise is awaited, so a caller sees the stop at once.
  const stopped = encoder.stop()
  expect(encoder.state.phase).toBe('stopping')
  // A pipe that breaks during a stop is part of the ending: failure has to stay null and the
  // reason stays the user's.
  started[0]!.pipes[0]!.destroy(new Error('EPIPE'))
  await pass(100)
  await stopped
  expect(encoder.state).toMatchObject({
    phase: 'idle',
    diagnostic: { failure: null, stopReason: 'user-stop', exitCode: 0 },
  })
  expect([encoder.needsClose, close.mock.calls.length]).toEqual([false, 1])
  expect(started[0]!.pipes[3]!.destroyed).toBe(true)
  // A late report from the ended program must not be counted for the next attempt, which begins
  // with 0 progress events.
  started[0]!.report(delivering)
  expect(encoder.start('plan', destination, true)).toMatchObject({ attempt: 2, diagnostic: { progressEvents: 0 } })
  await encoder.close()
})

/**
 * Stands for a step that never settles; a stop has to get past it without waiting for it.
 */
const never = new Promise<never>(() => {})

// The times choose the stage: 100 ms is enough to hang in readiness or sources, 500 ms lies inside
// the preroll and 1500 ms after it. An exit code is expected only in the last two, where a program
// has been started.
test.each<[string, Setup, number, object]>([
  ['readiness', { options: { verify: () => never } }, 100, { stage: 'readiness' }],
  ['sources', { options: { openOutput: () => never } }, 100, { stage: 'sources' }],
  ['preroll', {}, 500, { stage: 'preroll', exitCode: 0 }],
  ['sound', { source: { startAudio: () => never } }, 1500, { stage: 'sound', exitCode: 0 }],
])('can be stopped during %s', async (_, setup, time, diagnostic) => {
  const { encoder, start } = output(setup)
  start()
  await pass(time)
  const stopped = encoder.close()
  await pass(100)
  await stopped
  expect(encoder.state).toMatchObject({
    phase: 'idle',
    diagnostic: { failure: null, stopReason: 'session-close', ...diagnostic },
  })
})

// The stop ends while the source is still being opened. When that source arrives it belongs to no
// running attempt, so it has to be closed, and no program may be started for it.
test('closes a source that comes after the stop', async () => {
  const late = Promise.withResolvers<BroadcastCanvasSource>()
  const close = vi.fn()
  const { encoder, start, started } = output({ options: { openOutput: () => late.promise } })
  start()
  await pass(50)
  await encoder.stop()
  late.resolve({ ...createTestSource({ size: { width: 64, height: 36 } }), close })
  await pass(50)
  expect([close.mock.calls.length, started.length]).toEqual([1, 0])
})

/**
 * The word in these errors is looked for in the state afterwards, together with the stream key's,
 * so a failure may show its kind but never its message.
 */
const refuses = (sentence: string) => () => Promise.reject(new Error(sentence))

test.each<[string, Setup, number, object]>([
  [
    'a readiness check that fails',
    { options: { verify: refuses('private') } },
    100,
    { stage: 'readiness', failure: 'preparation' },
  ],
  [
    'a source that fails',
    { options: { openOutput: refuses('private') } },
    100,
    { stage: 'sources', failure: 'preparation' },
  ],
  [
    'sound that fails',
    { source: { startAudio: refuses('private') } },
    1500,
    { stage: 'sound', failure: 'preparation' },
  ],
  [
    'sound that never starts',
    { source: { startAudio: () => never } },
    26_000,
    { stage: 'sound', failure: 'confirmation-timeout' },
  ],
  ['an encoder that never reports', {}, 26_000, { stage: 'media', failure: 'confirmation-timeout' }],
  [
    'an encoder that can not be started',
    {
      options: {
        programs: {
          // Throws at once instead of rejecting, so the attempt has to catch both kinds of
          // failure.
          start: () => {
            throw new Error('private')
          },
        },
      },
    },
    100,
    { failure: 'launch' },
  ],
])('fails at %s, and tells nothing of its words', async (_, setup, time, diagnostic) => {
  const { encoder, start, close } = output(setup)
  start()
  await pass(time)
  expect(encoder.state).toMatchObject({ phase: 'failed', diagnostic: { stopReason: 'failure', ...diagnostic } })
  expect(encoder.needsClose).toBe(false)
  // Zero is right where the failure comes before there is a source to close; twice would be wrong
  // everywhere.
  expect(close.mock.calls.length).toBeLessThanOrEqual(1)
  expect(JSON.stringify(encoder.state)).not.toMatch(/private|secret/)
})

// Each act breaks a running output in one place. A broken picture pipe is told as such, while a
// broken sound pipe is put down to the program's exit. The 9000 characters hold no line end, so
// they never become a complete progress line.
test.each<[string, (made: Awaited<ReturnType<typeof goneLive>>) => unknown, object]>([
  ['its program ends by itself', ({ started }) => started[0]!.exit(1), { failure: 'encoder-exit', exitCode: 1 }],
  ['its pipe breaks', ({ started }) => started[0]!.pipes[0]!.destroy(new Error('EPIPE')), { failure: 'video-pipe' }],
  [
    'its program is gone, and its sound is the first to notice',
    ({ started }) => started[0]!.pipes[3]!.destroy(new Error('EPIPE')),
    { failure: 'encoder-exit' },
  ],
  [
    'its progress has no end',
    ({ started }) => started[0]!.pipes[1]!.write('x'.repeat(9000)),
    { failure: 'progress-invalid' },
  ],
])('a live output fails when %s', async (_, act, diagnostic) => {
  const made = await goneLive()
  act(made)
  await pass(200)
  expect(made.encoder.state).toMatchObject({ phase: 'failed', diagnostic: { stopReason: 'failure', ...diagnostic } })
  expect(made.close).toHaveBeenCalledTimes(1)
})

// Here sound only ever returns null and can't report the loss itself, so the throwing sample comes
// first. Since isClosed is true by then, runLivePumps reports audio-delivery instead of
// video-delivery.
test('a source that has ended, as when a camera is unplugged, is told as such when the picture notices it first', async () => {
  const { sample } = createTestSource({ size: { width: 64, height: 36 } })
  let unplugged = false
  const source = {
    sample() {
      if (unplugged) throw new Error('A selected video device disconnected.')
      return sample()
    },
    isClosed: () => unplugged,
    pullAudio: async () => null,
  }
  const { encoder } = await goneLive({ source })
  unplugged = true
  await pass(200)
  expect(encoder.state).toMatchObject({ phase: 'failed', diagnostic: { failure: 'audio-delivery' } })
})

test('what its outputs throw fails the output, and nothing else', async () => {
  const write = () => {
    throw new Error('Generated encoded feed is invalid.')
  }
  const { encoder, started } = await goneLive({ options: { encodedOutput: { write, end() {} } } })
  // Bytes on this pipe reach the write that throws. The error has to end up in the state and not
  // escape from the stream's callback.
  started[0]!.pipes[4]!.write('no stream')
  await pass(200)
  expect(encoder.state).toMatchObject({ phase: 'failed', diagnostic: { failure: 'video-delivery' } })
})

// The first enforceAccess passes its check and changes nothing. The second stops the output, and
// for this reason the phase ends as failed, where a user's stop ends as idle.
test('another creator ends it as failed', async () => {
  const check = vi.fn()
  const { encoder } = await goneLive({ options: { check } })
  encoder.enforceAccess()
  expect(encoder.state.phase).toBe('live')
  check.mockImplementation(() => {
    throw new Error('Creator changed.')
  })
  encoder.enforceAccess()
  await pass(200)
  const failed = { failure: 'access-check-failed', stopReason: 'access-check-failed' }
  expect(encoder.state).toMatchObject({ phase: 'failed', diagnostic: failed })
})

// While the program's end is unknown, a further stop rejects again and a new start is refused, so
// two programs can't run side by side. Only the exit that is seen at last clears needsClose, and
// the attempt then counts as failed.
test('says so when nobody knows whether its program has ended, until it has', async () => {
  const { encoder, started } = await goneLive({ endsWhenAsked: false })
  const sentence = 'Encoder shutdown is unconfirmed. Keep Tavrin open.'
  await expect(encoder.stop()).rejects.toThrow(sentence)
  expect([encoder.state.phase, encoder.needsClose]).toEqual(['unconfirmed', true])
  await expect(encoder.stop()).rejects.toThrow(sentence)
  expect(() => encoder.start('plan', destination, true)).toThrow('Confirm your prepared stream')
  started[0]!.exit()
  await pass(20)
  expect([encoder.state.phase, encoder.needsClose]).toEqual(['failed', false])
})

// A take that works leaves the output live. One that rejects makes it unconfirmed although its
// program still runs, so needsClose stays true and an ordinary stop can still bring it to idle.
test('a scene that nobody saw change leaves it unconfirmed, and running', async () => {
  const take = vi.fn(async () => {})
  const { encoder } = await goneLive({ source: { take } })
  await encoder.take('second')
  expect(take).toHaveBeenCalledWith('second')
  take.mockRejectedValue(new Error('The page is gone.'))
  await expect(encoder.take('third')).rejects.toThrow('The page is gone.')
  expect([encoder.state.phase, encoder.needsClose]).toEqual(['unconfirmed', true])
  await encoder.stop()
  expect(encoder.state.phase).toBe('idle')
})

test('publishes by itself through a relay, and tells how far that got', async () => {
  const told: string[] = []
  // Makes a callback that notes its word with the attempt's number, so that both order and owner
  // can be compared.
  const said = (word: string) => (attempt: number) => void told.push(`${word} ${attempt}`)
  const relay = {
    args: ['rtmp://127.0.0.1:5/app/name'],
    target: 'matched',
    secure: false,
    transport: null,
    close: vi.fn(),
  }
  const delivery = {
    begin: said('begin'),
    compareSpawnTarget: (attempt: number, target: string) => void told.push(`${target} ${attempt}`),
    spawned: said('spawned'),
    progress: said('progress'),
    transport() {},
    closed: said('closed'),
    // Throws on purpose: a delivery record that can't be read must not disturb the attempt.
    snapshot: () => {
      throw new Error('private')
    },
    invalidate() {},
  }
  const ingest = { open: async () => relay, check() {}, asksForTest: () => true }
  // With encodedOutput undefined, start asks ingest to check the destination, and the relay's
  // address becomes the program's last argument.
  const { encoder, started } = await goneLive({ options: { encodedOutput: undefined, ingest, delivery } as never })
  expect(started[0]!.words.slice(-5)).toEqual(['-f', 'flv', '-flvflags', 'no_duration_filesize', relay.args[0]])
  expect(encoder.state.diagnostic).toMatchObject({ bandwidthTest: true })
  await encoder.stop()
  expect(told).toEqual(['begin 1', 'matched 1', 'spawned 1', 'progress 1', 'closed 1'])
  expect(relay.close).toHaveBeenCalled()
})

test('an overload ends with the stream that it took along', async () => {
  // Every packet claims a backlog of 2048 samples, about 43 ms at 48 kHz, so the debt grows for as
  // long as sound is pulled.
  const tone = createTestSource({ size: { width: 64, height: 36 } })
  const pullAudio = async () => {
    const packet = await tone.pullAudio()
    return packet && { ...packet, gap: { sourceLoss: 0, backlog: 2048 } }
  }
  const { encoder, started } = await goneLive({ source: { startAudio: tone.startAudio, pullAudio } })
  await pass(500)
  started[0]!.exit(1)
  await pass(200)
  const { overload } = encoder.state.diagnostic
  expect(overload).toMatchObject({ state: 'overloaded', events: 1 })
  // Five more seconds must leave the report as it was; durations that still counted after the end
  // would have grown.
  await pass(5000)
  expect(encoder.state.diagnostic.overload).toEqual(overload)
})
