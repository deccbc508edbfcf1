import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import { BROADCAST_AUDIO_RATE } from '../../shared/sound.ts'
import {
  type BroadcastVideoEncoder,
  broadcastEncoderPixelFormat,
  broadcastLiveEncoderSettings,
  broadcastVideoThreads,
} from '../encoders.ts'
import { type BroadcastVideoSettings, broadcastVideoProfile } from '../video-settings.ts'

/** Platforms want a picture that needs no other at least this often. */
const KEYFRAME_SECONDS = 2
/**
 * The most that one picture may take, in kilobits: a megabyte. At a high bit rate a second's worth would make key frames
 * that no queue behind the encoder takes.
 */
const LARGEST_PICTURE = 8000

/** What every FFmpeg of the broadcaster begins with. It hears nothing on a terminal, and tells only of errors. */
export const quietFfmpeg: readonly string[] = ['-hide_banner', '-loglevel', 'error', '-nostdin']

/** What one canvas needs besides the settings. */
interface CanvasDetails {
  /** Where it lies in the pictures that are given. */
  area?: CanvasSize & { x: number; y: number }
  keyframeSeconds?: number
}

/** The size, bit rate and key frames of one canvas, behind the encoder's own settings. */
export function broadcastVideoArguments(
  settings: BroadcastVideoSettings,
  canvas: BroadcastCanvas,
  { area, keyframeSeconds = KEYFRAME_SECONDS }: CanvasDetails = {},
): string[] {
  const { width, height, fps, videoKbps } = broadcastVideoProfile(settings, canvas)
  const rate = `${videoKbps}k`
  const crop = area ? `crop=${area.width}:${area.height}:${area.x}:${area.y},` : ''
  return [
    ...['-vf', `${crop}scale=${width}:${height}:flags=bilinear`],
    ...['-b:v', rate, '-maxrate', rate, '-bufsize', `${Math.min(videoKbps, LARGEST_PICTURE)}k`],
    ...['-g', String(fps * keyframeSeconds)],
    // Players take it for granted; a picture that was encoded otherwise would have other colours.
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-color_range', 'tv'],
  ]
}

/** From the sound's bit rate to the end of the picture's settings: what a live encoder and its trial share. */
export function encodingArguments(
  encoder: BroadcastVideoEncoder,
  settings: BroadcastVideoSettings,
  canvas: BroadcastCanvas,
  details?: CanvasDetails,
): string[] {
  return [
    ...['-pix_fmt', broadcastEncoderPixelFormat(encoder), '-c:v', encoder],
    ...broadcastLiveEncoderSettings(encoder, settings.quality),
    ...broadcastVideoArguments(settings, canvas, details),
  ]
}

/** Without these, FFmpeg waits for more than the first second before it takes anything. */
const KNOWN_INPUT = ['-probesize', '32', '-analyzeduration', '0']

interface RawInput {
  encoder: BroadcastVideoEncoder
  settings: BroadcastVideoSettings
  /** Of the pictures that it is given. */
  size: CanvasSize
  hasAudio: boolean
}

export interface LiveEncoderInput extends RawInput {
  canvas: BroadcastCanvas
  /** Where the FLV stream goes. */
  output: readonly string[]
}

/** Raw pictures on pipe 0, and raw sound on pipe 3. */
function rawInputs({ settings, size, hasAudio }: RawInput): string[] {
  const picture = ['-f', 'rawvideo', '-pixel_format', 'bgra', '-video_size', `${size.width}x${size.height}`]
  const sound = ['-f', 'f32le', '-ar', String(BROADCAST_AUDIO_RATE), '-ac', '2', '-i', 'pipe:3']
  return [
    ...quietFfmpeg,
    ...broadcastVideoThreads,
    ...[...KNOWN_INPUT, ...picture, '-framerate', String(settings.fps), '-i', 'pipe:0'],
    ...(hasAudio ? [...KNOWN_INPUT, ...sound] : []),
  ]
}

/** One canvas, with the sound. */
function canvasStreams({ encoder, settings, hasAudio }: RawInput, canvas: BroadcastCanvas, details?: CanvasDetails) {
  return [
    ...['-map', '0:v:0'],
    ...(hasAudio ? ['-map', '1:a:0', '-c:a', 'aac', '-b:a', `${settings.audioKbps}k`] : []),
    ...encodingArguments(encoder, settings, canvas, details),
  ]
}

const PROGRESS = ['-progress', 'pipe:1', '-stats_period', '0.5']

/** An encoder that takes raw pictures on pipe 0 and raw sound on pipe 3, and reports its progress on pipe 1. */
export function liveEncoderArguments(input: LiveEncoderInput): string[] {
  return [
    ...rawInputs(input),
    ...canvasStreams(input, input.canvas),
    ...[...PROGRESS, '-flush_packets', '1'],
    ...['-f', 'flv', '-flvflags', 'no_duration_filesize', ...input.output],
  ]
}

/** One canvas of a recording, and the file that it goes to. */
export interface RecordedCanvas extends CanvasDetails {
  canvas: BroadcastCanvas
  file: string
}

/** The same for files. A key frame at each full second lets the first second be cut off without encoding anew. */
export function recordingArguments(input: RawInput & { canvases: readonly RecordedCanvas[] }): string[] {
  const files = input.canvases.flatMap(({ canvas, file, area }) => [
    ...canvasStreams(input, canvas, { keyframeSeconds: 1, ...(area && { area }) }),
    // Written every second, so that little is lost when the encoder or the computer fails.
    ...['-flush_packets', '1', '-cluster_time_limit', '1000', '-f', 'matroska', file],
  ])
  return [...rawInputs(input), ...PROGRESS, '-n', ...files]
}
