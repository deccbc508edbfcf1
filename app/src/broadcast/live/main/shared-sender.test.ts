/*
 * Drives BroadcastSharedSender with fake programs and a fake clock, and checks its state as
 * connections are confirmed, lost, made anew and given up. scene builds a sender and records what
 * each program receives, and live brings one through its confirmation first. started lists the
 * programs in order of launch, so a second entry means a second connection. Pipe 0 of a program
 * takes the packets, and pipe 1 carries its progress.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { EncodedPacketInfo } from '../../shared/encoded-packet.ts'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import { BroadcastSharedSender, type BroadcastSharedSenderOptions } from './shared-sender.ts'

const groupKey = 'a'.repeat(64)
const key = 'live_secret'
const relay = { args: ['rtmp://127.0.0.1:1/app/qiv'], target: '', secure: false, transport: null, close() {} }
/**
 * At these rates two seconds are 1,540,000 bytes, which the sender raises to its floor of 2 MiB
 * for the queue and 4 MiB for a program whose platform hasn't answered. With 30 fps, 31 frames are
 * the least that count as live.
 */
const profile = { width: 1920, height: 1080, fps: 30, videoKbps: 6000, audioKbps: 160, quality: 'speed' } as const

// Retry times are read from performance, so it has to move with the timers. What isn't listed
// stays real, which lets the streams' own ticks run.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] }))
afterEach(() => void vi.useRealTimers())

/**
 * Even 0 milliseconds are of use: timers that are due run, and pending promises get their turn.
 */
const settle = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

interface Scene extends Partial<BroadcastSharedSenderOptions> {
  endsWhenAsked?: boolean
}

function scene({ endsWhenAsked = true, ...options }: Scene = {}) {
  const { started, programs: fakes } = fakePrograms({ endsWhenAsked })
  /** All that each program was sent. */
  const heard: string[] = []
  const programs = {
    start(...words: Parameters<typeof fakes.start>) {
      const program = fakes.start(...words)
      const index = heard.push('') - 1
      // Gives each program its own text, so that what a second connection was sent can be told
      // from the first. Listening also keeps the pipe flowing.
      started.at(-1)!.pipes[0]!.on('data', (bytes) => (heard[index] += String(bytes)))
      return program
    },
  } as unknown as typeof fakes
  const onLive = vi.fn()
  const sender = new BroadcastSharedSender('one', groupKey, {
    ffmpeg: 'ffmpeg',
    programs,
    profile,
    check() {},
    onState() {},
    onLive,
    openIngest: async () => relay,
    ...options,
  })
  let sequence = 0
  const send = (kind: EncodedPacketInfo['kind'], keyframe = false, words = `${kind}${keyframe ? '!' : ''};`) => {
    const bytes = Buffer.from(words)
    // The sequence doubles as both timestamps and runs on across connections, since the encoder
    // doesn't notice a reconnect.
    const info = { groupKey, sequence, kind, keyframe, dtsMs: sequence, ptsMs: sequence }
    sequence += 1
    return sender.queue.enqueue({ info, byteLength: bytes.length, copy: () => bytes })
  }
  return { sender, started, heard, onLive, send }
}

async function live(options?: Scene) {
  const here = scene(options)
  here.sender.start({ server: 'rtmp://h/app', key })
  await settle()
  // These three packets are kept by the sender and sent again at the head of each new connection,
  // where later tests look for them.
  for (const kind of ['header', 'video-config', 'audio-config'] as const) here.send(kind)
  here.sender.mediaReady()
  here.started[0]!.report({ frame: 31, total_size: 9000, progress: 'continue' })
  await settle()
  expect(here.sender.state.live).toBe(true)
  return here
}

