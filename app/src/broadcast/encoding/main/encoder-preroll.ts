import type { Writable } from 'node:stream'
import { BROADCAST_AUDIO_CHANNELS, BROADCAST_AUDIO_RATE, PACKET_FRAMES } from '../../shared/sound.ts'
import { BroadcastTransportError } from '../../shared/transport-error.ts'
import { isFrameRate, isFrameSize } from './frame-pump.ts'
import { pause, writeWithin } from './pipe-writes.ts'

const WRITE_MS = 2000
/** With its first pictures a program is loaded, looked at by a virus scanner, and opens its encoder. */
const START_MS = 10_000
const STARTING_PICTURES = 2
const BYTES_PER_FRAME = BROADCAST_AUDIO_CHANNELS * Float32Array.BYTES_PER_ELEMENT

export interface EncoderPrerollOptions {
  video: Writable
  /** Null for an output without sound. */
  audio: Writable | null
  width: number
  height: number
  fps?: 30 | 60
  signal: AbortSignal
  /** What is shown; black otherwise. */
  pixels?: Uint8Array
  /** At the pace of the stream: several encoders start beside a game, and a second in one piece would hold up all of them. */
  paced?: boolean
}

/**
 * Gives a new encoder one second that nobody will see, so that what it needs to start costs the stream nothing. Its pipes
 * stay open for the pumps.
 */
export async function primeBroadcastEncoder(options: EncoderPrerollOptions): Promise<void> {
  const { width, height, audio, signal, fps = 30, pixels = new Uint8Array(width * height * 4) } = options
  if (!isFrameRate(fps)) throw new Error('Invalid preparation frame rate.')
  if (!isFrameSize(options)) throw new Error('Invalid encoder preparation dimensions.')
  if (pixels.byteLength !== width * height * 4) throw new Error('Invalid encoder preparation image.')
  signal.throwIfAborted()
  const start = { pictures: 0 }
  await Promise.all([
    showStill(options, { fps, still: Buffer.from(pixels), start }),
    audio && playSilence(audio, signal, start),
  ])
  signal.throwIfAborted()
}

/** How many pictures the encoder has taken. */
interface Start {
  pictures: number
}

async function showStill(
  { video, signal, paced }: EncoderPrerollOptions,
  { fps, still, start }: { fps: number; still: Buffer; start: Start },
): Promise<void> {
  for (let frame = 1; frame <= fps; frame += 1) {
    const begun = performance.now()
    await write(video, still, { what: `video frame ${frame}/${fps}`, start, signal })
    start.pictures = frame
    if (paced && frame < fps) await pause(Math.ceil(1000 / fps - (performance.now() - begun)), signal)
    signal.throwIfAborted()
  }
}

/** An encoder takes sound no faster than picture, so a slow one needs longer for the whole second than for any piece. */
async function playSilence(audio: Writable, signal: AbortSignal, start: Start): Promise<void> {
  for (let left = BROADCAST_AUDIO_RATE; left > 0; left -= PACKET_FRAMES) {
    const silence = Buffer.alloc(Math.min(left, PACKET_FRAMES) * BYTES_PER_FRAME)
    await write(audio, silence, { what: 'audio preroll', start, signal })
  }
}

function write(
  pipe: Writable,
  bytes: Buffer,
  { what, start, signal }: { what: string; start: Start; signal: AbortSignal },
): Promise<void> {
  const limit = start.pictures < STARTING_PICTURES ? START_MS : WRITE_MS
  const sentence = `Encoder preparation ${what} write timed out after ${limit} ms.`
  return writeWithin(pipe, bytes, {
    limit,
    signal,
    late: () => new BroadcastTransportError('write-timeout', sentence),
    stopped: 'Encoder preparation stopped.',
    failed: 'Encoder preparation failed.',
  })
}
