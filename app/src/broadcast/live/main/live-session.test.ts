/*
 * Runs whole live sessions against fake programs, test sources and a fake clock, and judges them
 * by their state, by the programs they launched and by whether their sources were closed. Nothing
 * moves by itself: a test starts something, lets fake time pass, and has the programs report
 * progress before outputs count as live. A call that needs time to finish is therefore started
 * first and awaited after the clock has moved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BroadcastLiveRoute } from '../../destinations/routes.ts'
import { createTestSource } from '../../encoding/main/index.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastIngestConnection } from '../../shared/ingest.ts'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import { SCENE_MEDIA_BROKEN } from '../../shared/scene-media-error.ts'
import { BroadcastLiveSession } from './live-session.ts'
import type { BroadcastLiveSessionOptions } from './services.ts'

// The performance clock is faked together with the timers, so that measured ages and time limits
// move in step.
beforeEach(
  () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setImmediate', 'performance', 'Date'] }),
)
afterEach(() => void vi.useRealTimers())

/**
 * Even with 0 this lets pending promise chains and timers that are due run on.
 */
const settle = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

const route = (id: string, canvas: BroadcastCanvas = 'landscape'): BroadcastLiveRoute => ({
  id,
  name: id,
  canvas,
  enabled: true,
  platform: 'custom',
  destination: { server: 'rtmp://h/app', key: `secret-${id}` },
})

const small = { landscape: { width: 32, height: 18 }, portrait: { width: 18, height: 32 } }

function scene(options: Partial<BroadcastLiveSessionOptions> = {}) {
  const { started, programs } = fakePrograms()
  const sources: BroadcastCanvasSource[] = []
  const session = new BroadcastLiveSession({
    runtime: { ffmpeg: 'ffmpeg', ffprobe: 'ffprobe', outputRoot: '/', encoder: 'h264_mf' },
    programs,
    check() {},
    verifyRoutes: async () => {},
    async openOutput() {
      const source = createTestSource({ size: small })
      sources.push(source)
      return source
    },
    onState() {},
    onLive() {},
    openIngest: async () => ({ args: ['rtmp://local/qiv'], target: '', secure: false, transport: null, close() {} }),
    ...options,
  })
  // The number of pipes tells the two kinds of program apart: five for an encoder, three for a
  // copy that sends an encoder's packets on.
  const encoders = () => started.filter(({ pipes }) => pipes.length === 5)
  const copies = () => started.filter(({ pipes }) => pipes.length === 3)
  /** Everything that runs tells that it streams. */
  const stream = async () => {
    await settle(2000)
    // The array is read at this moment, so programs launched during the first two seconds report
    // here.
    for (const program of started) program.report({ frame: 90, total_size: 90_000, progress: 'continue' })
    await settle(100)
    // Copies report a second time with higher numbers, 120 frames after 90 and 99,000 bytes after
    // 90,000, so that they show progress once the encoder has reported.
    for (const program of copies()) program.report({ frame: 120, total_size: 99_000, progress: 'continue' })
    await settle(100)
  }
  return { session, started, sources, encoders, copies, stream }
}

test('one encoder feeds all outputs of a canvas, and a second canvas comes and goes beside it', async () => {
  const { session, sources, encoders, copies, stream } = scene()
  expect(session.startRoutes('plan', [route('a'), route('b')], true, undefined, true).phase).toBe('starting')
  await stream()
  expect(session.state).toMatchObject({ phase: 'live', outputs: [{ live: true }, { live: true }] })
  // Two landscape outputs share one encoder and one source, and each has a copy of its own.
  expect([encoders().length, copies().length, sources.length]).toEqual([1, 2, 1])

  // Not awaited here: it can't finish before stream() moves the clock and lets the new programs
  // report.
  const added = session.startCanvas('plan', [route('p', 'portrait')], true)
  await stream()
  expect((await added).outputs).toHaveLength(3)
  expect(session.state.outputs.map(({ live }) => live)).toEqual([true, true, true])
  await session.stopCanvas('portrait')
  expect(session.state).toMatchObject({ phase: 'live', live: true })

  const again = session.startCanvas('plan', [route('p', 'portrait')], true)
  await stream()
  await again
  expect(session.state.outputs).toHaveLength(3)
  // The keys of the routes all begin with this word, so a state that held a destination would be
  // caught.
  expect(JSON.stringify(session.state)).not.toContain('secret')

  await session.stop()
  // Still one source after portrait was added, stopped and added again: the canvases share the one
  // opened first.
  expect([session.needsClose, sources.length, sources[0]!.isClosed!()]).toEqual([false, 1, true])
  expect(session.state.phase).toBe('idle')
})