test('an output is live when its platform took more than a second of pictures from a live encoder', async () => {
  const { sender, started, onLive } = scene()
  sender.start({ server: 'rtmp://h/app', key })
  await settle()
  const [copy] = started
  // Plenty of frames and bytes, but mediaReady hasn't been called, so the output stays 'starting'.
  copy!.report({ frame: 90, total_size: 9000, progress: 'continue' })
  await settle()
  expect(sender.state.phase).toBe('starting')
  sender.mediaReady()
  // Neither is enough: 30 frames don't exceed the 30 fps of the profile, and 90 frames without a
  // byte show no output.
  for (const report of [
    { frame: 30, total_size: 9000 },
    { frame: 90, total_size: 0 },
  ]) {
    copy!.report({ ...report, progress: 'continue' })
    await settle()
    expect(sender.state.live).toBe(false)
  }
  copy!.report({ frame: 31, total_size: 9000, progress: 'continue' })
  await settle()
  expect([sender.state.phase, onLive.mock.calls.length]).toEqual(['live', 1])
  expect(JSON.stringify([sender.state, copy!.words])).not.toContain(key)

  await sender.stop('user-stop')
  expect(sender.state).toMatchObject({ phase: 'idle', diagnostic: { stopReason: 'user-stop', failure: null } })
})

test('a lost connection is made anew, and begins with a whole picture', async () => {
  const { sender, started, heard, onLive, send } = await live()
  started[0]!.exit(1)
  // The first retry waits 2000 ms, so at 1900 no second program exists yet.
  await settle(1900)
  expect(started).toHaveLength(1)
  expect(sender.state).toMatchObject({ phase: 'starting', reconnect: { state: 'waiting', attempt: 1, maxAttempts: 4 } })
  // The queue accepts this whole picture, yet it is missed, because no connection exists. It is
  // absent from heard[1] below.
  expect(send('video', true)).toBe(true)
  await settle(200)
  // These two come before a whole picture and are dropped by the new connection.
  for (const kind of ['video', 'audio'] as const) send(kind)
  send('video', true)
  send('audio')
  await settle()
  expect(heard[1]).toBe('header;video-config;audio-config;video!;audio;')
  expect(sender.reconnect?.state).toBe('connecting')

  started[1]!.report({ frame: 31, total_size: 9000, progress: 'continue' })
  await settle()
  expect(sender.state).toMatchObject({
    phase: 'live',
    reconnect: null,
    diagnostic: { reconnectAttempts: 1, reconnects: 1, failure: null },
  })
  // Being live again doesn't announce the output a second time.
  expect(onLive).toHaveBeenCalledTimes(1)
  await sender.stop('user-stop')
})

test('a platform may answer a new connection late, and then gets the newest pictures', async () => {
  const { sender, started, heard, send } = await live()
  started[0]!.exit(1)
  await settle(2000)
  const input = started[1]!.pipes[0]!
  // Corking holds the bytes back, as a platform that hasn't answered would.
  input.cork()
  const long = 'x'.repeat(2 * 1024 * 1024)
  // One such packet fills the 2 MiB queue alone, so each is handed over before the next. Together
  // they reach the 4 MiB a waiting program may hold.
  for (const keyframe of [true, false]) {
    send('video', keyframe, long)
    await settle()
  }
  // All three are skipped, the whole picture too, because the backlog is still far above 512 KiB.
  // After the uncork only the next whole picture passes.
  for (const keyframe of [false, true, false]) send('video', keyframe)
  await settle(14_000)
  expect(sender.reconnect?.state).toBe('connecting')
  input.uncork()
  for (const keyframe of [false, true]) send('video', keyframe)
  await settle()
  expect(heard[1]).toBe(`header;video-config;audio-config;${long}${long}video!;`)
  await sender.stop('user-stop')
})

test('an uplink that is too slow for a while is a lost connection', async () => {
  const { sender, started, send } = await live()
  const slow = started[0]!.pipes[0]!
  // Each write ends within the 1500 ms stall limit. The second packet, queued at 100 ms, starts
  // only at 1200 and is unfinished at 2100, when it passes the queue's age limit of 2000 ms.
  slow._write = (_bytes, _encoding, done) => void setTimeout(done, 1200)
  slow._writev = (_pieces, done) => void setTimeout(done, 1200)
  send('video', true)
  await settle(100)
  send('video')
  await settle(2100)
  expect(sender.reconnect?.state).toBe('waiting')
  await settle(2000)
  expect(started).toHaveLength(2)
  await sender.stop('user-stop')
})

