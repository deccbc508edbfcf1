/*
 * Builds FFmpeg argument lists, and starts nothing itself. One list records the chosen camera,
 * sounds and scenes into a Matroska file; the other tries out a single encoder. Choices are
 * checked first, and a bad one throws before any list exists. The order of the arguments carries
 * meaning: the inputs are numbered as they appear, and the filter graph refers to them by those
 * numbers.
 */
import { broadcastHardwareEncoders, broadcastSoftwareEncoder } from '../../encoding/encoders.ts'
import {
  type CameraMode,
  cameraModeArgs,
  type DirectShowDevice,
  deviceId,
  directShowInput,
  selectedNumber,
} from './capture-devices.ts'
import { avGraph, preparedScenes } from './capture-graph.ts'
import { type RecordingSnapshot, recordingLayers, validateRecordingSnapshot } from './native-scene.ts'

const MOST_SOUNDS = 4
/**
 * Makes FFmpeg write its progress to standard output once a second, apart from its log on standard
 * error.
 */
const PROGRESS = ['-progress', 'pipe:1', '-stats_period', '1']

export interface CaptureJob {
  camera?: DirectShowDevice | null
  audio?: readonly DirectShowDevice[]
  cameraMode?: CameraMode | null
  scene?: RecordingSnapshot
  scenes?: readonly RecordingSnapshot[]
  seconds?: number
  host?: NodeJS.Platform
}

/**
 * The camera must match the scenes in both directions. One camera layer in either of two prepared
 * scenes is enough to need it; with no scene at all, a camera is optional.
 */
function checkCamera(scenes: readonly RecordingSnapshot[], camera: DirectShowDevice | null): void {
  if (scenes.length === 0) return
  const needed = scenes.flatMap(recordingLayers).some(({ type }) => type === 'camera')
  if (needed && !camera) throw new Error('Select a camera for the applied scene.')
  if (!needed && camera) throw new Error('The applied scene has no camera layer; select no camera.')
}

/**
 * `deviceId` throws for a device that is no proper sound input, so this validates each one as well
 * as comparing them. Two inputs with the same name pass if their ids differ.
 */
function checkSounds(audio: readonly DirectShowDevice[]): void {
  const ids = audio.map((device) => deviceId(device, 'audio'))
  if (new Set(ids).size < ids.length) throw new Error('The same audio input cannot be added twice.')
}

/**
 * Input options apply to the next `-i`, so they must stand before the device they are meant for.
 */
const queue = (buffer: string) => ['-thread_queue_size', '32', '-rtbufsize', buffer, '-f', 'dshow']

function cameraInput(camera: DirectShowDevice, mode: CameraMode | null): string[] {
  // Called only for its check; the device is opened by name and number, not by this id.
  deviceId(camera, 'video')
  const device = ['-video_device_number', selectedNumber(camera), '-i', directShowInput('video', camera.name)]
  return [...queue('64M'), ...cameraModeArgs(mode), ...device]
}

function soundInput(device: DirectShowDevice): string[] {
  const opened = ['-audio_device_number', selectedNumber(device), '-i', directShowInput('audio', device.name)]
  return [...queue('16M'), '-audio_buffer_size', '50', ...opened]
}

