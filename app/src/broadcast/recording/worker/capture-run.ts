import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { canvasSizes } from '../../shared/canvas.ts'
import { avArgs, type CaptureJob } from './av-capture.ts'
import { type ExecutionResult, execute, type ProgressFields } from './execute.ts'
import {
  type AudioInspection,
  inspectAudio,
  inspectRecording,
  inspectTiming,
  type PacketTiming,
  type RecordingValidation,
  sanitizeCaptureDiagnostic,
} from './inspect-recording.ts'
import { SceneCommand, type SceneCommandEntry } from './scene-command.ts'

/** Opening devices and finishing the file take their time too. */
const EXTRA_MS = 30_000
/** A long recording is decoded twice, perhaps beside a game. */
const CHECK_MS = 60_000

export interface WorkerRuntime {
  ffmpeg: string
  ffprobe: string
  outputRoot: string
}

export interface CaptureRun extends CaptureJob {
  seconds: number
  recordingContext?: unknown
  signal: AbortSignal
  onProgress(progress: ProgressFields): void
  /** Scenes can be changed from now on. */
  onReady(take: (index: unknown) => Promise<void>): void
  onCaptureEnd(): void
}

export interface CaptureResult {
  output: string
  report: {
    exitCode: number | null
    canceled: boolean
    validation: RecordingValidation
    timing: PacketTiming
    audio: AudioInspection
    scenes: SceneCommandEntry[]
    diagnostic: string
    recordingContext?: unknown
  }
}

const momentName = (now: Date) => now.toLocaleString('sv-SE').replaceAll(':', '-')

async function capture(
  ffmpeg: string,
  words: string[],
  scene: SceneCommand,
  run: CaptureRun,
): Promise<ExecutionResult> {
  try {
    return await execute(ffmpeg, words, {
      timeoutMs: run.seconds * 1000 + EXTRA_MS,
      signal: run.signal,
      onProgress: run.onProgress,
      onDiagnosticLine: (line) => scene.line(line),
      onControl(control) {
        scene.attach(control)
        run.onReady((index) => scene.take(index))
      },
    })
  } finally {
    scene.close()
    run.onCaptureEnd()
  }
}

/** Records the devices into a new file and looks through what was written. */
export async function runAvCapture(
  { ffmpeg, ffprobe, outputRoot }: WorkerRuntime,
  run: CaptureRun,
): Promise<CaptureResult> {
  await mkdir(outputRoot, { recursive: true })
  // FFmpeg never writes over a file, so a name that is taken fails the recording, not the one before.
  const output = join(outputRoot, `Tavrin ${momentName(new Date())} capture.mkv`)
  const scene = new SceneCommand()
  const { code, canceled, diagnostic } = await capture(ffmpeg, avArgs(run, output), scene, run)
  const canvas = run.scenes?.[0]?.format === 'portrait' ? 'portrait' : 'landscape'
  const expectedSize = canvasSizes[canvas]
  const validation = await inspectRecording(output, ffprobe, ffmpeg, { expectedSize, timeoutMs: CHECK_MS })
  const timing = await inspectTiming(output, ffprobe)
  const audio = await inspectAudio(output, ffprobe, ffmpeg)
  const { recordingContext } = run
  return {
    output,
    report: {
      exitCode: code,
      canceled,
      validation,
      timing,
      audio,
      scenes: scene.transcript,
      diagnostic: sanitizeCaptureDiagnostic(diagnostic, run),
      ...(recordingContext !== undefined && { recordingContext }),
    },
  }
}
