/*
 * Sends a prepared scene live in both formats to a test platform that records what arrives, then
 * judges the recordings. The film and the camera have known colours, so single places of the
 * picture tell whether the scene is there, and flashes and beeps tell whether picture and sound
 * are in step. The layers are emptied while on air, so the recordings also show that the stream
 * keeps the scene it began with.
 */
import { execFile } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { broadcastCanvases } from '../app/src/broadcast/shared/canvas.ts'
import { FullBroadcast, makeFilm, scenePlaces, testCapture } from '../scripts/full-broadcast.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { beepsIn, flashToBeep, judgeStream } from './judged-stream.ts'
import { TestPlatform } from './test-platform.ts'

let app: RunningApp
let folder: string
let platform: TestPlatform

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-on-air-'))
  platform = await TestPlatform.open(folder)
  app = await startRunningApp({ environment: testCapture })
  await app.pair()
})
afterAll(async () => {
  // If the setup fails halfway, the app or the platform was never assigned; the folder is removed
  // all the same.
  await app?.close()
  await platform?.kill()
  await rm(folder, { recursive: true, force: true })
})

type Colour = 'green' | 'blue' | 'white' | 'black'

/** What one place of the last picture looks like: Chromium's camera is green, the film blue with white flashes. */
async function colourAt(file: string, { xPercent, yPercent }: { xPercent: number; yPercent: number }): Promise<Colour> {
  // Cuts out a twentieth of the width and height, beginning at the given place, and shrinks it to
  // one pixel. In a picture 1920 wide, 80 percent gives 96 pixels from 1536 on.
  const cut = `crop=iw/20:ih/20:iw*${xPercent / 100}:ih*${yPercent / 100},scale=1:1`
  const words = [
    '-v',
    'error',
    '-i',
    file,
    '-vf',
    `reverse,${cut}`,
    '-frames:v',
    '1',
    '-pix_fmt',
    'rgb24',
    '-f',
    'rawvideo',
    '-',
  ]
  const { stdout } = await promisify(execFile)('ffmpeg', words, { encoding: 'buffer' })
  const [red = 0, green = 0, blue = 0] = stdout
  // White comes first, since it is high in green and blue too.
  if (red > 150 && blue > 150) return 'white'
  if (green > 60 && green > blue) return 'green'
  return blue > 60 ? 'blue' : 'black'
}

test('a prepared scene goes on air in both formats, with flash and tone in step, and later edits do not show', async () => {
  const broadcast = new FullBroadcast(app)
  await broadcast.arrange(await makeFilm(folder))
  await broadcast.goLive('dual', platform.server)
  for (const format of broadcastCanvases) await broadcast.change(format, { captureLayers: [], mediaLayers: [] })
  expect((await broadcast.ask('broadcastOnAir'))?.formats).toEqual(broadcastCanvases)
  // A busy computer skips much of a stream, or ends one of the two: what counts is what arrives, however long it takes.
  const mostBeeps = async () => {
    const sounds = await Promise.all((await platform.recordings()).map(beepsIn))
    // The zero stands in while there are no recordings, as the maximum of nothing is -Infinity.
    return Math.max(0, ...sounds.map((beeps) => beeps.length))
  }
  await expect.poll(mostBeeps, { interval: 1000, timeout: 180_000 }).toBeGreaterThan(5)
  const { outputs } = (await broadcast.status()).live
  // Read before the stream is stopped. An output without a count of overloads doesn't count as
  // calm.
  const calm = outputs.every(({ diagnostic }) => diagnostic?.overload?.events === 0)
  await broadcast.ask('stopBroadcastLive')

  const recordings = await platform.recordings()
  for (const format of broadcastCanvases) expect(recordings.join()).toContain(format)
  const judged = await Promise.all(recordings.map(judgeStream))
  for (const file of recordings) {
    const beside = { xPercent: scenePlaces.camera.xPercent - 8, yPercent: scenePlaces.camera.yPercent }
    expect(await colourAt(file, beside)).toBe('green')
    // The last picture may fall within a flash, so white is as good as blue.
    expect(['blue', 'white']).toContain(await colourAt(file, { xPercent: 80, yPercent: 94 }))
  }
  for (const { codecs } of judged) expect(codecs).toEqual(['h264', 'aac'])
  // The recording with the most beeps gives the steadiest middle value.
  const [longest] = judged.toSorted((one, other) => other.beeps.length - one.beeps.length)
  // While a computer is overloaded, its picture may be late by up to a second.
  expect(flashToBeep(longest!)).toBeLessThan(calm ? 0.2 : 1)
})
