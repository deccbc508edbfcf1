/*
 * Records a generated test picture with the real recorder and measures the files that come out.
 * All tests share one temporary folder, which receives the test encoder before the first test and
 * is deleted after the last, and each recording writes to its own subfolder. A helper starts a
 * recording and returns promises for its first written second and for its end. Between the two a
 * test steps in: it switches scenes, kills the encoder, stops early or moves the folder away.
 */
import { execFile } from 'node:child_process'
import { copyFile, mkdir, mkdtemp, readdir, rename, rm, utimes } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { makeTestEncoder } from '@qiv/test-encoder/runtime'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Listeners } from '../app/src/base/core/listeners.ts'
import { ChildPrograms } from '../app/src/base/core/main/index.ts'
import { createTestSource } from '../app/src/broadcast/encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../app/src/broadcast/encoding/video-settings.ts'
import { BroadcastCanvasRecorder } from '../app/src/broadcast/recording/main/canvas-recorder.ts'
import { CutRecordings } from '../app/src/broadcast/recording/main/cut-recordings.ts'
import type { BroadcastWorkerEvent } from '../app/src/broadcast/recording/main/recording-backend.ts'
import type { BroadcastAuthority } from '../app/src/broadcast/shared/main/index.ts'
import { flashToBeep, judgeStream } from './judged-stream.ts'

const programs = new ChildPrograms()
let folder = ''

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-recording-'))
  await makeTestEncoder(folder)
})

afterAll(async () => {
  // Programs go first, because one still running could write into the folder while it is being
  // deleted.
  programs.killAll()
  await rm(folder, { recursive: true, force: true })
})

type Ending = Extract<BroadcastWorkerEvent, { type: 'finished' | 'failed' }>

/** Records the test picture. `recorded` resolves as soon as some of it is written, or nothing more will be. */
async function record(seconds: number, name: string) {
  const ended = Promise.withResolvers<Ending>()
  const recorded = Promise.withResolvers<void>()
  // Kept in the order of starting, so the first entry belongs to the program that the recorder
  // started first.
  const pids: (number | undefined)[] = []
  const backend = new BroadcastCanvasRecorder({
    programs: {
      run: (...words) => programs.run(...words),
      start(...words) {
        const program = programs.start(...words)
        pids.push(program.pid)
        return program
      },
    },
    verifyRuntime: async () => {},
    // The source is 640 by 360 while the settings ask for 720 lines, so the 1280 by 720 expected
    // below also shows that the picture was scaled.
    openOutput: async () => createTestSource({ size: { width: 640, height: 360 } }),
    onEvent(event) {
      // An ending settles both promises, so a test that waits for the first written second does
      // not hang when the recording fails early. Progress is in microseconds: 900000 is ignored,
      // 1200000 resolves. Later calls to resolve change nothing.
      if (event.type === 'finished' || event.type === 'failed') ended.resolve(event)
      else if (event.type !== 'progress' || Number(event.progress.out_time_us) <= 1_000_000) return
      recorded.resolve()
    },
  })
  const outputRoot = join(folder, name)
  const tools = { ffmpeg: join(folder, 'ffmpeg.exe'), ffprobe: join(folder, 'ffprobe.exe'), outputRoot }
  const videoSettings = { ...defaultBroadcastVideoSettings(), resolution: 720 }
  await backend.request('initialize', { ...tools, encoder: 'h264_mf', videoSettings })
  await backend.request('record', { planId: 'plan', seconds, sceneIds: ['live', 'brb'] })
  // The process id is read through a function, at the moment a test needs it.
  return { backend, pid: () => pids[0]!, recorded: recorded.promise, ended: ended.promise, outputRoot }
}

async function lengthOf(file: string): Promise<number> {
  // This ffprobe is looked up on the search path, not in the test folder. The csv option drops the
  // section name, so the output is a bare number such as "6.02" with a line end, which Number
  // accepts.
  const words = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', file]
  return Number((await promisify(execFile)('ffprobe', words)).stdout)
}

