import { ChildPrograms } from '../../app/src/base/core/main/index.ts'
import { BroadcastBufferedFramePump } from '../../app/src/broadcast/encoding/main/buffered-pumps.ts'
import { middle } from './middle.ts'

const size = { width: 1920, height: 1080 }
const ROUNDS = 7
const ROUND_MS = 1500
const FPS = 60
/** So many times too fast: the pump always has more pictures than the program takes. */
const HURRY = 15

const programs = new ChildPrograms()
const pixels = new Uint8Array(size.width * size.height * 4)

/** An FFmpeg that takes pictures as they come and throws them away. */
function reader() {
  const picture = ['-f', 'rawvideo', '-pixel_format', 'bgra', '-video_size', `${size.width}x${size.height}`]
  const words = ['-v', 'error', '-nostdin', '-probesize', '32', '-analyzeduration', '0', ...picture, '-i', 'pipe:0']
  return programs.start('ffmpeg', [...words, '-c', 'copy', '-f', 'null', '-'], { pipes: ['reads', 'closed', 'closed'] })
}

async function bareLoop(): Promise<number> {
  const program = reader()
  const [pipe] = program.pipes
  const write = () => new Promise((taken) => pipe.write(pixels, taken))
  await write()
  let frames = 0
  for (const end = performance.now() + ROUND_MS; performance.now() < end; frames += 1) await write()
  program.kill()
  await program.exited
  return frames
}

async function throughPump(): Promise<number> {
  const program = reader()
  const [sink] = program.pipes
  const now = performance.now.bind(performance)
  const stop = new AbortController()
  let written = 0
  let sequence = 0
  performance.now = () => now() * HURRY
  const pump = new BroadcastBufferedFramePump({
    ...size,
    fps: FPS,
    frames: null,
    sample: () => ({ sequence: sequence++, pixels }),
    sink,
    signal: stop.signal,
    bufferFrames: 4,
    immutableSamples: true,
    liveRecoveryMs: 1000,
    onProgress: (frames) => {
      written = frames
    },
  })
  const run = pump.start().catch(() => {})
  while (written === 0) await new Promise((later) => setTimeout(later, 1))
  const before = written
  await new Promise((later) => setTimeout(later, ROUND_MS))
  const frames = written - before
  stop.abort()
  await run
  performance.now = now
  program.kill()
  await program.exited
  return frames
}

/** How many raw pictures of 1920 × 1080 the pump brings into FFmpeg, as a share of what a bare loop does. */
export async function framePumpRatio(): Promise<number> {
  const ratios: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    const bare = await bareLoop()
    ratios.push((await throughPump()) / bare)
  }
  return middle(ratios)
}

if (process.argv[1] === import.meta.filename) console.log((await framePumpRatio()).toFixed(2))
