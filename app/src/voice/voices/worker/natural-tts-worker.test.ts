/*
 * Checks the voice worker and the loading of its model from end to end, in folders that live for
 * one test. The first test forks the worker, posts several requests at once and compares the
 * replies by how long their sound lasts. The second stays in this process: it puts a local server
 * where the model's files are fetched from, then follows through the server's list which files
 * each new NaturalVoice asks for. That list is emptied between steps, so the order of the steps
 * matters.
 */
import { mkdtemp, readFile, rm, truncate } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { env } from '@huggingface/transformers'
import { parseWav } from '@qiv/events/wav'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { utilityProcess } from '../../../../../packages/chromium-shell/src/desktop/utility-process.ts'
import type { NaturalTtsWorkerReply, WorkerRequest } from '../worker-messages.ts'
import { writeVoiceModel } from './fake-voice-model.ts'
import { MODEL } from './load-engine.ts'
import { NaturalVoice } from './natural-voice.ts'

/** The real engine and its runtime, on a model that only hums. */
const runtime = { specifier: 'kokoro-js', transformersSpecifier: '@huggingface/transformers' }

/**
 * New for each test, so that no test finds a model that another one wrote or cut short.
 */
let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-voice-'))
})
afterEach(() => rm(folder, { recursive: true, force: true }))

/**
 * What is in rest comes last and wins, as when the second test sets a cacheDir of its own.
 */
function speak(id: number, text: string, rest: Partial<WorkerRequest> = {}): WorkerRequest {
  return { id, type: 'speak', text, cacheDir: folder, ...runtime, ...rest }
}

/**
 * Seconds of sound: bytes of data, by bytes per frame, by frames per second. With 48,000 bytes, an
 * align of 2 and a rate of 24,000 that is 1. A reply without sound counts as 0.
 */
function duration(reply: NaturalTtsWorkerReply | undefined): number {
  const wav = reply && 'bytes' in reply && reply.bytes ? parseWav(new Uint8Array(reply.bytes)) : undefined
  return wav ? wav.dataSize / wav.align / wav.rate : 0
}

test('speaks from a process of its own, one line after the other', async () => {
  await writeVoiceModel(folder, MODEL)
  const child = utilityProcess.fork(join(import.meta.dirname, 'natural-tts-worker.ts'), [], { stdio: 'pipe' })
  const replies: NaturalTtsWorkerReply[] = []
  // Progress messages carry a type and answers don't, so only answers are kept.
  child.on('message', (reply) => 'type' in reply || replies.push(reply))
  const requests = [
    { ...speak(1, ''), type: 'warm', voice: 'af_heart' } as const,
    speak(2, 'Welcome to the stream.'),
    speak(3, 'Welcome to the stream.', { rate: 1.5 }),
    speak(4, 'Hello', { voice: 'nobody' }),
    speak(5, 'Welcome to the stream.', { voice: 'qiv_space_radio' }),
  ]
  // Nothing waits for a reply here, so the order of the replies shows that the worker keeps its
  // queue.
  for (const request of requests) child.postMessage(request)
  await vi.waitFor(() => expect(replies).toHaveLength(requests.length), 120_000)
  child.kill()

  expect(replies).toMatchObject([
    { id: 1, ok: true },
    { id: 2, ok: true },
    { id: 3, ok: true },
    { id: 4, ok: false, error: expect.stringContaining('"nobody" not found') },
    { id: 5, ok: true },
  ])
  // The skipped place is the refused voice, which has no sound to measure.
  const [, usual, fast, , fun] = replies.map(duration)
  expect(usual).toBeGreaterThan(0.5)
  // A usual line of 1.2 seconds has to last 0.8 at this rate, give or take half a millisecond.
  expect(fast).toBeCloseTo(usual! / 1.5, 3)
  expect(fun).toBeCloseTo(usual!, 3)
})

interface ModelServer {
  server: Server
  fetched: string[]
  /** Files that it doesn't hand out now. */
  refused: Set<string>
}

/** Serves the folder's model as the place does from which the real one is fetched. */
async function serveModel(source: string): Promise<ModelServer> {
  const fetched: string[] = []
  const refused = new Set<string>()
  const server = createServer(async ({ url = '' }, response) => {
    // What follows the marker is the path within the model's folder, such as
    // onnx/model_quantized.onnx.
    const file = url.split('/resolve/main/')[1]!
    if (refused.has(file)) {
      response.writeHead(503).end()
      return
    }
    fetched.push(file)
    const body = await readFile(join(source, MODEL, file)).catch(() => undefined)
    response.writeHead(body ? 200 : 404, { 'content-length': body?.length ?? 0 }).end(body)
  })
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  env.remoteHost = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  return { server, fetched, refused }
}

test('fetches the model once, and again when a file of it was cut short', async () => {
  await writeVoiceModel(join(folder, 'source'), MODEL)
  const { server, fetched, refused } = await serveModel(join(folder, 'source'))
  const cacheDir = join(folder, 'cache')
  const line = speak(1, 'Hello', { cacheDir })
  const model = 'onnx/model_quantized.onnx'
  // A file that can't be had is no damage, so the model fetched in this failed attempt has to stay
  // and serve the next one.
  refused.add('tokenizer.json')
  await expect(new NaturalVoice(() => {}).speak(line)).rejects.toThrow('tokenizer.json')
  refused.clear()

  const progress: number[] = []
  const first = await new NaturalVoice((value) => progress.push(value)).speak(line)
  // Counts both attempts, the failed one and this one.
  expect(fetched.filter((file) => file === model)).toHaveLength(1)
  expect(progress).toContain(100)

  fetched.length = 0
  // A new NaturalVoice has no engine in memory and must read the files from the cache.
  await new NaturalVoice(() => {}).speak(line)
  expect(fetched).toEqual([])

  // The first 300 bytes can't be parsed as a model, which makes the loader drop the folder and
  // fetch again.
  await truncate(join(cacheDir, MODEL, model), 300)
  expect(await new NaturalVoice(() => {}).speak(line)).toEqual(first)
  expect(fetched).toContain(model)
  server.close()
})
