/*
 * Sends live streams through encoders and a relay process to test platforms on this computer, then
 * checks the session's state and the recordings that arrived. A session takes its programs and its
 * relays from the shared objects at the top, while every test opens its own session and platforms.
 * Doors stand in front of a platform to add TLS, a delay or a refusal. Whatever is started gets
 * noted in a list, so that the end can stop it all before the folder is removed.
 */
import { execFile } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join as pathOf } from 'node:path'
import { promisify } from 'node:util'
import { certificateIn } from '@qiv/control-center/certificate'
import { makeTestEncoder } from '@qiv/test-encoder/runtime'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ChildPrograms } from '../app/src/base/core/main/index.ts'
import { RelayProcess } from '../app/src/broadcast/destinations/main/relay-process.ts'
import { createTestSource } from '../app/src/broadcast/encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../app/src/broadcast/encoding/video-settings.ts'
import { BroadcastDeliveryAttempt } from '../app/src/broadcast/live/main/delivery-attempt.ts'
import { BroadcastLiveSession } from '../app/src/broadcast/live/main/live-session.ts'
import type { BroadcastCanvas } from '../app/src/broadcast/shared/canvas.ts'
import { utilityProcess } from '../packages/chromium-shell/src/desktop/utility-process.ts'
import { flashToBeep, judgeStream } from './judged-stream.ts'
import { join, TestPlatform } from './test-platform.ts'

/**
 * Every stream key begins with these words, so one search finds a leak of any of them.
 */
const KEY = 'nobody-may-see-this'
const programs = new ChildPrograms()
const platforms: TestPlatform[] = []
let folder = ''
let certificate: { cert: string; key: string }
const relayWorkers: ReturnType<typeof utilityProcess.fork>[] = []
/**
 * The paths are put together inside the function, because the folder has no name yet when this
 * line runs.
 */
const relays = new RelayProcess(() => {
  const script = pathOf(import.meta.dirname, '../app/src/broadcast/destinations/worker/relay-worker.ts')
  // Node reads this variable only when a process starts, so it has to be in the worker's
  // environment from the beginning. It makes the worker accept certificates of this authority.
  const env = { ...process.env, NODE_EXTRA_CA_CERTS: pathOf(folder, 'authority', 'cert.pem') }
  const worker = utilityProcess.fork(script, [], { env })
  relayWorkers.push(worker)
  return worker
})

beforeAll(async () => {
  folder = await mkdtemp(pathOf(tmpdir(), 'qiv-destinations-'))
  await makeTestEncoder(folder)
  const { certificatePem, keyPem } = await certificateIn(pathOf(folder, 'authority'))
  certificate = { cert: certificatePem, key: keyPem }
})

afterAll(async () => {
  programs.killAll()
  for (const worker of relayWorkers) worker.kill()
  await Promise.all(platforms.map((platform) => platform.kill()))
  // Comes last, since the platforms keep their own folders in this one.
  await rm(folder, { recursive: true, force: true })
})

async function openPlatform(): Promise<TestPlatform> {
  // A folder of its own keeps the recordings of one platform apart from those of another.
  const platform = await TestPlatform.open(await mkdtemp(pathOf(folder, 'platform-')))
  platforms.push(platform)
  return platform
}

function openSession(): BroadcastLiveSession {
  return new BroadcastLiveSession({
    runtime: {
      ffmpeg: pathOf(folder, 'ffmpeg.exe'),
      ffprobe: pathOf(folder, 'ffprobe.exe'),
      outputRoot: folder,
      encoder: 'h264_mf',
      videoSettings: { ...defaultBroadcastVideoSettings(), resolution: 720 },
    },
    programs,
    check() {},
    verifyRoutes: async () => {},
    // Offers a picture for each canvas, because a session may run landscape and portrait at the
    // same time.
    openOutput: async () =>
      createTestSource({ size: { landscape: { width: 640, height: 360 }, portrait: { width: 360, height: 640 } } }),
    openIngest: relays.open,
    onState() {},
    onLive() {},
  })
}

/**
 * The key ends with the id, so two routes to the same server still have different keys.
 */
const route = (id: string, server: string, canvas: BroadcastCanvas = 'landscape') => ({
  id,
  name: id,
  canvas,
  enabled: true,
  platform: 'custom' as const,
  destination: { server, key: `${KEY}-${id}` },
})

const busy = { timeout: 60_000, interval: 100 }
const seconds = (count: number) => new Promise((later) => setTimeout(later, count * 1000))

function rowOf(session: BroadcastLiveSession, id: string) {
  return session.state.outputs.find((output) => output.id === id)!
}

/**
 * The number has to match exactly: with one output too many this goes on waiting until the time is
 * up.
 */
const allLive = (session: BroadcastLiveSession, count: number) =>
  vi.waitFor(() => expect(session.state.outputs.filter(({ live }) => live)).toHaveLength(count), busy)

