import type { Writable } from 'node:stream'
import { BROADCAST_AUDIO_CHANNELS, BROADCAST_AUDIO_RATE, PACKET_FRAMES } from '../../shared/sound.ts'
import { BroadcastTransportError } from '../../shared/transport-error.ts'
import { isFrameRate, isFrameSize } from './frame-pump.ts'
import { pause, writeWithin } from './pipe-writes.ts'

const WRITE_MS = 2000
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
  await Promise.all([showStill(options, fps, Buffer.from(pixels)), audio && playSilence(audio, signal)])
  signal.throwIfAborted()
}

async function showStill({ video, signal, paced }: EncoderPrerollOptions, fps: number, still: Buffer): Promise<void> {
  for (let frame = 1; frame <= fps; frame += 1) {
    const begun = performance.now()
    await write(video, still, `video frame ${frame}/${fps}`, signal)
    if (paced && frame < fps) await pause(Math.ceil(1000 / fps - (performance.now() - begun)), signal)
    signal.throwIfAborted()
  }
}

/** An encoder takes sound no faster than picture, so a slow one needs longer for the whole second than for any piece. */
async function playSilence(audio: Writable, signal: AbortSignal): Promise<void> {
  for (let left = BROADCAST_AUDIO_RATE; left > 0; left -= PACKET_FRAMES) {
    await write(audio, Buffer.alloc(Math.min(left, PACKET_FRAMES) * BYTES_PER_FRAME), 'audio preroll', signal)
  }
}

function write(pipe: Writable, bytes: Buffer, what: string, signal: AbortSignal): Promise<void> {
  const sentence = `Encoder preparation ${what} write timed out after ${WRITE_MS} ms.`
  return writeWithin(pipe, bytes, {
    limit: WRITE_MS,
    signal,
    late: () => new BroadcastTransportError('write-timeout', sentence),
    stopped: 'Encoder preparation stopped.',
    failed: 'Encoder preparation failed.',
  })
}
