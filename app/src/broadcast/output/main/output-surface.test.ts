/*
 * Puts the output surface through its life with a false window, page and sound receiver. `open`
 * builds a surface whose page answers from a table, and hands out the means to paint a picture,
 * fail the sound or crash the page. The tests cover how pictures are cut and reused, and the many
 * ways an output ends: whoever is waiting must hear the reason, and the window must be destroyed
 * exactly once where that is counted.
 */
import { EventEmitter } from 'node:events'
import type { BrowserWindow, MessagePortMain } from 'electron'
import { expect, test, vi } from 'vitest'
import type { BroadcastAudioCause } from '../../shared/sound.ts'
import type { OutputConfiguration } from '../output-configuration.ts'
import { BroadcastOutputSurface, type OutputSurfaceOptions } from './output-surface.ts'

const runId = '0f8fad5b-d9cb-469f-a165-70867728950e'
const origin = 'http://127.0.0.1:17841'
/**
 * In dual mode the canvases fit side by side: 1920 + 1080 makes the width of 3000, and the taller
 * portrait gives the height of 1920.
 */
const configuration = { input: { mode: 'dual' }, graphics: [], bindings: [] } as unknown as OutputConfiguration

/** A picture that only counts how often its pixels are fetched. */
function picture(fetched: string[], width = 3000, height = 1920): object {
  const size = { width, height }
  // Notes each cut and answers a picture of the new size, so that a crop followed by a resize ends
  // with pixels of the right length.
  const cut = (name: string) => (area: typeof size) => {
    fetched.push(`${name} ${area.width} × ${area.height}`)
    return picture(fetched, area.width, area.height)
  }
  return {
    isEmpty: () => false,
    getSize: () => size,
    crop: cut('crop'),
    resize: cut('resize'),
    // Four bytes for each pixel.
    toBitmap: () => new Uint8Array(width * height * 4),
    toJPEG: () => Buffer.from('jpeg'),
  }
}

/** A hidden window whose page answers as `page` says; what isn't there never answers. */
function open(page: Record<string, unknown> = {}, more: Partial<OutputSurfaceOptions> = {}) {
  // The log of crops and resizes, in order, shared by all pictures of this window.
  const fetched: string[] = []
  const answers: Record<string, unknown> = {
    prepareOutput: { width: 3000, height: 1920 },
    bindOutputAudioPort: true,
    takeOutput: 'live',
    ...page,
  }
  const contents = Object.assign(new EventEmitter(), {
    id: 7,
    setFrameRate() {},
    postMessage() {},
    // Paints in a later task, so the surface has to wait for its picture as it would with a
    // window.
    invalidate: () => void setTimeout(paint),
    async executeJavaScript(script: string) {
      // Takes the name of the called function out of the script: `QIVBroadcastOutput.takeOutput`
      // gives `takeOutput`. A name without an answer stays pending, and so `waitForOutputEnd`
      // leaves the output open unless a test provides it.
      const name = /QIVBroadcastOutput\.(\w+)/.exec(script)![1]!
      return name in answers ? { value: await answers[name] } : new Promise(() => {})
    },
  })
  // The picture is the third argument of the shell's paint event; the first two are empty here.
  const paint = () => void contents.emit('paint', {}, {}, picture(fetched))
  const window = Object.assign(new EventEmitter(), {
    webContents: contents,
    setContentSize() {},
    loadURL: async () => {},
    isDestroyed: () => false,
    destroy: vi.fn(),
  })
  const closed = vi.fn()
  // Does nothing until the surface opens its sound and `openSound` puts the real callback here.
  let failSound = (_cause: BroadcastAudioCause) => {}
  const surface = new BroadcastOutputSurface({
    origin,
    runId,
    configuration: { ...configuration, streamResolution: 720 },
    requests: { bind: () => () => {} },
    check() {},
    createWindow: () => window as unknown as BrowserWindow,
    openSound(failed) {
      failSound = failed
      const observation = { worklet: null, workletBasis: 'none' } as const
      // Ready at once, but without any sound to pull.
      const receiver = { ready: Promise.resolve(), observation, pull: () => null, close() {} }
      return { port: {} as MessagePortMain, receiver }
    },
    closed,
    ...more,
  })
  return {
    surface,
    window,
    contents,
    paint,
    fetched,
    closed,
    // Looks the callback up at the time of the call. Handing out `failSound` itself would give the
    // test the empty function from before the opening.
    failSound: (cause: BroadcastAudioCause) => failSound(cause),
  }
}

