/*
 * Runs the app once for all tests here and follows media files into its library. A test writes a
 * file into the app's data folder, hands the path over as the shell's answer and lets the window's
 * bridge take it in; results are read back over HTTP, from the library or from the folder on disk.
 * The order matters: what one test adds stays for the next, and the last one puts a limit on the
 * running process that isn't lifted again.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { open, readdir, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { crc32, deflateSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OverlayStudioAsset } from '../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'

const MEGABYTE = 1024 * 1024

let app: RunningApp
beforeAll(async () => {
  app = await startRunningApp()
  await app.pair()
})
afterAll(() => app.close())

/**
 * A PNG chunk counts only its data in the length, while the checksum covers the type as well.
 */
function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const [size, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  size.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([size, body, sum])
}

/** One colour on 3840 × 2160 pixels, as large as a photo of that size. */
async function drawPicture(path: string, colour: readonly number[]): Promise<void> {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(3840, 0)
  head.writeUInt32BE(2160, 4)
  // Eight bits per pixel, as an index into the palette. The bytes left at zero choose the standard
  // compression and filtering, without interlacing.
  head.set([8, 3], 8)
  // Each row is one filter byte and 3840 indices, all zero, so every pixel takes the first palette
  // colour. Level 0 stores them uncompressed: 3841 × 2160 makes about 8.3 million bytes.
  const pixels = deflateSync(Buffer.alloc((1 + 3840) * 2160), { level: 0 })
  const parts = [
    chunk('IHDR', head),
    chunk('PLTE', Buffer.from(colour)),
    chunk('IDAT', pixels),
    chunk('IEND', Buffer.alloc(0)),
  ]
  await writeFile(path, Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), ...parts]))
}

/** The start of a video, and its length. */
async function recordVideo(path: string, size: number): Promise<void> {
  const file = await open(path, 'w')
  await file.write(Buffer.from('\0\0\0\x20ftypisom', 'latin1'))
  // Lengthens the file with zeros, so that hundreds of megabytes needn't be written from here.
  await file.truncate(size)
  await file.close()
}

async function choose(path: string): Promise<OverlayStudioAsset> {
  await app.shell.answer({ files: [path] })
  return app.window.evaluate<OverlayStudioAsset>('qivBridge.chooseOverlayStudioAsset({})')
}

async function mediaFolder(): Promise<string> {
  const entries = await readdir(join(app.data, 'app'), { recursive: true })
  return join(app.data, 'app', entries.find((entry) => entry.endsWith('assets'))!)
}

const library = async () =>
  (await app.window.evaluate<OverlayStudioConfig>('qivBridge.overlayStudioConfig()')).assets.map(
    (asset) => asset.fileName,
  )

test('a 4K picture and a long video get on stream, and a player may seek in them', async () => {
  const [picture, video] = [join(app.data, 'photo.png'), join(app.data, 'loop.mp4')]
  await drawPicture(picture, [40, 120, 200])
  expect((await choose(picture)).suggestedAccentColor).toBe('#2878c8')
  await recordVideo(video, 500 * MEGABYTE)
  const { id } = await choose(video)
  // 500 megabytes are 524,288,000 bytes, so a range from 524,287,990 to the end leaves ten.
  const answer = await fetch(`${app.overlayOrigin}/studio-asset/${id}`, { headers: { range: 'bytes=524287990-' } })
  expect([answer.status, answer.headers.get('content-type')]).toEqual([206, 'video/mp4'])
  expect((await answer.arrayBuffer()).byteLength).toBe(10)
  const foreground = await fetch(`${app.overlayOrigin}/studio-state?project=live`)
  expect(await foreground.text()).toContain(id)
})

test('the address of a project keeps leading to it under another name', async () => {
  // The second call replaces custom-1 instead of adding another, which makes it a renaming.
  const called = (name: string) =>
    app.window.evaluate(`qivBridge.overlayStudioConfig().then(({ scenes }) => {
      const others = scenes.filter(({ id }) => id !== 'custom-1')
      return qivBridge.saveOverlayStudio({ scenes: [...others, { ...scenes[0], id: 'custom-1', name: '${name}' }] })
    }).then(() => {})`)
  await called('Face Cam')
  await called('Evening Show')
  // fetch follows the redirect from the first name, and url then holds the address by id, with the
  // query kept.
  const page = await fetch(`${app.overlayOrigin}/browser/foreground/face-cam?format=portrait`)
  expect([page.status, page.url]).toEqual([200, `${app.overlayOrigin}/browser/foreground/custom-1?format=portrait`])
})

test('whenever the app is killed, the library and its folder agree in the next run', async () => {
  const video = join(app.data, 'next.mp4')
  await recordVideo(video, 200 * MEGABYTE)
  for (const moment of [5, 40, 150]) {
    await app.shell.answer({ files: [video] })
    // void drops the promise, so evaluate doesn't wait for the import and the kill can hit it
    // midway.
    await app.window.evaluate('void qivBridge.chooseOverlayStudioAsset({})')
    await new Promise((resolve) => setTimeout(resolve, moment))
    // Listening starts before the kill, so that the exit can't be missed.
    const gone = once(app.process, 'exit')
    app.process.kill('SIGKILL')
    await gone
    await app.restart()
    const names = await library()
    // Only the folder is read again on each try; the library's names were taken once after the
    // restart.
    await expect.poll(async () => (await readdir(await mediaFolder())).sort()).toEqual(names.sort())
  }
})

test.runIf(process.platform === 'linux')(
  'a disk that fills up on the way is named, and gets its room back',
  async () => {
    const video = join(app.data, 'large.mp4')
    await recordVideo(video, 100 * MEGABYTE)
    const before = await readdir(await mediaFolder())
    // From here on, no file of the main process can grow beyond this.
    execFileSync('prlimit', ['--pid', String(app.process.pid), `--fsize=${50 * MEGABYTE}:unlimited`])
    await expect(choose(video)).rejects.toThrow("This computer's disk is full")
    expect(await readdir(await mediaFolder())).toEqual(before)
    expect((await stat(video)).size).toBe(100 * MEGABYTE)
  },
)
