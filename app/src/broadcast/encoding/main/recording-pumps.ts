import type { Writable } from 'node:stream'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { BROADCAST_AUDIO_RATE } from '../../shared/sound.ts'
import { BroadcastBufferedFramePump, pumpBufferedBroadcastPcm } from './buffered-pumps.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'

/** A short hitch of the computer is made good by showing the last picture again. */
const RECOVERY_MS = 1000
/** Whole pictures are large: with both canvases, these take 180 MB. */
const WAITING_FRAMES = 8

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

export interface RecordedPictures {
  pictures: number
  /** Of the time that it took, so much is missing from it. */
  skippedSeconds: number
}

/** Throws away what was heard before the first picture, so that both begin together. */
async function forgetEarlierSound(source: BroadcastCanvasSource): Promise<void> {
  while (await source.pullAudio()) {}
}

/**
 * Brings so many seconds of a source to its encoder. What a busy computer skips, it skips as a stream does, and records
 * for so much longer.
 */
export async function runRecordingPumps(options: RecordingPumpsOptions): Promise<RecordedPictures> {
  const { source, video, audio, fps, seconds, signal: stop, shouldStop } = options
  if (source.hasAudio) await forgetEarlierSound(source)
  const failed = new AbortController()
  const signal = AbortSignal.any([stop, failed.signal])
  const timeline = new BroadcastLiveTimeline({ fps })
  let pictures = seconds * fps
  let begun = 0
  const picture = new BroadcastBufferedFramePump({
    ...source.dimensions,
    fps,
    frames: null,
    sample: () => source.sample(),
    sink: video,
    signal,
    bufferFrames: WAITING_FRAMES,
    immutableSamples: source.immutableVideoFrames === true,
    liveRecoveryMs: RECOVERY_MS,
    timeline,
    shouldStop: () => shouldStop() || begun++ === seconds * fps,
  })
  const playSound = () =>
    pumpBufferedBroadcastPcm({
      sink: audio,
      frames: () => soundFrames(pictures, fps),
      signal,
      read: () => source.pullAudio(),
      timeline,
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
  return { pictures, skippedSeconds: timeline.skippedVideoFrames / fps }
}