test('an output that stays away is given up after four attempts', async () => {
  const { sender, started } = await live()
  for (const wait of [2000, 5000, 10_000, 20_000]) {
    // The second program ends with a launch error, which must use up an attempt like any other
    // drop.
    started.at(-1)!.exit(1, started.length === 2 ? new Error('It could not be started.') : undefined)
    await settle(wait)
  }
  started.at(-1)!.exit(1)
  await settle(600_000)
  expect(started).toHaveLength(5)
  expect(sender.state).toMatchObject({
    phase: 'failed',
    reconnect: null,
    diagnostic: { failure: 'encoder-exit', reconnectAttempts: 4, reconnects: 0, reconnectExhausted: true },
  })
  expect(sender.needsClose).toBe(false)
})

test('a platform that hangs up and then never answers is a lost connection, not a broken encoder', async () => {
  let hangUp: (() => void) | undefined
  const { sender, started } = await live({
    async openIngest(_, { onTransport }) {
      // Keeps the callback of the first connection only; the later ones end without a word from
      // the platform.
      hangUp ??= onTransport
      return relay
    },
  })
  hangUp!()
  for (const wait of [2000, 5000, 10_000, 20_000, 0]) {
    started.at(-1)!.exit(1)
    await settle(wait)
  }
  expect(sender.state).toMatchObject({
    phase: 'failed',
    diagnostic: { failure: 'encoder-exit', encoderCause: 'network' },
  })
})

test('a platform that stops reading is left at once, by killing the program that hangs on it', async () => {
  const { sender, started, send } = await live()
  const stuck = started[0]!.pipes[0]!
  // The callback is never called, so the write stays pending until the stall limit of 1500 ms.
  stuck._write = () => {}
  stuck._writev = () => {}
  send('video', true)
  await settle(1500)
  expect(sender.reconnect?.state).toBe('waiting')
  await settle(2000)
  expect(started).toHaveLength(2)
  await sender.stop('user-stop')
  expect(sender.state.phase).toBe('idle')
})

test.each<[string, (here: ReturnType<typeof scene>) => unknown]>([
  ['confirmation-timeout', () => settle(25_000)],
  ['encoder-exit', ({ started }) => started[0]!.exit(1)],
  ['progress-invalid', ({ started }) => started[0]!.pipes[1]!.write('x'.repeat(9000))],
  ['scene-change-failed', ({ sender }) => sender.stop('scene-change-failed')],
])('an output that was never live ends with %s, and isn’t tried again', async (failure, deed) => {
  const here = scene()
  here.sender.start({ server: 'rtmp://h/app', key })
  await settle()
  await deed(here)
  // Longer than the four retry delays together, which are 37 seconds, so a retry would have shown
  // up.
  await settle(60_000)
  expect(here.sender.state).toMatchObject({ phase: 'failed', diagnostic: { failure } })
  expect([here.started.length, here.sender.needsClose]).toEqual([1, false])
})

test('what can’t be started fails without a program, and one that nobody sees end is said to be in doubt', async () => {
  const refused = scene()
  // The server lacks a path and is refused inside start itself, hence the state can be checked
  // without settling.
  refused.sender.start({ server: 'rtmp://h', key })
  expect(refused.sender.state).toMatchObject({ phase: 'failed', diagnostic: { failure: 'launch' } })
  expect(refused.sender.needsClose).toBe(false)

  const { sender } = await live({ endsWhenAsked: false })
  // The expectation is attached before the clock moves, or the rejection would go unhandled when
  // the 7000 ms for closing run out.
  const stopped = expect(sender.stop('user-stop')).rejects.toThrow('Keep Tavrin open')
  await settle(7000)
  await stopped
  expect(sender.state.phase).toBe('unconfirmed')
})
