/*
 * Tests what is built on the capture helper: the window list, the fullscreen watcher, the sound of
 * a program and the load of the graphics card. Fake programs take the place of the helper, so a
 * test writes into its output and looks at the words it was started with. Timeouts and
 * `performance` run on a fake clock, which lets seconds pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import type { CaptureHelperPlace } from './capture-helper.ts'
import { BroadcastGpuPerformance, parseBroadcastGpuPerformance } from './gpu-performance.ts'
import { nativeCaptureInventory, parseNativeWindow, watchFullscreenCapture } from './native-windows.ts'
import { BroadcastProcessAudio } from './process-audio.ts'

// `setImmediate` stays real: `settled` waits for it and would hang if it were faked too.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }))
afterEach(() => void vi.useRealTimers())

function helperOf(inventory?: () => Promise<string>) {
  const { started, programs } = fakePrograms()
  const helper = { programs: { ...programs, run: inventory }, executable: 'capture', ownPid: 1 }
  const says = async (words: string | Buffer) => {
    // Pipe 1 is the helper's output. The helper must have been started before a test calls this.
    started.at(-1)!.pipes[1]!.write(words)
    await settled()
  }
  return { started, helper: helper as CaptureHelperPlace, says }
}
const settled = () => new Promise((resolve) => setImmediate(() => setImmediate(resolve)))
const allow = () => {}
/**
 * Its pid differs from `ownPid`, which is 1 here and is refused as a target.
 */
const game = { window: '42', pid: 42, created: '900' }

test('windows are listed with the run of their program, or not at all', async () => {
  const { helper } = helperOf(async () => JSON.stringify([{ ...game, title: 'Secret' }]))
  // The comparison is exact, so the title that the helper sent must not come through.
  expect(await nativeCaptureInventory(helper)).toEqual([game])
  for (const answer of ['', '{}', JSON.stringify(Array.from({ length: 257 }, () => game))])
    await expect(nativeCaptureInventory(helperOf(async () => answer).helper)).rejects.toThrow('unavailable.')
  // A window '0' with a program and a window without one are both refused; only all three zeros
  // together mean that there is none, as in the next test.
  for (const window of [
    { window: '0', pid: 12, created: '9' },
    { window: '1', pid: 0, created: '0' },
  ])
    expect(() => parseNativeWindow(window)).toThrow('invalid target')
})

test('a watcher tells every fullscreen window, and ends once with what it is not allowed to tell', async () => {
  const { started, helper, says } = helperOf()
  const told: unknown[] = []
  const failure = vi.fn()
  const state = { allowed: true }
  const check = () => expect(state.allowed).toBe(true)
  watchFullscreenCapture(helper, { check, target: (window) => void told.push(window), failure })
  // The second line is cut in the middle and has to wait for its end in the next chunk.
  await says(`${JSON.stringify(game)}\n{"window":"0",`)
  await says('"pid":0,"created":"0"}\n')
  expect(told).toEqual([game, { window: '0', pid: 0, created: '0' }])
  // From here `check` throws. The first line ends the watcher untold, and the second meets one
  // that has stopped, so `failure` stays at one call.
  state.allowed = false
  await says(`${JSON.stringify(game)}\n`)
  await says(`${JSON.stringify(game)}\n`)
  expect([told.length, failure.mock.calls.length]).toEqual([2, 1])
  // Arrays must match in length, so this also shows that the helper was asked to end just once.
  expect(started[0]).toMatchObject({ words: ['watch', '1'], ends: [{ words: 'q\n', patience: 1000 }] })
})

test.each([
  ['the app itself', `${JSON.stringify({ ...game, pid: 1 })}\n`],
  ['no record', 'null\n'],
  ['a line without an end', 'x'.repeat(8193)],
])('a watcher ends that tells of %s', async (_, words) => {
  const { helper, says } = helperOf()
  const failure = vi.fn()
  watchFullscreenCapture(helper, { check: allow, target: () => expect.unreachable(), failure })
  await says(words)
  expect(failure).toHaveBeenCalledOnce()
})