test('each canvas is cut out of a picture once, however many encoders ask', async () => {
  const { surface, paint, fetched } = open()
  expect(() => surface.sample()).toThrow('Output has no prepared frame.')
  await surface.open()
  // At a stream resolution of 720 the landscape cut of 1920 × 1080 becomes 1280 × 720.
  const first = surface.sampleCanvas('landscape')
  expect(first.pixels).toHaveLength(1280 * 720 * 4)
  expect(surface.sampleCanvas('landscape')).toBe(first)
  surface.sampleCanvas('portrait')
  // Three requests but only two cuts, as the second landscape request got the same object back.
  expect(fetched).toEqual(['crop 1920 × 1080', 'resize 1280 × 720', 'crop 1080 × 1920', 'resize 720 × 1280'])
  paint()
  // A new picture counts the sequence up by one, and the earlier cut is no longer used.
  expect(surface.sampleCanvas('landscape').sequence).toBe(first.sequence + 1)
  // Scaled to a height of 360, the width is 3000 × 360 / 1920 = 562.5, rounded to 563.
  expect(surface.thumbnail()).toMatchObject({ width: 563, height: 360 })
})

test('a computer that is slow with thumbnails makes fewer, and has its time for the encoders', async () => {
  const { surface, paint, fetched } = open()
  await surface.open()
  let now = 0
  // Every look at the clock costs 50 ms, so making a thumbnail seems slow to the surface.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 50))
  const made = []
  // The first thumbnail is made, the one after a pause of 200 ms is the old one again, and after
  // 400 ms more a new one is made. The log grows only with real work, hence 1, 1, 2.
  for (const pause of [0, 200, 400]) {
    now += pause
    paint()
    surface.thumbnail()
    made.push(fetched.length)
  }
  clock.mockRestore()
  expect(made).toEqual([1, 1, 2])
})

test('whoever waits for an output hears why it ended, and its window is gone', async () => {
  const { surface, window, closed, failSound } = open()
  await surface.open()
  // The page has no answer for this call, so only the failing sound can settle it.
  const starting = surface.startAudio()
  failSound('worklet-failure')
  await expect(starting).rejects.toThrow('Shared Sound stopped: worklet-failure')
  // The first cause stands: a later failure neither changes the reason nor closes the window
  // again.
  failSound('unknown')
  await expect(surface.take('live')).rejects.toThrow('Shared Sound stopped: worklet-failure')
  expect(surface.soundObservation).toMatchObject({ freeze: 'audio-end', state: 'ended', audioCause: 'worklet-failure' })
  expect([window.destroy.mock.calls.length, closed.mock.calls.length]).toEqual([1, 1])
})

test.each([
  ['its sound fails', 'Shared Sound stopped: worklet-failure', ({ failSound }: Opened) => failSound('worklet-failure')],
  [
    'its page crashes',
    'The window of this output stopped working.',
    ({ contents }: Opened) => contents.emit('render-process-gone'),
  ],
])('whoever opens an output hears that %s meanwhile', async (_, words, happens) => {
  // The sound port is never bound, which keeps the opening under way while the failure happens.
  const opened = open({ bindOutputAudioPort: new Promise(() => {}) })
  const opening = expect(opened.surface.open()).rejects.toThrow(words)
  // Lets the opening run on to that pending call first.
  await new Promise(setImmediate)
  happens(opened)
  await opening
})

