/*
 * Runs a real encoder process on a test picture and checks its output, once after the process was
 * paused and once after it was killed. goLive starts the encoder, keeps its output in memory and
 * returns the process id, so that a test can signal that very process. The chunks become a file
 * for judgeStream only when a test asks for it. Both tests share the folder that is filled before
 * them and removed after the programs are killed.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { makeTestEncoder } from '@qiv/test-encoder/runtime'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ChildPrograms } from '../app/src/base/core/main/index.ts'
import { BroadcastLiveOutput, createTestSource } from '../app/src/broadcast/encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../app/src/broadcast/encoding/video-settings.ts'
import { flashToBeep, judgeStream } from './judged-stream.ts'

const programs = new ChildPrograms()
let folder = ''

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-broadcast-'))
  await makeTestEncoder(folder)
})

afterAll(async () => {
  programs.killAll()
  await rm(folder, { recursive: true, force: true })
})

/** Streams the test picture into a file. `pid` is the encoder's. */
async function goLive() {
  const chunks: Buffer[] = []
  const pids: (number | undefined)[] = []
  const live = Promise.withResolvers<void>()
  const encoder = new BroadcastLiveOutput({
    runtime: {
      ffmpeg: join(folder, 'ffmpeg.exe'),
      ffprobe: join(folder, 'ffprobe.exe'),
      outputRoot: folder,
      encoder: 'h264_mf',
      videoSettings: { ...defaultBroadcastVideoSettings(), resolution: 720 },
    },
    programs: {
      // Notes the ids in the order of starting, so pids[0] is the first program that the encoder
      // starts.
      start(...words) {
        const program = programs.start(...words)
        pids.push(program.pid)
        return program
      },
    },
    check() {},
    verify: async () => {},
    openOutput: async () => createTestSource({ size: { width: 640, height: 360 } }),
    onState() {},
    onLive: live.resolve,
    encodedOutput: { write: (chunk) => void chunks.push(chunk), end() {} },
  })
  encoder.start('plan', { server: 'rtmp://127.0.0.1/unused', key: 'unused' }, true)
  // Until onLive fires, pids[0] may still be undefined, and a signal could come before there is a
  // stream.
  await live.promise
  return {
    encoder,
    pid: pids[0]!,
    async saved() {
      const file = join(folder, 'stream.flv')
      // Writes what has arrived so far, so the encoder has to be stopped first if the end of the
      // stream matters.
      await writeFile(file, Buffer.concat(chunks))
      return judgeStream(file)
    },
  }
}

const seconds = (count: number) => new Promise((later) => setTimeout(later, count * 1000))

test('an encoder that stood still for three seconds stays live, and its flash and tone stay together', async () => {
  const { encoder, pid, saved } = await goLive()
  await seconds(1)
  process.kill(pid, 'SIGSTOP')
  await seconds(3)
  process.kill(pid, 'SIGCONT')
  await seconds(3)
  // A standstill counts as one overload, not as a failure.
  expect(encoder.state).toMatchObject({ phase: 'live', diagnostic: { failure: null, overload: { events: 1 } } })
  await encoder.stop()
  expect(encoder.state).toMatchObject({ phase: 'idle', diagnostic: { exitCode: 0 } })
  const { codecs, width, height, counters, flashes, beeps } = await saved()
  expect([codecs, width, height]).toEqual([['h264', 'aac'], 1280, 720])
  // Sorting must change nothing: a counter may repeat, but never go back.
  expect(counters).toEqual(counters.toSorted((one, other) => one - other))
  expect(flashToBeep({ flashes, beeps: beeps.slice(-3) }), `beeps at ${beeps}`).toBeLessThan(0.1)
})

test('a killed encoder ends its output as failed, and nothing of it is left', async () => {
  const { encoder, pid } = await goLive()
  // SIGKILL cannot be caught, so the encoder has no chance to finish its output.
  process.kill(pid, 'SIGKILL')
  await vi.waitFor(() => expect(encoder.state.phase).toBe('failed'), 60_000)
  expect(encoder.state.diagnostic).toMatchObject({ stopReason: 'failure' })
  expect(encoder.needsClose).toBe(false)
})
