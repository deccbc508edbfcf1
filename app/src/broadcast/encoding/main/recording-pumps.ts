import type { Writable } from 'node:stream'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { BROADCAST_AUDIO_RATE } from '../../shared/sound.ts'
import { BroadcastBufferedFramePump, pumpBufferedBroadcastPcm } from './buffered-pumps.ts'

/** A short hitch of the computer is made good by showing the last picture again. */
const RECOVERY_MS = 1000
/** Whole pictures are large. So many bytes of them may wait for the encoder. */
const MOST_WAITING = 256 * 1024 * 1024
const MOST_WAITING_FRAMES = 30

/** Sound is encoded in blocks of so many frames. One that is only begun would make the file longer than its picture. */
const SOUND_BLOCK = 1024

/** How much sound belongs to these pictures, behind the second that the encoder was given at first. */
function soundFrames(pictures: number, fps: number): number {
  const whole = ((pictures + fps) * BROADCAST_AUDIO_RATE) / fps
  return Math.max(1, Math.floor(whole / SOUND_BLOCK) * SOUND_BLOCK - BROADCAST_AUDIO_RATE)
}

export interface RecordingPumpsOptions {
  source: BroadcastCanvasSource
  video: Writable
  audio: Writable
  fps: 30 | 60
  seconds: number
  signal: AbortSignal
  /** Asked before every picture. True ends the recording there, sound and picture together. */
  shouldStop(): boolean
}

/** Throws away what was heard before the first picture, so that both begin together. */
async function forgetEarlierSound(source: BroadcastCanvasSource): Promise<void> {
  while (await source.pullAudio()) {}
}

/**
 * Brings so many seconds of a source to its encoder, and answers how many pictures it became. Nothing is left out or made
 * up: a computer that can't keep up ends the recording.
 */
export async function runRecordingPumps(options: RecordingPumpsOptions): Promise<number> {
  const { source, video, audio, fps, seconds, signal: stop, shouldStop } = options
  if (source.hasAudio) await forgetEarlierSound(source)
  const failed = new AbortController()
  const signal = AbortSignal.any([stop, failed.signal])
  const { width, height } = source.dimensions
  let pictures = seconds * fps
  const picture = new BroadcastBufferedFramePump({
    width,
    height,
    fps,
    frames: pictures,
    sample: () => source.sample(),
    sink: video,
    signal,
    bufferFrames: Math.min(MOST_WAITING_FRAMES, Math.floor(MOST_WAITING / (width * height * 4))),
    immutableSamples: source.immutableVideoFrames === true,
    liveRecoveryMs: RECOVERY_MS,
    shouldStop,
  })
  const playSound = () =>
    pumpBufferedBroadcastPcm({
      sink: audio,
      frames: () => soundFrames(pictures, fps),
      signal,
      read: () => source.pullAudio(),
    })
  const work = [
    picture.start().then(({ frames }) => {
      pictures = frames
    }),
    ...(source.hasAudio ? [playSound()] : []),
  ]
  // One that fails stops the other, and both have let go of their pipe before this ends.
  for (const pump of work) pump.catch((error) => failed.abort(error))
  await Promise.allSettled(work)
  failed.signal.throwIfAborted()
  return pictures
}