/** The whole command line of one recording. Nothing that a name holds can become an argument of its own. */
export function avArgs(job: CaptureJob, file: string): string[] {
  const { camera = null, audio = [], cameraMode = null, seconds = 30, host = process.platform } = job
  if (host !== 'win32') throw new Error('Native device capture requires Windows.')
  if (!Number.isInteger(seconds) || seconds < 5 || seconds > 300) throw new Error('Recording must be 5–300 seconds.')
  if (!Array.isArray(audio) || audio.length > MOST_SOUNDS) throw new Error('Select up to four audio inputs.')
  // `scenes` takes precedence: when it is given, `job.scene` is neither used nor validated.
  const scenes = job.scenes && preparedScenes(job.scenes)
  const scene = scenes?.[0] ?? (job.scene && validateRecordingSnapshot(job.scene))
  checkCamera(scenes ?? (scene ? [scene] : []), camera)
  checkSounds(audio)
  // The camera, if there is one, is input 0 and pushes the sounds back by one. Two sounds are thus
  // inputs 1 and 2 beside a camera, and 0 and 1 without. The screen takes no number, because the
  // graph itself opens it.
  const firstSound = camera ? 1 : 0
  const audioIndices = audio.map((_, place) => firstSound + place)
  const graph = avGraph({ cameraIndex: camera ? 0 : null, audioIndices, scene, scenes })
  const titles = ['-metadata:s:v:0', 'title=Landscape', '-metadata:s:v:1', 'title=Portrait']
  // The camera must come before the sounds to agree with the indices above, and `[v]` must be
  // mapped before `[vp]` so that each title lands on its own picture. `[vp]` and `[a]` are mapped
  // only where the graph produces them. `-n` makes FFmpeg refuse a file that already exists.
  return [
    // Only at this level does FFmpeg say that it has changed the scene.
    ...['-hide_banner', '-loglevel', scenes?.length === 2 ? 'info' : 'warning', '-nostats', '-n', ...PROGRESS],
    ...(camera ? cameraInput(camera, cameraMode) : []),
    ...audio.flatMap(soundInput),
    ...['-filter_complex_threads', '1', '-filter_complex', graph, '-map', '[v]'],
    ...(scene?.format === 'dual' ? ['-map', '[vp]', ...titles] : []),
    ...(audio.length > 0 ? ['-map', '[a]', '-c:a', 'aac', '-b:a', '160k'] : ['-an']),
    ...['-c:v', 'h264_qsv', '-b:v', '6000k', '-g', '60', '-bf', '0'],
    ...['-enc_time_base:v', '1:90000', '-fps_mode', 'passthrough', '-t', String(seconds), '-f', 'matroska', file],
  ]
}

const testedEncoders: readonly unknown[] = [...broadcastHardwareEncoders, broadcastSoftwareEncoder]

export interface EncoderTest {
  encoder: string
  mode?: 'probe' | 'synthetic' | 'screen'
  seconds?: number
  host?: NodeJS.Platform
}

/** A short trial of one encoder by hand, with a test picture or the screen. */
export function encoderArgs(
  { encoder, mode = 'probe', seconds = 60, host = process.platform }: EncoderTest,
  file: string,
) {
  if (!testedEncoders.includes(encoder))
    throw new Error('Select one of the tested hardware encoder names. No CPU fallback is enabled.')
  if (!['probe', 'synthetic', 'screen'].includes(mode)) throw new Error('Unknown test mode.')
  // Checked in every mode, although a probe ends after 60 frames, which is 2 seconds of picture at
  // 30 frames a second, and ignores the duration.
  if (!Number.isInteger(seconds) || seconds < 5 || seconds > 60) throw new Error('Test duration must be 5–60 seconds.')
  if (mode === 'screen' && host !== 'win32') throw new Error('Desktop capture test requires Windows.')
  const screen = ['-thread_queue_size', '128', '-f', 'gdigrab', '-framerate', '30', '-draw_mouse', '1', '-i', 'desktop']
  // A probe reads this as fast as the encoder can follow. The synthetic mode adds `-re`, so its
  // picture arrives in real time, as a screen would.
  const picture = ['-f', 'lavfi', '-i', 'testsrc2=size=1920x1080:rate=30']
  // Fits any screen into 1920×1080 without distorting it: 1600×1200 becomes 1440×1080 with a black
  // bar of 240 pixels on either side.
  const scale =
    'scale=1920:1080:force_original_aspect_ratio=decrease,pad=1920:1080:(ow-iw)/2:(oh-ih)/2,setsar=1,format=nv12'
  return [
    ...['-hide_banner', '-loglevel', 'warning', '-n', ...PROGRESS],
    ...(mode === 'probe' ? ['-nostdin'] : []),
    ...(mode === 'screen' ? screen : [...(mode === 'synthetic' ? ['-re'] : []), ...picture]),
    ...['-map', '0:v:0', '-vf', scale, '-c:v', encoder, '-b:v', '6000k', '-g', '60', '-an'],
    ...(encoder === broadcastSoftwareEncoder ? ['-hw_encoding', '1'] : []),
    ...(mode === 'probe' ? ['-frames:v', '60'] : ['-t', String(seconds)]),
    ...['-f', 'matroska', file],
  ]
}
