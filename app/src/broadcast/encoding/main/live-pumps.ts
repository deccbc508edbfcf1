import type { Writable } from 'node:stream'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { BroadcastBufferedFramePump, pumpBufferedBroadcastPcm } from './buffered-pumps.ts'
import type { BroadcastFrameReport } from './frame-pump.ts'
import type { BroadcastLiveTimeline } from './live-timeline.ts'

/** Whole pictures are large, and whatever waits is late. */
const WAITING_FRAMES = 4
const RECOVERY_MS = 1000

export interface LivePumpsOptions {
  source: BroadcastCanvasSource
  video: Writable
  audio: Writable
  timeline: BroadcastLiveTimeline
  signal: AbortSignal
  onTiming(report: BroadcastFrameReport): void
  onFailure(failure: 'video-delivery' | 'audio-delivery', error: unknown): void
}

/** Brings a source's picture and sound to its encoder until they are stopped, or one of them fails. */
export async function runLivePumps(options: LivePumpsOptions): Promise<void> {
  const { source, video, audio, timeline, signal, onTiming, onFailure } = options
  const pictures = new BroadcastBufferedFramePump({
    ...source.dimensions,
    fps: timeline.fps,
    frames: null,
    sample: () => source.sample(),
    sink: video,
    signal,
    bufferFrames: WAITING_FRAMES,
    immutableSamples: source.immutableVideoFrames === true,
    liveRecoveryMs: RECOVERY_MS,
    timeline,
    onTiming,
  })
  const playSound = () =>
    pumpBufferedBroadcastPcm({ sink: audio, frames: null, signal, read: () => source.pullAudio(), timeline })
  await Promise.all([
    // A source that has ended, as when a camera is unplugged, takes both along. Either may notice first.
    pictures.start().catch((error) => onFailure(source.isClosed?.() ? 'audio-delivery' : 'video-delivery', error)),
    source.hasAudio && playSound().catch((error) => onFailure('audio-delivery', error)),
  ])
}