test('a recording is as long as asked, begins with its first picture, and its flash and tone stay together', async () => {
  const { backend, recorded, ended, outputRoot } = await record(6, 'whole')
  await recorded
  expect(await backend.request('take', { index: 1 })).toEqual({ acknowledged: true })
  const event = await ended
  expect(event).toMatchObject({ type: 'finished', result: { report: { exitCode: 0, validation: { valid: true } } } })
  // Anything besides the finished recording, such as a leftover partial file, lands in the second
  // variable and fails the test.
  const [name = '', ...others] = await readdir(outputRoot)
  expect(others).toEqual([])
  const file = join(outputRoot, name)
  // One digit of precision allows a difference of less than 0.05 seconds.
  expect(await lengthOf(file)).toBeCloseTo(6, 1)
  const { codecs, width, height, counters, flashes, beeps } = await judgeStream(file)
  expect([codecs, width, height]).toEqual([['h264', 'aac'], 1280, 720])
  // Six seconds at 30 pictures a second make 180.
  expect(counters).toHaveLength(180)
  // A picture that was never painted counts nothing.
  expect(counters[0]).toBeGreaterThan(0)
  expect(flashToBeep({ flashes, beeps: beeps.slice(-3) }), `beeps at ${beeps}`).toBeLessThan(0.1)
})

test('what was recorded is kept when the encoder is killed, and when the creator stops early', async () => {
  const killed = await record(30, 'killed')
  await killed.recorded
  // The encoder cannot catch this signal, so it gets no chance to finish its file. More than a
  // second has been written by then.
  process.kill(killed.pid(), 'SIGKILL')
  const event = await killed.ended
  expect(event).toMatchObject({ type: 'failed', failure: 'encoder', output: expect.any(String) })
  expect((await judgeStream((event as { output: string }).output)).counters[0]).toBeGreaterThan(0)

  const stopped = await record(30, 'stopped')
  await stopped.recorded
  await stopped.backend.request('stop')
  const report = { exitCode: 0, canceled: true, validation: { valid: true } }
  expect(await stopped.ended).toMatchObject({ type: 'finished', result: { report } })
})

test('what a sudden end of the app cut off is completed at the next start, and a folder that is gone is named', async () => {
  const { backend, recorded, ended, outputRoot } = await record(30, 'moved')
  await recorded
  // While the recording runs, its file carries ".part" in its name, which the end of this test
  // relies on.
  const [part = ''] = await readdir(outputRoot)
  const left = join(folder, 'left')
  await mkdir(left)
  await copyFile(join(outputRoot, part), join(left, part))
  // A modification time one second after the epoch makes this copy look long abandoned. The second
  // copy keeps its fresh time and must be left alone.
  await utimes(join(left, part), 1, 1)
  // Another one is being recorded now.
  await copyFile(join(outputRoot, part), join(left, 'now.part.mkv'))
  await rename(outputRoot, `${outputRoot}-away`)
  await backend.request('stop')

  const runtime = { ffmpeg: join(folder, 'ffmpeg.exe'), ffprobe: join(folder, 'ffprobe.exe'), outputRoot: folder }
  const owner = { changed: new Listeners<BroadcastAuthority>() }
  const cut = new CutRecordings({ owner, programs, folder: async () => left, runtime: async () => runtime })
  // The first call completes the one old file; the second finds nothing more to do.
  expect([await cut.take('nina'), await cut.take('nina')]).toEqual([1, 0])
  const completed = part.replace('.part', '')
  expect((await readdir(left)).toSorted()).toEqual([completed, 'now.part.mkv'].toSorted())
  expect((await judgeStream(join(left, completed))).counters[0]).toBeGreaterThan(0)
  expect(await ended).toMatchObject({ type: 'failed', failure: 'folder-moved' })
})
