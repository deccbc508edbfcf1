import { readSync } from 'node:fs'
import { mkdtemp, open, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { ChildPrograms } from '../../app/src/base/core/main/index.ts'
import { TestPlatform } from '../../tests/test-platform.ts'
import { FullBroadcast, makeFilm, testCapture } from '../full-broadcast.ts'
import { startRunningApp } from '../running-app.ts'
import { processorSeconds } from './processor-seconds.ts'

const SETTLE = 5000
const SECONDS = 10
const FRAMES = 300
const size = { width: 1920, height: 1080 }

interface BroadcastOutputFigures {
  /** Pictures that reached the encoder, and how many of them were an earlier one again. */
  frames: number
  repeated: number
  /** The main process's work for a picture, against reading and writing the same bytes. */
  work: number
}

/** Milliseconds on the processor for a picture that is read from a file and written to a program, and nothing else. */
async function bareFrame(folder: string): Promise<number> {
  const path = join(folder, 'picture')
  const length = size.width * size.height * 4
  await writeFile(path, Buffer.alloc(length))
  const picture = await open(path)
  const programs = new ChildPrograms()
  const format = ['-f', 'rawvideo', '-pixel_format', 'bgra', '-video_size', `${size.width}x${size.height}`]
  const words = ['-v', 'error', '-nostdin', ...format, '-i', 'pipe:0', '-c', 'copy', '-f', 'null', '-']
  const program = programs.start('ffmpeg', words, { pipes: ['reads', 'closed', 'closed'] })
  const [pipe] = program.pipes
  const begun = process.cpuUsage()
  for (let frame = 0; frame < FRAMES; frame += 1) {
    const pixels = Buffer.allocUnsafeSlow(length)
    readSync(picture.fd, pixels, 0, length, 0)
    await new Promise((taken) => pipe.write(pixels, taken))
  }
  const { user, system } = process.cpuUsage(begun)
  program.kill()
  await program.exited
  await picture.close()
  return (user + system) / 1000 / FRAMES
}

/** A full scene with camera, screen, film and overlays on its way into the encoder. */
export async function broadcastOutput(): Promise<BroadcastOutputFigures> {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-output-'))
  const platform = await TestPlatform.open(folder)
  const app = await startRunningApp({ environment: testCapture })
  try {
    await app.pair()
    const broadcast = new FullBroadcast(app)
    await broadcast.arrange(await makeFilm(folder))
    await broadcast.goLive('landscape', platform.server)
    await wait(SETTLE)
    const look = async () => {
      const { producerFrames = 0, repeatedFrames = 0 } = (await broadcast.status()).live.outputs[0]!.diagnostic
      return { frames: producerFrames, repeated: repeatedFrames, seconds: await processorSeconds(app.process.pid) }
    }
    const before = await look()
    await wait(SECONDS * 1000)
    const after = await look()
    const frames = after.frames - before.frames
    const each = ((after.seconds - before.seconds) * 1000) / frames
    return { frames, repeated: after.repeated - before.repeated, work: each / (await bareFrame(folder)) }
  } finally {
    await app.close()
    await platform.kill()
    await rm(folder, { recursive: true, force: true })
  }
}

export function broadcastOutputText({ frames, repeated, work }: BroadcastOutputFigures): string {
  return `${repeated} of ${frames} pictures repeated, and ${work.toFixed(2)}`
}

if (process.argv[1] === import.meta.filename) console.log(broadcastOutputText(await broadcastOutput()))