const listen = (pid = 42) => {
  const { started, helper, says } = helperOf()
  const audio = new BroadcastProcessAudio({ helper, target: { pid, created: '900' }, check: allow })
  return { started, says, audio }
}

test('a program is heard in whole frames from one helper, and is silent once it has ended', async () => {
  const { started, says, audio } = listen()
  expect(audio.read()).toHaveLength(0)
  expect(started[0]!.words).toEqual(['audio', '1', '42', '900'])
  await says('QIVA')
  // The nine bytes `QIVA48000` come in two pieces; the 8004 bytes behind them are sound.
  await says(Buffer.concat([Buffer.from('48000'), Buffer.alloc(8004, 1)]))
  // One read gives at most 7680 bytes, which is 960 frames of 8 bytes or 20 ms. Of the 8004 bytes
  // 8000 come out, and the last 4, half a frame, wait.
  expect([audio.read().length, audio.read().length]).toEqual([7680, 320])
  // With the 4 that waited these make 16 bytes, two whole frames, which can still be read after
  // the exit.
  await says(Buffer.alloc(12, 1))
  started[0]!.exit(0)
  await settled()
  expect([audio.read().length, audio.read().length]).toEqual([16, 0])
  expect(started).toHaveLength(1)
})

test('a page that was busy hears on from a quarter of a second ago', async () => {
  const { says, audio } = listen()
  audio.read()
  await says('QIVA48000')
  // A quarter of a second is 48,000 × 8 / 4 = 96,000 bytes. 96,080 arrive, so the oldest 80, the
  // ones, are dropped.
  await says(Buffer.concat([Buffer.alloc(80, 1), Buffer.alloc(96_000, 2)]))
  // 96,000 / 7680 is 12.5: twelve full reads, a half one and an empty one.
  const reads = Array.from({ length: 14 }, () => audio.read())
  expect(Buffer.concat(reads).equals(Buffer.alloc(96_000, 2))).toBe(true)
})

test.each<[string, (heard: ReturnType<typeof listen>) => unknown]>([
  ['says something else', ({ says }) => says('QIVB48000')],
  ['crashes', ({ started }) => started[0]!.exit(1)],
  ['never begins', () => vi.advanceTimersByTime(12_000)],
])('nothing else is heard in place of a helper that %s', async (_, happens) => {
  const heard = listen()
  heard.audio.read()
  await happens(heard)
  await settled()
  // An exit with code 0 gives silence, but these faults throw, so the caller can tell them apart.
  expect(() => heard.audio.read()).toThrow('No desktop fallback was selected.')
})

test('the app never hears itself', () => {
  expect(() => listen(1).audio.read()).toThrow('Tavrin audio cannot capture itself.')
})

test('the load of the graphics card is known while it is fresh', async () => {
  const { started, helper, says } = helperOf()
  const gpu = new BroadcastGpuPerformance(helper, allow)
  expect(gpu.read()).toBeNull()
  await says('{"gpuPercent":47,')
  await says('"basis":"busiest-engine"}\n')
  expect(gpu.read()).toBe(47)
  vi.advanceTimersByTime(3501)
  expect(gpu.read()).toBeNull()
  // A load above 100 is a fault for good: the valid 5 after it isn't taken, and no other helper is
  // started.
  await says('{"gpuPercent":101,"basis":"busiest-engine"}\n')
  await says('{"gpuPercent":5,"basis":"busiest-engine"}\n')
  expect(gpu.read()).toBeNull()
  expect(started).toHaveLength(1)
  // Null is a valid load, while an extra key such as `pid` spoils the whole line.
  expect(parseBroadcastGpuPerformance('{"gpuPercent":null,"basis":"busiest-engine"}')).toBeNull()
  expect(() => parseBroadcastGpuPerformance('{"gpuPercent":1,"basis":"busiest-engine","pid":4}')).toThrow('Invalid')
})