type Opened = ReturnType<typeof open>

test('an output without a port for its sound asks its page, and hears there why the sound stopped', async () => {
  const observation = { renderer: null, worklet: null, workletBasis: 'none', clipped: true }
  const value = { version: 1, kind: 'audio-failure', cause: 'context-state' }
  // Undefined replaces the default `openSound`, so there is no port and the surface has to ask its
  // page. The page's own observation, here `clipped`, must show up in the result.
  const { surface } = open({ pullOutputAudio: { value, observation } }, { openSound: undefined })
  await surface.open()
  await expect(surface.pullAudio()).rejects.toThrow('Shared Sound stopped: context-state')
  expect(surface.soundObservation).toMatchObject({ freeze: 'audio-end', audioCause: 'context-state', clipped: true })
})

test.each([
  ['its page ends', 'A selected video device disconnected.', ({ end }: Ending) => end()],
  [
    'its page crashes',
    'The window of this output stopped working.',
    ({ contents }: Ending) => contents.emit('render-process-gone'),
  ],
  ['another creator is in force', 'Creator changed.', ({ leave }: Ending) => leave()],
])('an output closes when %s', async (_, words, happens) => {
  const ended = Promise.withResolvers<unknown>()
  // Changing this tells the surface nothing; it finds out when it calls `check` itself.
  let owned = true
  const check = () => {
    if (!owned) throw new Error('Creator changed.')
  }
  const { surface, contents, window } = open({ waitForOutputEnd: ended.promise }, { check })
  await surface.open()
  happens({
    contents,
    end: () => ended.resolve({ words, audioFailure: null }),
    leave: () => {
      owned = false
    },
  })
  // The ending takes a few turns to arrive, so the sample is tried until it throws the expected
  // words.
  await vi.waitFor(() => expect(() => surface.sample()).toThrow(words))
  expect(surface.isClosed()).toBe(true)
  expect(window.destroy).toHaveBeenCalledOnce()
})

interface Ending {
  contents: EventEmitter
  end(): void
  leave(): void
}

test('an output that is given up while its window loads is closed at once', async () => {
  const life = new AbortController()
  const { surface, window, closed } = open({}, { signal: life.signal })
  // The address never finishes loading, so the abort signal alone can end the opening.
  window.loadURL = () => new Promise(() => {})
  const opening = expect(surface.open()).rejects.toThrow('Output was closed.')
  life.abort()
  await opening
  expect([window.destroy.mock.calls.length, closed.mock.calls.length]).toEqual([1, 1])
})

test.each([
  ['Invalid output preparation timeout.', { timeoutMs: Number.NaN }],
  ['Use the local graphics origin for output.', { origin: 'http://example.com' }],
  ['Use the local graphics origin for output.', { origin: `${origin}/elsewhere` }],
  ['Use an owned prepared output identifier.', { runId: 'mine' }],
])('an output is refused before it opens anything: %s', (words, options) => {
  // The constructor itself refuses these, so the throw comes without waiting and before a window
  // exists.
  expect(() => open({}, options)).toThrow(words)
})

test('a page that never becomes ready is given up, and so is one of another size', async () => {
  vi.useFakeTimers()
  const silent = open({ prepareOutput: new Promise(() => {}) })
  const opening = expect(silent.surface.open()).rejects.toThrow('Output did not become ready in time.')
  // No timeout was given, so the surface's default has to run out within these 60 seconds.
  await vi.advanceTimersByTimeAsync(60_000)
  await opening
  // The second case runs on real timers, as nothing would advance the false ones for it.
  vi.useRealTimers()
  expect(silent.window.destroy).toHaveBeenCalledOnce()
  // The page claims 1 × 1 where the dual mode needs 3000 × 1920.
  await expect(open({ prepareOutput: { width: 1, height: 1 } }).surface.open()).rejects.toThrow('another size')
})