test('six platforms get a stream from two encoders, and one that goes away comes back alone', async () => {
  // Three of the five platforms get names, and the remaining two go into upright.
  const [steady, overTls, fragile, ...upright] = await Promise.all(Array.from({ length: 5 }, openPlatform))
  const door = await overTls!.door({ certificate })
  const session = openSession()
  session.startRoutes(
    'plan',
    [route('steady', steady!.server), route('tls', door.server), route('fragile', fragile!.server)],
    true,
    undefined,
    true,
  )
  await allLive(session, 3)

  await fragile!.kill()
  const added = upright.map(({ server }, index) => route(`upright-${index}`, server, 'portrait'))
  // Two upright platforms and a second stream to steady join the three landscape routes, which
  // makes six outputs on five platforms. They start while fragile is away, so its return must not
  // hold them up.
  await session.startCanvas('plan', [...added, route('upright-too', steady!.server, 'portrait')], true)
  await seconds(2)
  await fragile!.start()
  await allLive(session, 6)
  // Lists the full command lines of the running processes, where a key passed as an argument could
  // be read.
  const { stdout: running } = await promisify(execFile)('ps', ['-eo', 'args', 'ww'])
  // Proves that the encoders' arguments are in the list. Without it, the absence of the key would
  // mean nothing.
  expect(running).toContain('rtmp_playpath')
  expect(running).not.toContain(KEY)
  expect(JSON.stringify(session.state)).not.toContain(KEY)
  expect(rowOf(session, 'fragile').diagnostic).toMatchObject({ reconnects: 1 })

  await seconds(3)
  // Read while the outputs still run, in the same order as the recordings below. An output without
  // overload figures counts as not calm, so its sound is not compared.
  const calm = ['steady', 'tls', 'upright-0'].map((id) => rowOf(session, id).diagnostic.overload?.events === 0)
  await session.stopCanvas('portrait')
  await seconds(1)
  // Of six, the three landscape outputs remain, so ending one canvas leaves the other running.
  expect(session.state.outputs.filter(({ live }) => live)).toHaveLength(3)
  await session.stop()
  expect([session.state.phase, session.needsClose]).toEqual(['idle', false])
  door.close()

  const arrived = await Promise.all(
    [steady!, overTls!, upright[0]!].map(async (platform) => {
      // Judges the first recording. For steady that is the landscape stream, which started well
      // before its upright one.
      const [file] = await platform.recordings()
      return judgeStream(file!)
    }),
  )
  const [plain, secure, portrait] = arrived
  expect([plain!.codecs, plain!.width, plain!.height]).toEqual([['h264', 'aac'], 1280, 720])
  expect([portrait!.width, portrait!.height]).toEqual([720, 1280])
  // Both landscape streams carry the same pictures, so TLS must neither drop nor add any.
  expect(secure!.counters).toEqual(plain!.counters)
  for (const [index, { lostPictures, flashes, beeps }] of arrived.entries()) {
    expect(lostPictures).toBe(0)
    // While a computer is overloaded, its picture may be late by up to a second.
    if (calm[index]) expect(flashToBeep({ flashes, beeps }), `beeps at ${beeps}`).toBeLessThan(0.1)
  }
  // One recording from before the platform went away and one from after its return.
  expect(await fragile!.recordings()).toHaveLength(2)
})

test('platforms that refuse, hang up or answer late are told apart, and disturb no other', async () => {
  const platform = await openPlatform()
  const closed = await platform.door({})
  // Opened just to get an address, then closed, so that a connection to it is refused.
  closed.close()
  // Hangs up as soon as the first bytes arrive, after the connection itself has succeeded.
  const rude = await platform.door({ pass: (client) => client.once('data', () => client.destroy()) })
  // This certificate comes from another authority than the one the relay worker was given.
  const stranger = await platform.door({
    certificate: await certificateIn(pathOf(folder, 'stranger')).then(({ certificatePem: cert, keyPem: key }) => ({
      cert,
      key,
    })),
  })
  // Holds the connection for three seconds before joining it to the platform, which has to count
  // as slow and not as failed.
  const late = await platform.door({ pass: (client, inside) => void setTimeout(() => join(client, inside), 3000) })
  const session = openSession()
  // The order of these names is the order of the routes, and so that of the causes compared below.
  const servers = { good: platform, late, closed, rude, stranger }
  const routes = Object.entries(servers).map(([id, { server }]) => route(id, server))
  session.startRoutes('plan', routes, true, new BroadcastDeliveryAttempt(routes), true)
  // The two are good and late. As late needs three seconds, the other three have had that long to
  // fail.
  await allLive(session, 2)
  const causes = session.state.outputs.map(({ id, phase, diagnostic }) => [
    id,
    phase,
    diagnostic.delivery?.transport?.cause,
  ])
  expect(causes).toEqual([
    ['good', 'live', undefined],
    ['late', 'live', undefined],
    ['closed', 'failed', 'connect-refused'],
    ['rude', 'failed', 'peer-closed'],
    ['stranger', 'failed', 'tls-certificate'],
  ])
  await session.stop()
  expect(session.needsClose).toBe(false)
  for (const door of [rude, stranger, late]) door.close()
})

test('when the process of the relays dies, every output connects anew', async () => {
  const platform = await openPlatform()
  const session = openSession()
  session.startRoutes('plan', [route('one', platform.server), route('two', platform.server)], true, undefined, true)
  await allLive(session, 2)
  // Each fork is added at the end of the list, so the last worker is the one in use.
  relayWorkers.at(-1)!.kill()
  // Exactly one reconnect each: both outputs noticed the loss, and neither had to try again after
  // coming back.
  await vi.waitFor(() => {
    const outputs = session.state.outputs.map(({ live, diagnostic }) => [live, diagnostic.reconnects])
    expect(outputs).toEqual([
      [true, 1],
      [true, 1],
    ])
  }, busy)
  await session.stop()
  // After the stop nothing may be left to close, even though the relay process was replaced along
  // the way.
  expect(session.needsClose).toBe(false)
})
