/*
 * Defines the video settings and holds the rules for them: what is valid, what the defaults are,
 * and how they become a picture's profile, a file or the settings for trying an encoder. Whatever
 * comes from outside passes through one validation, which also drops unknown fields. In memory
 * there is a single encoder field; only the stored form splits off the software encoder.
 */
import { isRecord, record } from '../../base/core/normalize.ts'
import type { BroadcastCanvas, BroadcastVideoProfile } from '../shared/canvas.ts'
import {
  type BroadcastQuality,
  type BroadcastVideoEncoder,
  broadcastQualities,
  type broadcastSoftwareEncoder,
  isBroadcastSoftwareEncoder,
  isBroadcastVideoEncoder,
} from './encoders.ts'

/**
 * The limits are written out here as text, so they have to be changed together with the constants
 * below.
 */
export const unsupportedVideoSettings =
  'Choose supported video settings: 720p or 1080p, 30 or 60 fps, and 500–50,000 Kbps.'

export const broadcastAudioRates = [96, 128, 160, 192, 256, 320] as const
export const LEAST_VIDEO_KBPS = 500
export const MOST_VIDEO_KBPS = 50_000

/** How a creator's streams are encoded, whatever the platform. */
export interface BroadcastVideoSettings {
  /**
   * Any other number is refused by the validation, so a new version needs a way to read files of
   * this one.
   */
  version: 1
  /** Rises with every save. */
  revision: number
  /** Absent: the hardware is detected. */
  encoder?: BroadcastVideoEncoder
  /** The shorter side. */
  resolution: 720 | 1080
  fps: 30 | 60
  landscapeKbps: number
  portraitKbps: number
  audioKbps: (typeof broadcastAudioRates)[number]
  quality: BroadcastQuality
}

/** As the file holds them. A release that knows only hardware encoders reads a software choice as automatic detection. */
export type StoredBroadcastVideoSettings = BroadcastVideoSettings & {
  softwareEncoder?: typeof broadcastSoftwareEncoder
}

/**
 * Number.isSafeInteger is false for strings, fractions and NaN, so the comparisons after it only
 * ever see whole numbers. Both limits are allowed.
 */
const isVideoRate = (kbps: unknown) =>
  Number.isSafeInteger(kbps) && (kbps as number) >= LEAST_VIDEO_KBPS && (kbps as number) <= MOST_VIDEO_KBPS

function areVideoSettings(value: unknown): value is BroadcastVideoSettings {
  if (!isRecord(value)) return false
  // Compares without converting: the text '720' is not the number 720.
  const allowed = (field: string, ...values: readonly unknown[]) => values.includes(value[field])
  return (
    (value.encoder === undefined || isBroadcastVideoEncoder(value.encoder)) &&
    allowed('version', 1) &&
    Number.isSafeInteger(value.revision) &&
    (value.revision as number) >= 0 &&
    allowed('resolution', 720, 1080) &&
    allowed('fps', 30, 60) &&
    allowed('audioKbps', ...broadcastAudioRates) &&
    allowed('quality', ...broadcastQualities) &&
    isVideoRate(value.landscapeKbps) &&
    isVideoRate(value.portraitKbps)
  )
}

/** A copy with exactly the settings' own fields. Throws one sentence for whatever is wrong. */
export function validateBroadcastVideoSettings(value: unknown): BroadcastVideoSettings {
  if (!areVideoSettings(value)) throw new Error(unsupportedVideoSettings)
  const { version, revision, encoder, resolution, fps, landscapeKbps, portraitKbps, audioKbps, quality } = value
  return {
    version,
    revision,
    ...(encoder && { encoder }),
    resolution,
    fps,
    landscapeKbps,
    portraitKbps,
    audioKbps,
    quality,
  }
}

/**
 * Gives a new object each time. Revision 0 stands for settings that were never saved, and the
 * missing encoder for automatic detection.
 */
export function defaultBroadcastVideoSettings(): BroadcastVideoSettings {
  return {
    version: 1,
    revision: 0,
    resolution: 1080,
    fps: 30,
    landscapeKbps: 6000,
    portraitKbps: 6000,
    audioKbps: 160,
    quality: 'speed',
  }
}

/**
 * Validates first, so it also takes settings of unknown origin, and throws for bad ones.
 */
export function broadcastVideoProfile(settings: unknown, canvas: BroadcastCanvas): BroadcastVideoProfile {
  const { resolution, fps, landscapeKbps, portraitKbps, audioKbps, quality } = validateBroadcastVideoSettings(settings)
  // The resolution is the shorter side, and the longer one follows at 16:9. So 720 gives 1280 ×
  // 720 for landscape and 720 × 1280 for portrait, each with its own data rate.
  const long = resolution === 720 ? 1280 : 1920
  const rest = { fps, audioKbps, quality }
  return canvas === 'landscape'
    ? { width: long, height: resolution, videoKbps: landscapeKbps, ...rest }
    : { width: resolution, height: long, videoKbps: portraitKbps, ...rest }
}

/**
 * Moves a software encoder to softwareEncoder and leaves encoder out; hardware or automatic
 * detection is copied as it is. With h264_mf the file gets softwareEncoder: 'h264_mf' and no
 * encoder.
 */
export function storedBroadcastVideoSettings(settings: BroadcastVideoSettings): StoredBroadcastVideoSettings {
  const { encoder, ...others } = settings
  return isBroadcastSoftwareEncoder(encoder) ? { ...others, softwareEncoder: encoder } : { ...settings }
}

/**
 * Undoes the split of the stored form, then validates the result as a whole.
 */
export function readStoredBroadcastVideoSettings(raw: unknown): BroadcastVideoSettings {
  const { softwareEncoder, ...settings } = record(raw)
  if (softwareEncoder === undefined) return validateBroadcastVideoSettings(settings)
  // Asks whether the field exists at all, since the stored form never has both. Without this
  // check, the software encoder would silently replace the other one in the line below.
  if (!isBroadcastSoftwareEncoder(softwareEncoder) || 'encoder' in settings) throw new Error(unsupportedVideoSettings)
  return validateBroadcastVideoSettings({ ...settings, encoder: softwareEncoder })
}

/** What an encoder is tried with, and then saved with. A processor that nobody chose gets the work that it can do. */
export function broadcastEncoderProbeSettings(
  settings: BroadcastVideoSettings,
  encoder: BroadcastVideoEncoder,
  choice: 'auto' | 'explicit',
): BroadcastVideoSettings {
  // Both conditions count: a software encoder that the creator chose keeps 1080p at 60 fps, while
  // a detected one gets 720p at 30 fps. The data rates stay in either case.
  const lowered = choice === 'auto' && isBroadcastSoftwareEncoder(encoder)
  return { ...settings, encoder, ...(lowered && { resolution: 720, fps: 30 }) }
}