test('an encoder starts once every output can take its packets, however long that takes', async () => {
  const relay = Promise.withResolvers<BroadcastIngestConnection>()
  const { session, encoders, copies, stream } = scene({ openIngest: () => relay.promise })
  session.startRoutes('plan', [route('a')], true, undefined, true)
  // The connection is still pending after five seconds, and the encoder has to be held back for
  // all of that time.
  await settle(5000)
  expect(encoders()).toHaveLength(0)
  relay.resolve({ args: ['rtmp://local/qiv'], target: '', secure: false, transport: null, close() {} })
  await stream()
  expect([copies().length, session.state.live]).toEqual([1, true])
  await session.stop()
})

test('an output that is stopped leaves the others live, and the last one takes the encoder with it', async () => {
  const { session, stream, sources } = scene()
  session.startRoutes('plan', [route('a'), route('b')], true, undefined, true)
  await stream()
  await session.stop('a')
  expect(session.state).toMatchObject({ phase: 'live', outputs: [{ phase: 'idle' }, { phase: 'live' }] })
  await session.stop('b')
  // The encoder and the source end after the last output, so their closing gets a turn before it
  // is checked.
  await settle()
  expect([session.needsClose, sources[0]!.isClosed!()]).toEqual([false, true])
})

test('an encoder that dies ends all that it fed, with its own reason', async () => {
  const { session, encoders, stream } = scene()
  session.startRoutes('plan', [route('a'), route('b')], true, undefined, true)
  await stream()
  encoders()[0]!.exit(1)
  // Long enough for time limits on closing to run out as well.
  await settle(10_000)
  expect(session.state).toMatchObject({ phase: 'failed', live: false })
  // Both outputs name the encoder's exit as the cause, not the loss of their own packets that
  // follows from it.
  expect(session.state.outputs.map(({ diagnostic }) => diagnostic.failure)).toEqual(['encoder-exit', 'encoder-exit'])
  expect(session.needsClose).toBe(false)
})

// Each of these promises stays pending for good, so a stop that waited for the stage to finish
// would hang the test.
test.each<[string, Partial<BroadcastLiveSessionOptions>]>([
  ['readiness', { verifyRoutes: () => new Promise(() => {}) }],
  ['sources', { openOutput: () => new Promise(() => {}) }],
])('a stop in the stage of %s ends the start at once, and nothing was launched', async (stage, options) => {
  const { session, started } = scene(options)
  session.startRoutes('plan', [route('a')], true, undefined, true)
  await settle()
  await session.stop()
  // A stop that was asked for is no failure: the phase goes back to idle, and the stage tells how
  // far the start had come.
  expect(session.state).toMatchObject({ phase: 'idle', diagnostic: { stage, failure: null, stopReason: 'user-stop' } })
  expect([session.needsClose, started.length]).toEqual([false, 0])
})

test('a source that opens after the stop is closed, and what fails to open is told without its words', async () => {
  const late = Promise.withResolvers<BroadcastCanvasSource>()
  const slow = scene({ openOutput: () => late.promise })
  slow.session.startRoutes('plan', [route('a')], true, undefined, true)
  await settle()
  await slow.session.stop()
  const source = createTestSource({ size: small })
  // By now the session has stopped, so nobody else would close this source.
  late.resolve(source)
  await settle()
  expect(source.isClosed!()).toBe(true)

  // The message holds a device path. The state may carry the stage and a failure code, but none of
  // the message.
  const broken = scene({ openOutput: async () => Promise.reject(new Error('/dev/video0 is secret')) })
  broken.session.startRoutes('plan', [route('a')], true, undefined, true)
  await settle()
  expect(broken.session.state).toMatchObject({
    phase: 'failed',
    diagnostic: { stage: 'sources', failure: 'preparation' },
  })
  expect(JSON.stringify(broken.session.state)).not.toContain('secret')

  // This one message is recognised and becomes a reason of its own, which still doesn't repeat the
  // error's text.
  const unseen = scene({ openOutput: async () => Promise.reject(new Error(SCENE_MEDIA_BROKEN)) })
  unseen.session.startRoutes('plan', [route('a')], true, undefined, true)
  await settle()
  expect(unseen.session.state.diagnostic).toMatchObject({ startReason: 'media-broken' })
})

