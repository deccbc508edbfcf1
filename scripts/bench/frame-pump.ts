import { setTimeout as wait } from 'node:timers/promises'
import { ChildPrograms } from '../../app/src/base/core/main/index.ts'
import { BroadcastBufferedFramePump } from '../../app/src/broadcast/encoding/main/buffered-pumps.ts'
import { middle } from './middle.ts'

const size = { width: 1920, height: 1080 }
const ROUNDS = 7
const ROUND_MS = 2000
/** So many times too fast: the pump always has more pictures than the program takes. */
const HURRY = 15
const LONGEST_PAUSE = 100

const programs = new ChildPrograms()
const pixels = new Uint8Array(size.width * size.height * 4)

/** An FFmpeg that throws its pictures away. It converts them first, as for an encoder: on a fast machine, none would ever wait. */
function reader() {
  const picture = ['-f', 'rawvideo', '-pixel_format', 'bgra', '-video_size', `${size.width}x${size.height}`]
  const words = ['-v', 'error', '-nostdin', '-probesize', '32', '-analyzeduration', '0', ...picture, '-i', 'pipe:0']
  const converted = ['-c:v', 'rawvideo', '-pix_fmt', 'yuv420p', '-f', 'null', '-']
  return programs.start('ffmpeg', [...words, ...converted], { pipes: ['reads', 'closed', 'closed'] })
}

/** Lets the pump's clock and its pauses, but not its patience, run too fast until the answered function is called. */
function hurry(): () => void {
  const { setTimeout: real } = globalThis
  const now = performance.now.bind(performance)
  performance.now = () => now() * HURRY
  globalThis.setTimeout = ((act: () => void, time = 0) =>
    real(act, time < LONGEST_PAUSE ? time / HURRY : time)) as typeof setTimeout
  return () => {
    performance.now = now
    globalThis.setTimeout = real
  }
}

/** Writes as often as the program takes it, and counts. */
function bareLoop(signal: AbortSignal): { frames: number } {
  const count = { frames: 0 }
  const program = reader()
  const [pipe] = program.pipes
  const write = () =>
    pipe.write(pixels, () => {
      count.frames += 1
      if (signal.aborted) program.kill()
      else write()
    })
  write()
  return count
}

function throughPump(signal: AbortSignal): { frames: number } {
  const count = { frames: 0 }
  const program = reader()
  let sequence = 0
  const pump = new BroadcastBufferedFramePump({
    ...size,
    fps: 60,
    frames: null,
    sample: () => ({ sequence: sequence++, pixels }),
    sink: program.pipes[0],
    signal,
    bufferFrames: 4,
    immutableSamples: true,
    liveRecoveryMs: 1000,
    onProgress: (frames) => {
      count.frames = frames
    },
  })
  pump.start().catch(() => program.kill())
  return count
}

/**
 * How many raw pictures of 1920 × 1080 the pump brings into FFmpeg, as a share of what a bare loop does. Both run at the
 * same time, so that whatever else the machine does costs them the same.
 */
export async function framePumpRatio(): Promise<number> {
  const ratios: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    const stop = new AbortController()
    const calm = hurry()
    const counts = [throughPump(stop.signal), bareLoop(stop.signal)]
    while (counts.some(({ frames }) => frames === 0)) await wait(10)
    const before = counts.map(({ frames }) => frames)
    await wait(ROUND_MS)
    const [pumped = 0, bare = 0] = counts.map(({ frames }, index) => frames - before[index]!)
    ratios.push(pumped / bare)
    stop.abort()
    calm()
    await wait(100)
  }
  return middle(ratios)
}

if (process.argv[1] === import.meta.filename) console.log((await framePumpRatio()).toFixed(2))
