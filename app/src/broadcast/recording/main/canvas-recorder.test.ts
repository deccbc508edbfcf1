/*
 * Drives the recorder through its public requests, with fake encoder programs and a small
 * generated source in place of a real encoder and cameras. A helper builds an initialized recorder
 * and collects its events; the tests then break one thing at a time and check which events follow,
 * whether the recorder is free again and what is left on disk. Recordings run in the background
 * after a request has resolved, so the tests poll for events and started programs. One temporary
 * folder serves them all.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createTestSource } from '../../encoding/main/index.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { fakePrograms } from '../../shared/main/fake-program.ts'
import { BroadcastCanvasRecorder, type CanvasRecorderOptions } from './canvas-recorder.ts'
import type { BroadcastWorkerEvent } from './recording-backend.ts'

let folder = ''
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-recorder-'))
})
afterAll(() => rm(folder, { recursive: true, force: true }))

/** Other programs may keep the computer busy. */
const soon = (check: () => void) => vi.waitFor(check, { timeout: 10_000 })

const source = () => createTestSource({ size: { width: 64, height: 36 } })
const job = { planId: 'plan', seconds: 30, sceneIds: ['live', 'brb'] }

/**
 * Builds a recorder that is already initialized. With endsWhenAsked false the fake encoder ignores
 * the request to end, which leads to the unconfirmed path; the 20 ms timeout keeps that wait
 * short.
 */
async function recorder(options: Partial<CanvasRecorderOptions> = {}, endsWhenAsked = true) {
  const { started, programs } = fakePrograms({ endsWhenAsked })
  const events: BroadcastWorkerEvent[] = []
  const backend = new BroadcastCanvasRecorder({
    programs: { ...programs, run: async () => '' },
    openOutput: async () => source(),
    onEvent: (event) => void events.push(event),
    verifyRuntime: async () => {},
    shutdownTimeoutMs: 20,
    ...options,
  })
  // A leading slash counts as absolute on Windows as well, so these paths pass the check
  // everywhere.
  const paths = { ffmpeg: '/ffmpeg', ffprobe: '/ffprobe', outputRoot: folder }
  await backend.request('initialize', { ...paths, encoder: 'h264_mf' })
  // Progress may arrive at any time and is skipped. In a run that fails, the first other event is
  // the final one.
  const last = () => soon(() => expect(events.findLast(({ type }) => type !== 'progress')).toBeDefined())
  return { backend, events, started, last }
}

test('a stop while the sources open starts no encoder, and closes what still opens', async () => {
  const opening = Promise.withResolvers<BroadcastCanvasSource>()
  const { backend, events, started } = await recorder({ openOutput: () => opening.promise })
  expect(await backend.request('record', job)).toEqual({ recordingId: 1 })
  // A recording begins in a setImmediate callback, so one more turn lets it ask for the output
  // before the stop arrives.
  await new Promise((later) => setImmediate(later))
  await backend.request('stop')
  expect(events).toMatchObject([{ type: 'finished', recordingId: 1, result: { report: { canceled: true } } }])
  const late = source()
  opening.resolve(late)
  // The recording is already over here; the source that opens too late must still be closed, or
  // its devices would stay taken.
  await soon(() => expect(late.isClosed?.()).toBe(true))
  expect(started).toHaveLength(0)
})

test('an encoder that nobody sees end keeps the recorder taken, until it has ended after all', async () => {
  const { backend, events, started } = await recorder({}, false)
  await backend.request('record', job)
  await soon(() => expect(started).toHaveLength(1))
  started[0]!.pipes[0]!.destroy(new Error('EPIPE'))
  await soon(() => expect(events).toMatchObject([{ type: 'failed', recordingId: 0 }]))
  await expect(backend.request('record', job)).rejects.toThrow('already active')
  // A close that fails leaves the backend open, so the same call can succeed further down, once
  // the encoder has exited.
  await expect(backend.close()).rejects.toThrow('confirmed')
  started[0]!.exit()
  await soon(() => expect(events.at(-1)).toMatchObject({ type: 'failed', recordingId: 1 }))
  await backend.close()
  await expect(backend.request('record', job)).rejects.toThrow('closed')
})

test('a recording ends when a camera is unplugged, and says so', async () => {
  const opened = source()
  const sample = vi.spyOn(opened, 'sample')
  const { backend, events, last } = await recorder({ openOutput: async () => opened })
  await backend.request('record', job)
  // Only an error out of the running pumps is told as "device", so the source must be in use
  // before it is closed.
  await soon(() => expect(sample).toHaveBeenCalled())
  opened.close()
  await last()
  expect(events.at(-1)).toMatchObject({ type: 'failed', recordingId: 1, failure: 'device' })
})

test('a full disk is told as one, and leaves nothing behind', async () => {
  const { backend, events, started, last } = await recorder()
  await backend.request('record', job)
  await soon(() => expect(started).toHaveLength(1))
  started[0]!.pipes[2]!.write('av_interleaved_write_frame(): No space left on device\n')
  started[0]!.exit(1)
  await last()
  expect(events).toMatchObject([{ type: 'failed', recordingId: 1, failure: 'disk-full' }])
  // The folder is shared, so files left by an earlier test would show up here too.
  expect(await readdir(folder)).toEqual([])
})

test.each([
  ['absolute', 'initialize', { ffmpeg: 'ffmpeg', ffprobe: '/ffprobe', outputRoot: '/' }],
  ['prepared', 'record', { ...job, seconds: 999 }],
  ['prepared', 'record', { ...job, sceneIds: ['live', 'live'] }],
  ['Take', 'take', { index: 0 }],
  ['unavailable', 'devices', {}],
] as const)('opens nothing for a request that is refused (%s: %s)', async (words, type, payload) => {
  const openOutput = vi.fn()
  const { backend } = await recorder({ openOutput })
  // The helper's recorder is initialized already and would refuse for that reason, so the path
  // check needs one that isn't.
  const fresh = type === 'initialize' ? (await freshRecorder(openOutput)).request(type, payload) : undefined
  await expect(fresh ?? backend.request(type, payload)).rejects.toThrow(words)
  expect(openOutput).not.toHaveBeenCalled()
})

async function freshRecorder(openOutput: CanvasRecorderOptions['openOutput']) {
  const { programs } = fakePrograms()
  const others = { programs: { ...programs, run: async () => '' }, verifyRuntime: async () => {}, onEvent() {} }
  return new BroadcastCanvasRecorder({ ...others, openOutput })
}
