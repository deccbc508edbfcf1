/*
 * Checks a finished recording by running ffprobe and FFmpeg on it and turning their output into
 * plain reports. The three inspections are independent of each other and share only the JSON
 * helpers. Each asks ffprobe first; the picture and the sound are then decoded by FFmpeg into
 * nothing, where the exit code tells whether that worked. A program that fails becomes a report,
 * not an exception, because execute hands back a result either way. The last function strips
 * device names and folders from FFmpeg's text before it is kept.
 */
import { isRecord, record, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { CanvasSize } from '../../shared/canvas.ts'
import type { DirectShowDevice } from './capture-devices.ts'
import { execute, sanitize } from './execute.ts'
import { analyzePackets, type PacketReport } from './packet-timing.ts'

/**
 * Counts for each program run, not for a whole inspection. inspectRecording may be given another
 * limit, which then holds for its probe and its decoding separately.
 */
const LIMIT_MS = 30_000
const LARGEST_SIDE = 16_384
const SILENCE_DB = -60
const LONGEST_DIAGNOSTIC = 16_000

/**
 * The first form means that the file was turned down before it was decoded. In the second, valid
 * and decoded come from the same exit code, so a file that breaks off while decoding still carries
 * its video, duration and size.
 */
export type RecordingValidation =
  | { valid: false; reason: string; diagnostic?: string; error?: string | null; metadata?: unknown }
  | {
      valid: boolean
      decoded: boolean
      video: UnknownRecord
      duration: number
      size: number
      decodeOutputClock: string
      diagnostic: string
    }

/**
 * nativeSize wins over expectedSize. With neither, the picture must be 1920 by 1080.
 */
export interface InspectionOptions {
  /** The picture may have any size. */
  nativeSize?: boolean
  expectedSize?: CanvasSize
  timeoutMs?: number
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/**
 * Undefined means that there was no list of streams at all, while an empty array means a file
 * without streams. inspectAudio reports the two differently.
 */
const streamsOf = (metadata: unknown) => {
  const { streams } = record(metadata)
  return Array.isArray(streams) ? streams.filter(isRecord) : undefined
}

function isExpected(video: UnknownRecord | undefined, { nativeSize, expectedSize }: InspectionOptions): boolean {
  const { codec_name, width, height, nb_read_frames } = video ?? {}
  const { width: wide, height: high } = expectedSize ?? { width: 1920, height: 1080 }
  const sides = [Number(width), Number(height)]
  // A missing side becomes NaN, which fails both comparisons, so this holds even when nativeSize
  // lets any size through.
  const possible = sides.every((side) => side >= 1 && side <= LARGEST_SIDE)
  const fits = nativeSize || (width === wide && height === high)
  // ffprobe gives the frame count as text. If it is missing or not a number, the comparison is
  // false and the file counts as empty.
  return codec_name === 'h264' && possible && fits && Number(nb_read_frames) > 0
}

/** Whether a file holds the picture that was recorded, and plays from its first to its last moment. */
export async function inspectRecording(
  file: string,
  ffprobe = 'ffprobe',
  ffmpeg = 'ffmpeg',
  options: InspectionOptions = {},
): Promise<RecordingValidation> {
  const { timeoutMs = LIMIT_MS } = options
  const entries = 'stream=codec_type,codec_name,width,height,avg_frame_rate,nb_read_frames:format=duration,size'
  // Without -count_frames there would be no nb_read_frames, and isExpected would refuse every
  // file. Counting makes ffprobe decode the whole picture, which is the first of two passes.
  const probe = ['-v', 'error', '-count_frames', '-show_entries', entries, '-of', 'json', file]
  const { code, stdout, diagnostic, error } = await execute(ffprobe, probe, { timeoutMs })
  if (code !== 0) return { valid: false, reason: 'Metadata validation failed', diagnostic, error }
  const metadata = parsed(stdout)
  if (!isRecord(metadata)) return { valid: false, reason: 'Invalid metadata JSON' }
  const video = streamsOf(metadata)?.find(({ codec_type }) => codec_type === 'video')
  if (!video || !isExpected(video, options)) {
    const wanted = options.nativeSize ? 'with valid dimensions' : 'matching the selected canvas'
    return { valid: false, reason: `Expected nonempty H.264 video ${wanted}`, metadata }
  }
  // Passthrough keeps FFmpeg from dropping or doubling frames to even out their rate, so the
  // frames are taken as they stand in the file.
  const frames = ['-map', '0:v:0', '-c:v', 'wrapped_avframe', '-fps_mode', 'passthrough']
  // With -xerror FFmpeg gives up at an error instead of carrying on, which is what lets an exit
  // code of 0 stand for a complete decode.
  const quiet = ['-hide_banner', '-loglevel', 'error', '-nostdin', '-xerror']
  const decode = [...quiet, '-i', file, ...frames, '-enc_time_base:v', '1:90000', '-f', 'null', '-']
  const played = await execute(ffmpeg, decode, { timeoutMs })
  const { duration, size } = record(metadata.format)
  return {
    valid: played.code === 0,
    decoded: played.code === 0,
    video,
    duration: Number(duration),
    size: Number(size),
    decodeOutputClock: '1/90000 passthrough; wrapped decoded frames',
    diagnostic: played.diagnostic,
  }
}

export type PacketTiming =
  { available: false; error: string | null; diagnostic?: string } | ({ available: true } & PacketReport)

/** How evenly the picture of a file is spaced. */
export async function inspectTiming(file: string, ffprobe = 'ffprobe'): Promise<PacketTiming> {
  const entries = ['-show_packets', '-show_entries', 'packet=pts_time,dts_time,duration_time']
  const words = ['-v', 'error', '-select_streams', 'v:0', ...entries, '-of', 'json', file]
  const { code, stdout, error, diagnostic } = await execute(ffprobe, words, { timeoutMs: LIMIT_MS })
  if (code !== 0) return { available: false, error, diagnostic }
  const report = parsed(stdout)
  if (!isRecord(report)) return { available: false, error: 'Packet report was not valid JSON' }
  // A report without packets still counts as available and is analyzed as an empty list.
  const packets = Array.isArray(report.packets) ? report.packets : []
  return { available: true, ...analyzePackets(packets) }
}

export type AudioInspection =
  | { available: false; error: string }
  | { available: true; tracks: 0 }
  | {
      available: true
      tracks: number
      sampleRate: unknown
      channels: unknown
      decoded: boolean
      meanDb: string | null
      maxDb: string | null
      signalStatus: 'signal-detected' | 'very-low-or-unavailable'
      synchronization: string
    }

/** Whether anything can be heard in a file. */
export async function inspectAudio(file: string, ffprobe = 'ffprobe', ffmpeg = 'ffmpeg'): Promise<AudioInspection> {
  // No limit is given, so this listing runs under the default of execute, 20 seconds.
  const listing = await execute(ffprobe, ['-v', 'error', '-show_streams', '-of', 'json', file])
  if (listing.code !== 0) return { available: false, error: 'Audio metadata unavailable' }
  const streams = streamsOf(parsed(listing.stdout))
  if (!streams) return { available: false, error: 'Invalid audio metadata' }
  const [first, ...others] = streams.filter(({ codec_type }) => codec_type === 'audio')
  if (!first) return { available: true, tracks: 0 }
  // volumedetect writes its levels as info messages. At the error level used for the picture they
  // would be missing, and both levels would be null.
  const quiet = ['-hide_banner', '-loglevel', 'info', '-nostdin', '-xerror']
  // Just the first sound track is measured. Further ones only add to the count of tracks.
  const words = [...quiet, '-i', file, '-map', '0:a:0', '-af', 'volumedetect', '-f', 'null', '-']
  const { code, diagnostic } = await execute(ffmpeg, words, { timeoutMs: LIMIT_MS })
  // Picks the number out of a line such as "max_volume: -12.3 dB", here "-12.3". It stays text,
  // and null means that FFmpeg printed no such line.
  const level = (name: string) => new RegExp(`${name}: (\\S+) dB`).exec(diagnostic)?.[1] ?? null
  const maxDb = level('max_volume')
  return {
    available: true,
    tracks: others.length + 1,
    sampleRate: first.sample_rate,
    channels: first.channels,
    decoded: code === 0,
    meanDb: level('mean_volume'),
    maxDb,
    signalStatus: maxDb !== null && Number(maxDb) > SILENCE_DB ? 'signal-detected' : 'very-low-or-unavailable',
    synchronization: 'Requires visual clap/playback review; levels do not establish synchronization.',
  }
}

/** What FFmpeg said, without the creator's devices and folders. */
export function sanitizeCaptureDiagnostic(
  text = '',
  { camera, audio = [] }: { camera?: DirectShowDevice | null; audio?: readonly DirectShowDevice[] } = {},
): string {
  const devices = camera ? [camera, ...audio] : audio
  // Empty strings must go, since replaceAll with one would put the placeholder between all the
  // characters.
  const secrets = devices.flatMap(({ id, name }) => [id, name]).filter(Boolean)
  // One name may be a part of another.
  const longestFirst = secrets.sort((one, other) => other.length - one.length)
  const unnamed = longestFirst.reduce((words, secret) => words.replaceAll(secret, '[selected device]'), text)
  // The pattern catches identifiers of devices that were not selected, up to the closing quote or
  // the end of the line. Shortening comes last, so that it can not halve a name before it is
  // replaced.
  return sanitize(unnamed)
    .replace(/@device_[^"\r\n]*/gi, '[device identifier]')
    .slice(-LONGEST_DIAGNOSTIC)
}
