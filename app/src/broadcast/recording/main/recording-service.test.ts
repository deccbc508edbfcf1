/*
 * Drives the recording service from command to outcome against a fake backend and checks the
 * phases, answers and requests that result. Each test builds its own service through `scene`,
 * sends commands as a client would, and plays the backend's part by calling the event listener
 * that the service handed to `createWorker`. Requests are answered at once unless the test's
 * `answer` delays or refuses them, so the tests decide in which order replies, events and stops
 * meet. No program is run and no file is written.
 */
import { expect, test } from 'vitest'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { wait } from '../../../base/core/wait.ts'
import { projectsWith } from '../../devices/fake-projects.ts'
import { BroadcastPlans } from '../../devices/main/index.ts'
import { startBroadcaster } from '../../shared/main/index.ts'
import type { BroadcastAction, BroadcastCommand } from '../command.ts'
import type { BroadcastWorkerEvent, BroadcastWorkerRequestType } from './recording-backend.ts'
import { BroadcastRecordingService } from './recording-service.ts'

const runtime = { ffmpeg: '/ffmpeg', ffprobe: '/ffprobe', outputRoot: '/videos' }
const valid = { exitCode: 0, canceled: false, validation: { valid: true } }
/**
 * Lets promises already under way go on before a test looks again.
 */
const busy = () => wait(0)

/**
 * Returning undefined leaves the usual reply in place; throwing makes the request fail.
 */
type Answer = (type: BroadcastWorkerRequestType, payload: object) => unknown

async function scene(answer: Answer = () => undefined) {
  const core = await createFakeCore({ saved: { creatorId: 'creator' } })
  const changed = new Listeners<void>()
  const { owner } = startBroadcaster(core, { changed, sessionChanged: new Listeners() } as unknown as AccountSession)
  const asked: BroadcastWorkerRequestType[] = []
  const backends: ((event: BroadcastWorkerEvent) => void)[] = []
  const signals: AbortSignal[] = []
  // The service accepts only a whole number from 1 up as the id of a recording, so `record` needs
  // a real reply. An empty object does for the other requests.
  const usual: Partial<Record<BroadcastWorkerRequestType, object>> = { record: { recordingId: 1 } }
  const plans = new BroadcastPlans({ owner, loadProjects: async () => projectsWith() })
  const service = new BroadcastRecordingService({
    owner,
    plans,
    async nativeJob(_, signal) {
      signals.push(signal)
      return {}
    },
    createWorker(onEvent) {
      backends.push(onEvent)
      const request = async (type: BroadcastWorkerRequestType, payload: object = {}) => {
        asked.push(type)
        return (await answer(type, payload)) ?? usual[type] ?? {}
      }
      return { request, close: async () => void asked.push('close') }
    },
  })
  await service.configureRuntime(runtime)
  const { id: planId } = await plans.prepare({ mode: 'landscape', sceneIds: ['live', 'brb'] })
  let requests = 0
  // Takes the revision of this very moment. A command built early and sent after another one has
  // changed the state therefore carries an outdated revision.
  const command = (action: BroadcastAction, payload: object = {}): BroadcastCommand => {
    const { sessionId, creatorId, revision } = service.state
    requests += 1
    const requestId = `request-${requests}`
    return { requestId, sessionId, creatorId, expectedRevision: revision, action, payload } as BroadcastCommand
  }
  const send = (action: BroadcastAction, payload?: object) => service.command(command(action, payload))
  const start = () => send('record.start', { planId, consent: true, seconds: 30 })
  // Speaks as the newest backend and about recording 1. An event with its own `recordingId`
  // overrides that, because it is spread last.
  const tell = (event: object) => backends.at(-1)!({ version: 1, recordingId: 1, ...event } as BroadcastWorkerEvent)
  const progress = (seconds: number) =>
    tell({ type: 'progress', progress: { out_time_us: String(seconds * 1_000_000) } })
  const changeCreator = async () => {
    await core.settings.change({ creatorId: 'other' })
    await changed.tell()
  }
  return { service, command, send, start, tell, progress, asked, backends, signals, planId, changeCreator }
}

test('a recording goes through its scenes to a file, and releases what was prepared for it', async () => {
  const { service, send, start, tell, progress, asked, signals } = await scene()
  expect(await start()).toMatchObject({ ok: true, code: 'completed' })
  expect(service.state).toMatchObject({ phase: 'starting', activeScene: 'live' })
  progress(10)
  expect(await send('scene.take', { sceneId: 'brb' })).toMatchObject({ ok: true })
  expect(service.state).toMatchObject({ phase: 'recording', activeScene: 'brb' })
  // The recording lasts 30 seconds and scene changes end 4 seconds before that, at 26. At 27 the
  // change is refused, though at 10 it was carried out.
  progress(27)
  expect(await send('scene.take', { sceneId: 'live' })).toMatchObject({ code: 'rejected' })
  tell({ type: 'finalizing' })
  expect(service.state.phase).toBe('finalizing')
  tell({ type: 'finished', result: { output: '/videos/one.mkv', report: valid } })
  expect(service.state).toMatchObject({
    phase: 'completed',
    lastRecording: { valid: true, output: '/videos/one.mkv' },
  })
  expect(signals[0]!.aborted).toBe(true)
  // Just one `take`: the refused change never reached the backend. No `stop` either, since the
  // `finished` event had already ended the attempt.
  expect(asked).toEqual(['initialize', 'record', 'take'])
})

