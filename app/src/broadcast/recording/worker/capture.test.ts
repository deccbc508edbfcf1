/*
 * Tests the recording worker from its text parsers up to a whole recording. The early cases feed
 * made-up FFmpeg listings, jobs and packet times to plain functions and compare what comes back.
 * The last one drives a worker loop with messages, as the app would, against a real FFmpeg behind
 * a small shell script. Its messages build on each other: one loop is initialized, records, takes
 * a scene and is stopped, so their order can not be changed freely.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { BroadcastWorkerEvent } from '../main/recording-backend.ts'
import { assessTiming } from './assess-timing.ts'
import { avArgs } from './av-capture.ts'
import { type DirectShowDevice, parseCameraModes, parseDevices } from './capture-devices.ts'
import { sanitizeCaptureDiagnostic } from './inspect-recording.ts'
import { RecordingWorkerLoop } from './message-loop.ts'
import type { NativeSceneSnapshot } from './native-scene.ts'
import { analyzePackets } from './packet-timing.ts'

let folder = ''
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-capture-'))
})
afterAll(() => rm(folder, { recursive: true, force: true }))

/**
 * One layer fills a quarter of the canvas, and x moves it: 0 puts it in the left half, 50 in the
 * right half, where it still ends exactly at 100 percent.
 */
const scene = (sceneId: string, x: number, type: 'camera' | 'gameplay' = 'gameplay'): NativeSceneSnapshot => ({
  version: 1,
  kind: 'qiv-native-scene',
  format: 'landscape',
  width: 1920,
  height: 1080,
  sceneId,
  sceneName: sceneId,
  layers: [{ id: 'layer', type, sourceId: 'source', x, y: 0, w: 50, h: 50 }],
  audioPolicy: 'select-native-inputs-at-recording',
})
/**
 * Without an id of its own a device gets its name as id, so both strings are the same in most
 * cases below.
 */
const device = (name: string, kind: 'video' | 'audio', id = name): DirectShowDevice => ({ name, kind, id, number: 0 })

test('devices keep their own ids, also beside one that can not be recorded', () => {
  const listing = `[dshow @ 0] "Cam" (video)
[dshow @ 0]   Alternative name "@device_pnp_1"
[dshow @ 0] "Cam" (video)
[dshow @ 0]   Alternative name "@device_pnp_2"
[dshow @ 0] "Card" (none)
[dshow @ 0]   Alternative name "@device_pnp_3"
[dshow @ 0] "Desk" (audio)`
  // The two cameras share a name, so number counts them as 0 and 1. The third identifier belongs
  // to the device marked none and must not slip to a neighbour. Desk has no alternative name and
  // is left out.
  expect(parseDevices(listing)).toEqual([
    { name: 'Cam', kind: 'video', id: '@device_pnp_1', number: 0 },
    { name: 'Cam', kind: 'video', id: '@device_pnp_2', number: 1 },
  ])
})

test('a camera opens in the largest mode that costs little', () => {
  const mode = (size: string, fps: number) =>
    `  pixel_format=yuyv422  min s=${size} fps=${fps} max s=${size} fps=${fps}`
  const all = [mode('1280x720', 30), mode('640x480', 15), mode('640x480', 30), mode('320x240', 30)]
  // 1280x720 is passed over although it is larger. Of the two 640x480 modes the one with 30 frames
  // wins over the one with 15.
  expect(parseCameraModes(all.join('\n'))).toMatchObject({ width: 640, height: 480, fps: 30 })
  // With nothing but 1280x720 on offer there is no fallback to it: the answer is null.
  expect(parseCameraModes(all[0]!)).toBeNull()
})

test.each([
  ['a colon in a name', { audio: [device('Mic:video=Cam', 'audio')] }, 'Unsupported DirectShow device name.'],
  ['a quote in an id', { audio: [device('Mic', 'audio', 'a"b')] }, 'Invalid selected audio device.'],
  ['a sound as a camera', { camera: device('Mic', 'audio') }, 'Invalid selected video device.'],
  ['one sound twice', { audio: [device('Mic', 'audio'), device('Mic', 'audio')] }, 'cannot be added twice'],
  ['no camera for its layer', { scenes: [scene('one', 0, 'camera')] }, 'Select a camera for the applied scene.'],
  ['too long a recording', { seconds: 301 }, 'Recording must be 5–300 seconds.'],
])('no command is made with %s', (_, job, sentence) => {
  // The row is spread over a Windows host, so each case spoils one thing. A string given to
  // toThrow has to be only a part of the message.
  expect(() => avArgs({ host: 'win32', ...job }, 'out.mkv')).toThrow(sentence)
})