test('another creator ends the stream, and so does a scene change that nobody confirms', async () => {
  let owned = true
  const check = () => {
    if (!owned) throw new Error('Creator changed.')
  }
  const first = scene({ check })
  first.session.startRoutes('plan', [route('a')], true, undefined, true)
  await first.stream()
  owned = false
  // The check passed at the start and throws from here on. enforceAccess() turns that into a stop
  // with its own reason instead of throwing.
  first.session.enforceAccess()
  await settle(10_000)
  expect(first.session.state).toMatchObject({
    phase: 'failed',
    outputs: [{ diagnostic: { failure: 'access-check-failed' } }],
  })

  const second = scene()
  second.session.startRoutes('plan', [route('a')], true, undefined, true)
  await second.stream()
  second.sources[0]!.take = () => Promise.reject(new Error('no answer'))
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it comes.
  const taken = expect(second.session.take('next')).rejects.toThrow('Scene change was not confirmed.')
  await settle(10_000)
  await taken
  expect(second.session.state.outputs[0]?.diagnostic.failure).toBe('scene-change-failed')
})

test('what can’t work is refused before anything opens', async () => {
  const { session, sources, stream } = scene()
  const seven = Array.from({ length: 7 }, (_, index) => route(String(index)))
  expect(() => session.startRoutes('plan', seven, true, undefined, true)).toThrow('six')
  expect(() => session.startRoutes('plan', [route('a')], false)).toThrow('Confirm')
  expect(sources).toHaveLength(0)
  session.startRoutes('plan', [route('a')], true, undefined, true)
  await stream()
  // startRoutes() throws at once, while startCanvas() is async and rejects, hence the two ways of
  // expecting an error.
  expect(() => session.startRoutes('plan', [route('a')], true, undefined, true)).toThrow('Stop active output')
  // Another id and another canvas, but the same server and key as the running output: the endpoint
  // alone makes it a duplicate.
  const again = { ...route('x', 'portrait'), destination: route('a').destination }
  await expect(session.startCanvas('plan', [again], true)).rejects.toThrow('distinct stream endpoint')
  await session.close()
})

test('outputs with an encoder of their own share one source, and each ends by itself', async () => {
  const { session, sources, encoders, copies, stream } = scene()
  // Without the last argument the outputs aren't shared, so each gets an encoder that publishes by
  // itself.
  session.startRoutes('plan', [route('a'), route('p', 'portrait')], true)
  await stream()
  expect(session.state).toMatchObject({
    phase: 'live',
    outputs: [
      { id: 'a', live: true, reconnect: null },
      { id: 'p', live: true },
    ],
  })
  // Two encoders and no copies, yet one source, although the outputs are on different canvases.
  expect([encoders().length, copies().length, sources.length]).toEqual([2, 0, 1])
  expect(encoders().map(({ words }) => words.at(-1))).toEqual(['rtmp://local/qiv', 'rtmp://local/qiv'])
  // The running stream gets this request and refuses it, so it doesn't count as an attempt.
  await expect(session.startCanvas('plan', [route('b')], true)).rejects.toThrow('before changing encoding mode')

  encoders()[0]!.exit(1)
  await settle(10_000)
  expect(session.state).toMatchObject({ phase: 'live', outputs: [{ phase: 'failed' }, { phase: 'live' }] })
  // The source has to outlive the failed output, because the portrait encoder still reads from it.
  // It closes with the last one.
  expect(sources[0]!.isClosed!()).toBe(false)
  await session.stop('p')
  expect([session.needsClose, sources[0]!.isClosed!()]).toEqual([false, true])

  session.start('plan', route('a').destination, true)
  await stream()
  sources[1]!.take = () => Promise.reject(new Error('no answer'))
  await expect(session.take('next')).rejects.toThrow('Scene change was not confirmed.')
  // The second start that got past the checks, so attempt 2. The unconfirmed scene change has
  // ended its one output, and with it the stream.
  expect(session.state).toMatchObject({ phase: 'failed', attempt: 2, outputs: [{ id: 'primary', phase: 'failed' }] })
  expect(session.needsClose).toBe(false)
})