test('the same request is carried out once, and an older view of things does nothing', async () => {
  const { service, command, planId, asked } = await scene()
  const start = command('record.start', { planId, consent: true, seconds: 30 })
  // Built before anything is sent, so it shares the first command's revision but has a request id
  // of its own. That makes it outdated rather than a repetition.
  const late = { ...command('record.start', { planId, consent: true, seconds: 60 }) }
  const answers = await Promise.all([service.command(start), service.command(start)])
  expect(answers[0]).toEqual(answers[1])
  expect(asked.filter((type) => type === 'record')).toHaveLength(1)
  await expect(service.command(late)).rejects.toThrow('Broadcast state changed')
  // The same request id with another length is neither a repetition nor a new request, and is
  // refused.
  const other = { ...start, payload: { planId, consent: true, seconds: 60 } } as BroadcastCommand
  await expect(service.command(other)).rejects.toThrow('already used')
})

test('a stop overtakes a recording that has not begun, and nothing is recorded', async () => {
  const ready = Promise.withResolvers<void>()
  // Holds the backend's start open, so that the stop arrives while `#submit` still waits for it.
  const { service, send, start, asked } = await scene((type) => (type === 'initialize' ? ready.promise : undefined))
  const starting = start()
  await busy()
  const stopping = send('record.stop')
  // Read without waiting: the phase changes as soon as the stop is asked for, not when it is
  // confirmed.
  expect(service.state.phase).toBe('finalizing')
  ready.resolve()
  expect(await stopping).toMatchObject({ ok: true })
  expect(await starting).toMatchObject({ code: 'rejected' })
  expect([service.state.phase, asked.includes('record')]).toEqual(['idle', false])
})

test('a backend that did not start is replaced at the next try', async () => {
  let works = false
  const { service, start, backends } = await scene((type) => {
    if (type === 'initialize' && !works) throw new Error('The encoder was busy.')
  })
  // A plain error doesn't say that nothing was done, so the answer is `unconfirmed`. The phase is
  // `failed` all the same, because `record` was never sent and there is nothing to stop.
  expect(await start()).toMatchObject({ code: 'unconfirmed' })
  expect(service.state.phase).toBe('failed')
  works = true
  expect(await start()).toMatchObject({ ok: true })
  expect(backends).toHaveLength(2)
})

test('after a crash of the backend a stop clears what was left open, and the next recording works', async () => {
  const { service, send, start, tell, backends } = await scene()
  await start()
  // Id 0 speaks of the backend itself, not of recording 1. The attempt stays open after it, which
  // is why the next start is refused until a stop has cleared it.
  tell({ type: 'failed', recordingId: 0, message: 'Gone.', backendEnded: true })
  expect(service.state.phase).toBe('unconfirmed')
  expect(await start()).toMatchObject({ code: 'rejected' })
  expect(await send('record.stop')).toMatchObject({ ok: true })
  expect(await start()).toMatchObject({ ok: true })
  expect(backends).toHaveLength(2)
  // A second recording is running here, so closing has to stop it before the backend can go.
  await service.close()
  expect(service.needsClose).toBe(false)
})

test('a stop that nobody can confirm is said, and may be tried again', async () => {
  let runs = true
  const { service, send, start } = await scene((type) => {
    if (type === 'stop' && runs) throw new Error('Encoder shutdown could not be confirmed.')
  })
  await start()
  expect(await send('record.stop')).toMatchObject({ code: 'unconfirmed' })
  expect(service.state.phase).toBe('unconfirmed')
  // The attempt outlives the failed stop, and as long as it is there the encoder can't be changed.
  await expect(service.configureRuntime(runtime)).rejects.toThrow('Stop recording before changing the encoder.')
  runs = false
  expect(await send('record.stop')).toMatchObject({ ok: true })
  expect(service.state.phase).toBe('idle')
})

test('another creator ends the recording and sees nothing of it', async () => {
  const { service, start, tell, progress, changeCreator, asked } = await scene()
  await start()
  progress(5)
  await changeCreator()
  await busy()
  expect(asked).toContain('stop')
  // The result comes after the creator has changed. Whether the stop has ended the attempt by then
  // or not, the file's path must not show up in the new creator's state.
  tell({ type: 'finished', result: { output: '/videos/secret.mkv', report: valid } })
  expect(service.state).toMatchObject({
    phase: 'idle',
    prepared: [],
    activeScene: '',
    progress: {},
    lastRecording: null,
  })
})
