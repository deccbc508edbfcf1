import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { testPictureCounter } from '../app/src/broadcast/encoding/main/test-picture.ts'

const run = promisify(execFile)

const LONG_SIDE = 320
const SHORT_SIDE = 180
const PICTURE = LONG_SIDE * SHORT_SIDE
const FPS = 30
const RATE = 8000
const LOUD = 0.05
/** A tone of a thousand hertz is silent for moments of half a thousandth of a second. */
const STILL = RATE / 50

export interface JudgedStream {
  codecs: string[]
  width: number
  height: number
  /** What the test picture's counter showed, picture by picture. */
  counters: number[]
  /** How many pictures are missing between the others, by their times. */
  lostPictures: number
  /** When the picture began to flash, and the sound to beep, in seconds. */
  flashes: number[]
  beeps: number[]
}

async function decode(file: string, ...words: readonly string[]): Promise<Buffer> {
  const options = { encoding: 'buffer', maxBuffer: 2 ** 30 } as const
  return (await run('ffmpeg', ['-v', 'error', '-i', file, ...words, '-'], options)).stdout
}

/** The first of each run of moments at which it holds. */
function beginnings(length: number, holds: (index: number) => boolean, rest = 1): number[] {
  const found: number[] = []
  let last = -Infinity
  for (let index = 0; index < length; index += 1) {
    if (!holds(index)) continue
    if (index - last > rest) found.push(index)
    last = index
  }
  return found
}

async function countLost(file: string): Promise<number> {
  const words = ['-v', 'error', '-select_streams', 'v', '-show_entries', 'packet=pts_time', '-of', 'csv=p=0', file]
  const times = (await run('ffprobe', words)).stdout.trim().split('\n').map(Number.parseFloat)
  return Math.round((times.at(-1)! - times[0]!) * FPS) + 1 - times.length
}

/** When the sound begins to beep, in seconds. Also reads a stream that still arrives. */
export async function beepsIn(file: string): Promise<number[]> {
  const sound = await decode(file, '-map', '0:a', '-ac', '1', '-ar', String(RATE), '-f', 'f32le')
  const samples = new Float32Array(new Uint8Array(sound).buffer)
  return beginnings(samples.length, (index) => Math.abs(samples[index]!) > LOUD, STILL).map((index) => index / RATE)
}

/** How far beeps are from their flashes, in seconds. Of several the middle one: a stream may end before its last flash. */
export function flashToBeep({ flashes, beeps }: Pick<JudgedStream, 'flashes' | 'beeps'>): number {
  const apart = beeps.map((beep) => Math.min(...flashes.map((flash) => Math.abs(flash - beep))))
  return apart.toSorted((one, other) => one - other)[apart.length >> 1] ?? Infinity
}

/** Reads back what the test picture and its tone have gone through. */
export async function judgeStream(file: string): Promise<JudgedStream> {
  const probe = await run('ffprobe', ['-v', 'error', '-show_streams', '-of', 'json', file])
  const streams: { codec_name: string; width?: number; height?: number }[] = JSON.parse(probe.stdout).streams
  const { width = 0, height = 0 } = streams.find((stream) => stream.width) ?? {}
  const upright = height > width
  const size = { width: upright ? SHORT_SIDE : LONG_SIDE, height: upright ? LONG_SIDE : SHORT_SIDE }
  const scale = ['-vf', `scale=${size.width}:${size.height}`, '-pix_fmt', 'gray', '-f', 'rawvideo']
  const pictures = await decode(file, '-map', '0:v', '-fps_mode', 'passthrough', ...scale)
  const frames = Array.from({ length: pictures.length / PICTURE }, (_, index) =>
    pictures.subarray(index * PICTURE, (index + 1) * PICTURE),
  )
  return {
    lostPictures: await countLost(file),
    codecs: streams.map((stream) => stream.codec_name),
    width,
    height,
    counters: frames.map((frame) => testPictureCounter(size, frame)),
    flashes: beginnings(frames.length, (index) => frames[index]!.at(-1)! > 127).map((index) => index / FPS),
    beeps: await beepsIn(file),
  }
}