test('a name that looks like an option stays one argument behind its input', () => {
  const words = avArgs({ host: 'win32', audio: [device('-y out.mkv', 'audio')], scenes: [scene('one', 0)] }, 'out.mkv')
  // If the argument were missing, indexOf would give -1 and the lookup undefined, so this also
  // fails when the name was split or changed.
  expect(words[words.indexOf('audio=-y out.mkv') - 1]).toBe('-i')
  expect(words).not.toContain('-y')
})

test('gaps and repeated times of a picture are found', () => {
  const packets = ['0', '0.033333', '0.1', '0.1', 'N/A'].map((time) => ({ pts_time: time, dts_time: time }))
  const report = analyzePackets(packets)
  // The largest gap is 0.1 − 0.033333 s, which is 66.667 ms. The second 0.1 counts once as a
  // repeated time and once as a decode time that does not increase. N/A counts as a packet but not
  // as an available time.
  expect(report).toMatchObject({ packets: 5, ptsAvailable: 4, duplicatePts: 1, nonIncreasingDts: 1, maxGapMs: 66.667 })
  expect(report.gapExamples).toEqual([{ atSeconds: 0.033333, gapMs: 66.667 }])
  const { reasons } = assessTiming({ exitCode: 0, timing: { available: true, ...report } }).timingAcceptance
  expect(reasons).toHaveLength(4)
})

test('nothing of the creator stays in what FFmpeg said', () => {
  const said = 'Cam Pro "@device_pnp_9" C:\\Users\\Ann\\Videos Cam'
  const devices = { camera: device('Cam', 'video'), audio: [device('Cam Pro', 'audio')] }
  // Cam Pro has to be replaced before Cam, or a stray Pro would remain. The quoted identifier
  // belongs to neither selected device and is caught by its pattern alone.
  expect(sanitizeCaptureDiagnostic(said, devices)).toBe(
    '[selected device] "[device identifier]" %USERPROFILE%\\Videos [selected device]',
  )
})

/** The very command line of Windows, with a test picture for the screen and another encoder. */
const standIn = `#!/bin/bash
words=()
for word in "$@"; do
  word=\${word//ddagrab=output_idx=0:framerate=30:draw_mouse=1:output_fmt=bgra:dup_frames=1,hwdownload/testsrc2=s=320x180:r=30,realtime}
  [ "$word" = h264_qsv ] && words+=(libx264 -preset ultrafast) || words+=("$word")
done
exec ffmpeg "\${words[@]}"
`

test('the worker records, changes the scene once FFmpeg has confirmed it, and completes the file when it is stopped', async () => {
  const ffmpeg = join(folder, 'ffmpeg.sh')
  await writeFile(ffmpeg, standIn, { mode: 0o755 })
  const sent: (BroadcastWorkerEvent | { id: string; type: string; value?: unknown })[] = []
  // The loop is told it runs on Windows because initialize refuses other hosts.
  const loop = new RecordingWorkerLoop({
    host: 'win32',
    leave() {},
    send: (message) => void sent.push(message as never),
  })
  // The type doubles as the id. Since a type may be asked twice, the newest answer is the one that
  // counts, and hear has sent it by the time it resolves.
  const ask = async (type: string, payload: object = {}) => {
    await loop.hear({ version: 1, id: type, type, payload })
    return sent.findLast((message) => 'id' in message && message.id === type)
  }
  expect(await ask('initialize', { ffmpeg, ffprobe: 'ffprobe', outputRoot: folder })).toMatchObject({ type: 'reply' })
  expect(await ask('initialize', { ffmpeg, ffprobe: 'ffprobe', outputRoot: folder })).toMatchObject({ type: 'error' })
  const job = { scenes: [scene('one', 0), scene('two', 50)], seconds: 60 }
  expect(await ask('record', job)).toMatchObject({ value: { recordingId: 1 } })
  await vi.waitFor(() => expect(sent.some(({ type }) => type === 'progress')).toBe(true), 60_000)
  expect(await ask('record', job)).toMatchObject({ type: 'error' })
  // Only the scenes 0 and 1 exist for FFmpeg, so 2 is refused while the recording goes on.
  expect(await ask('take', { index: 2 })).toMatchObject({ type: 'error' })
  expect(await ask('take', { index: 1 })).toMatchObject({ value: { acknowledged: true } })
  expect(await ask('stop')).toMatchObject({ value: { stopped: true } })
  // Stop answers only after the recording is done, so its reply comes behind both closing events.
  const [finalizing, finished, stopped] = sent.slice(-3)
  expect([finalizing?.type, stopped?.type]).toEqual(['finalizing', 'reply'])
  const validation = { valid: true, decoded: true }
  const scenes = [{ index: 1, status: 'acknowledged', returnCode: 0 }]
  // Arrays must match in length here, so the refused take of scene 2 may not appear in the
  // transcript.
  expect(finished).toMatchObject({ type: 'finished', result: { report: { canceled: true, validation, scenes } } })
}, 120_000)
