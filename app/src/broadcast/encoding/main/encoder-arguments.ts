import type { BroadcastCanvas, BroadcastVideoProfile, CanvasSize } from '../../shared/canvas.ts'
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

/** The size, bit rate and key frames of one canvas, behind the encoder's own settings. */
export function broadcastVideoArguments(settings: BroadcastVideoSettings, canvas: BroadcastCanvas): string[] {
  const { width, height, fps, videoKbps } = broadcastVideoProfile(settings, canvas)
  const rate = `${videoKbps}k`
  return [
    ...['-vf', `scale=${width}:${height}:flags=bilinear`],
    ...['-b:v', rate, '-maxrate', rate, '-bufsize', `${Math.min(videoKbps, LARGEST_PICTURE)}k`],
    ...['-g', String(fps * KEYFRAME_SECONDS)],
    // Players take it for granted; a picture that was encoded otherwise would have other colours.
    ...['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-color_range', 'tv'],
  ]
}

/** From the sound's bit rate to the end of the picture's settings: what a live encoder and its trial share. */
export function encodingArguments(
  encoder: BroadcastVideoEncoder,
  settings: BroadcastVideoSettings,
  canvas: BroadcastCanvas,
): string[] {
  return [
    ...['-pix_fmt', broadcastEncoderPixelFormat(encoder), '-c:v', encoder],
    ...broadcastLiveEncoderSettings(encoder, settings.quality),
    ...broadcastVideoArguments(settings, canvas),
  ]
}

/** Without these, FFmpeg waits for more than the first second before it takes anything. */
const KNOWN_INPUT = ['-probesize', '32', '-analyzeduration', '0']

export interface LiveEncoderInput {
  encoder: BroadcastVideoEncoder
  settings: BroadcastVideoSettings
  canvas: BroadcastCanvas
  /** Of the pictures that it is given. */
  size: CanvasSize
  hasAudio: boolean
  /** Where the FLV stream goes. */
  output: readonly string[]
}

/** An encoder that takes raw pictures on pipe 0 and raw sound on pipe 3, and reports its progress on pipe 1. */
export function liveEncoderArguments({
  encoder,
  settings,
  canvas,
  size,
  hasAudio,
  output,
}: LiveEncoderInput): string[] {
  const { fps, audioKbps }: BroadcastVideoProfile = broadcastVideoProfile(settings, canvas)
  const picture = ['-f', 'rawvideo', '-pixel_format', 'bgra', '-video_size', `${size.width}x${size.height}`]
  const sound = ['-f', 'f32le', '-ar', String(BROADCAST_AUDIO_RATE), '-ac', '2', '-i', 'pipe:3']
  return [
    ...quietFfmpeg,
    ...broadcastVideoThreads,
    ...[...KNOWN_INPUT, ...picture, '-framerate', String(fps), '-i', 'pipe:0'],
    ...(hasAudio ? [...KNOWN_INPUT, ...sound] : []),
    ...['-map', '0:v:0'],
    ...(hasAudio ? ['-map', '1:a:0', '-c:a', 'aac', '-b:a', `${audioKbps}k`] : []),
    ...encodingArguments(encoder, settings, canvas),
    ...['-progress', 'pipe:1', '-stats_period', '0.5', '-flush_packets', '1'],
    ...['-f', 'flv', '-flvflags', 'no_duration_filesize', ...output],
  ]
}
