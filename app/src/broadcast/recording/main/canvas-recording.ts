/*
 * Carries one recording from opening its source to a saved or discarded file, and tells its
 * progress and outcome as events. The steps run in one background task: open the source, check for
 * room, start the encoder, prime it, pump pictures and sound, end the encoder, then finish the
 * files. Errors on the way don't escape; they are turned into a failure kind once the encoder has
 * ended. A stop either cancels the preparation or, once pictures are being captured, lets the
 * pumps end so that the file is completed. The recording counts as running until its files are
 * dealt with.
 */
import { existsSync } from 'node:fs'
import { dirname } from 'node:path'
import type { ChildProgram, ChildPrograms } from '../../../base/core/main/index.ts'
import { isOutOfRoom } from '../../../base/core/main/index.ts'
import {
  ProgressLines,
  primeBroadcastEncoder,
  recordingArguments,
  runRecordingPumps,
} from '../../encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import { abortable } from '../../shared/abortable.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastRecordingFailure } from '../../shared/recording-failure.ts'
import { isSceneMediaBroken } from '../../shared/scene-media-error.ts'
import { broadcastAudioError } from '../../shared/sound.ts'
import { broadcastTransportCause } from '../../shared/transport-error.ts'
import {
  hasRoomFor,
  type RecordedFile,
  RecordingFinisher,
  recordedFiles,
  type SavedRecording,
} from './recorded-files.ts'
import type { BroadcastWorkerEvent, NativeWorkerRuntime } from './recording-backend.ts'

/** Pictures, progress, words and sound. */
const PIPES = ['reads', 'writes', 'writes', 'reads'] as const
type EncoderProgram = ChildProgram<typeof PIPES>

/**
 * The same condition is worded differently on different systems, so both wordings are matched, in
 * any case.
 */
const DISK_FULL = /No space left on device|not enough space on the disk/i
const PREROLL_US = 1_000_000
/**
 * Upper limit in milliseconds for the wait after a kill. With shutdownMs 10000 the kill gets 5000,
 * with 20 it gets 20.
 */
const LONGEST_GRACE = 5000

export interface CanvasRecordingOptions {
  id: number
  planId: string
  sceneIds: readonly string[]
  seconds: number
  runtime: NativeWorkerRuntime & Required<Pick<NativeWorkerRuntime, 'encoder'>>
  programs: Pick<ChildPrograms, 'start' | 'run'>
  /** How long the encoder may take to finish its file. */
  shutdownMs: number
  openOutput(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
  onEvent(event: BroadcastWorkerEvent): void
}

/**
 * An error whose failure kind is already known, so it needs no classification later.
 */
class RecordingError extends Error {
  readonly failure: BroadcastRecordingFailure

  constructor(failure: BroadcastRecordingFailure) {
    super(failure)
    this.failure = failure
  }
}

/** One recording of a composed output, from its source to a file that plays. */
export class CanvasRecording {
  readonly #options: CanvasRecordingOptions
  /**
   * Aborted only by a stop that comes before capturing, so an aborted signal means a canceled
   * preparation and not a failure.
   */
  readonly #cancel = new AbortController()
  readonly #finisher: RecordingFinisher
  #task: Promise<void> = Promise.resolve()
  #source: BroadcastCanvasSource | undefined
  #program: EncoderProgram | undefined
  /**
   * Empty until there is room for the recording and the encoder is about to start.
   */
  #files: readonly RecordedFile[] = []
  /** How many the file must hold. */
  #pictures = 0
  #stopping = false
  #capturing = false
  #diskFull = false
  /**
   * True from construction, so a second record request is refused even before the deferred start
   * has run.
   */
  #running = true
  #unconfirmed = false

  constructor(options: CanvasRecordingOptions) {
    this.#options = options
    this.#finisher = new RecordingFinisher(options.runtime, options.programs)
  }

  /** It records, or nobody knows whether its encoder still does. */
  get running(): boolean {
    return this.#running
  }

  /** Returns at once. Whoever asked for it hears its id before anything else of it. */
  begin(): void {
    // setImmediate lets pending promise callbacks run first, among them the answer that carries
    // the id.
    this.#task = new Promise((later) => setImmediate(later)).then(() => this.#run())
  }

  /** False when there is nothing to show that scene on. */
  async take(index: unknown): Promise<boolean> {
    // With scenes ['live', 'brb'], index 1 gives 'brb', while 2, -1 or 0.5 give undefined and so
    // false.
    const scene = Number.isInteger(index) ? this.#options.sceneIds[index as number] : undefined
    if (!this.#source || !scene || this.#cancel.signal.aborted || !this.#running) return false
    await this.#source.take(scene)
    return true
  }

  /** Completes what was recorded until now. Rejects when the encoder can't be seen to end. */
  async stop(): Promise<void> {
    this.#stopping = true
    // During capture the pumps see the stopping flag and end by themselves, which keeps the file
    // whole. Earlier there is nothing to keep, so the preparation is aborted.
    if (!this.#capturing) this.#cancel.abort(new Error('Recording stopped.'))
    await this.#task
    if (this.#unconfirmed) throw new Error('Encoder shutdown could not be confirmed.')
  }

  async #run(): Promise<void> {
    const error = await this.#record().then(
      () => this.#tell({ type: 'finalizing' }),
      (reason: unknown) => reason ?? new RecordingError('encoder'),
    )
    // Closed on success and failure alike, before waiting for the encoder, so its devices are not
    // held during that wait.
    this.#source?.close()
    const exitCode = await this.#endEncoder()
    // The files may still be written to. #endEncoder finishes them once the program has exited
    // after all.
    if (exitCode === 'unconfirmed') return
    // A canceled preparation has no exit code of 0, but it isn't a failure either.
    const complete = this.#cancel.signal.aborted || (!error && exitCode === 0)
    // Why it failed is known only once the encoder has said its last words.
    await this.#finish(exitCode, complete ? undefined : this.#failureOf(error))
  }

  async #record(): Promise<void> {
    const { runtime, planId, seconds, openOutput } = this.#options
    const { signal } = this.#cancel
    const settings = runtime.videoSettings ?? defaultBroadcastVideoSettings()
    // If a stop comes first the wait ends at once, and a source that opens afterwards is closed by
    // the last argument.
    const opened = abortable(signal, openOutput(planId, signal), (late) => late.close())
    this.#source = await opened.catch((error) => fail(isSceneMediaBroken(error) ? 'media' : 'source'))
    const { dimensions: size, hasAudio } = this.#source
    const files = await recordedFiles(runtime.outputRoot, size).catch((error) => {
      return fail(isOutOfRoom(error) ? 'disk-full' : 'folder')
    })
    if (!(await hasRoomFor(runtime.outputRoot, files, settings, seconds))) fail('disk-full')
    // A stop may have come during the awaits above; no encoder may be started after it.
    signal.throwIfAborted()
    this.#files = files
    const words = recordingArguments({ encoder: runtime.encoder, settings, size, hasAudio, canvases: files })
    const program = this.#options.programs.start(runtime.ffmpeg, words, { pipes: PIPES, urgent: true })
    // Stored before anything is awaited, so that #endEncoder finds the program whatever fails
    // next.
    this.#program = program
    this.#listen(program)
    await this.#capture(program, this.#source, settings.fps)
  }

  async #capture({ pipes, exited }: EncoderProgram, source: BroadcastCanvasSource, fps: 30 | 60): Promise<void> {
    const [video, , , audio] = pipes
    const gone = new AbortController()
    // An encoder that exits early would leave the pumps waiting on its pipes, so its exit aborts
    // them too.
    void exited.then(() => gone.abort(new RecordingError('encoder')))
    const signal = AbortSignal.any([this.#cancel.signal, gone.signal])
    await primeBroadcastEncoder({ ...source.dimensions, fps, video, audio: source.hasAudio ? audio : null, signal })
    if (source.hasAudio) await abortable(signal, source.startAudio())
    // Nothing is awaited between this check and the flag below. A stop therefore falls either
    // before, where it aborts and throws here, or after, where the pumps notice it.
    signal.throwIfAborted()
    this.#capturing = true
    // Replaced by the real count when the pumps finish. If they fail, 1 makes #save try to keep
    // what was written instead of discarding it.
    this.#pictures = 1
    const { seconds } = this.#options
    const shouldStop = () => this.#stopping
    const run = runRecordingPumps({ source, video, audio, fps, seconds, signal, shouldStop })
    this.#pictures = await run.catch((error) => {
      // A source that closed underneath the pumps points to a lost device, unless the error is
      // about sound, which is classified later.
      throw source.isClosed?.() && !broadcastAudioError(error) ? new RecordingError('device') : error
    })
  }

  #listen({ pipes }: EncoderProgram): void {
    const [, progress, words] = pipes
    const lines = new ProgressLines()
    let block: Record<string, string> = {}
    progress.setEncoding('utf8').on('data', (text: string) => {
      lines.read(text, (key, value) => {
        // Values are gathered until the "progress" key ends the block; then they are told together
        // and a new block begins. Blocks from before capturing are dropped.
        if (key !== 'progress') block[key] = value
        else if (this.#capturing) this.#tell({ type: 'progress', progress: withoutPreroll(block) })
        if (key === 'progress') block = {}
      })
    })
    words.setEncoding('utf8').on('data', (text: string) => {
      // Once set it stays set, because later output need not repeat the message.
      this.#diskFull ||= DISK_FULL.test(text)
    })
  }

  /** The encoder's exit code; null for one that was never started or had to be killed. */
  async #endEncoder(): Promise<number | null | 'unconfirmed'> {
    const program = this.#program
    if (!program) return null
    const { shutdownMs } = this.#options
    // It waits for more as long as one of them is open.
    for (const pipe of [program.pipes[0], program.pipes[3]]) if (!pipe.writableEnded) pipe.destroy()
    const end = await program.end({ patience: shutdownMs, kill: Math.min(LONGEST_GRACE, shutdownMs) })
    // A program ended by a signal has no exit code, which is told as null.
    if (end !== 'unconfirmed') return (await program.exited).code ?? null
    this.#unconfirmed = true
    // Told under id 0, which belongs to no recording: the recording's own outcome is still open.
    this.#options.onEvent({
      version: 1,
      type: 'failed',
      recordingId: 0,
      message: 'Encoder exit could not be confirmed.',
    })
    // The recorder stays taken until this exit. Then a stop no longer rejects, and the recording
    // gets its own failed event.
    void program.exited.then(() => {
      this.#unconfirmed = false
      return this.#finish(null, 'encoder')
    })
    return 'unconfirmed'
  }

  async #finish(exitCode: number | null, failure: BroadcastRecordingFailure | undefined): Promise<void> {
    // A vanished folder explains the other errors, so it replaces whatever failure was found.
    if (this.#files[0] && !existsSync(dirname(this.#files[0].file))) failure = 'folder-moved'
    const canceled = this.#stopping && !failure
    // Saving comes before the running flag is cleared, so no new recording starts while these
    // files are handled. The flag is cleared before the event, so a listener finds the recorder
    // free.
    const saved = await this.#save()
    this.#running = false
    if (!failure && !canceled && !saved.valid) failure = 'file'
    const output = saved.output && { output: saved.output }
    // A failed recording may still have a playable part, so its output is passed on.
    if (failure) return this.#tell({ type: 'failed', message: RECORDING_FAILED, failure, ...output })
    this.#tell({
      type: 'finished',
      result: { ...output, report: { exitCode, canceled, validation: saved } },
    })
  }

  async #save(): Promise<SavedRecording> {
    if (this.#pictures > 0) return this.#finisher.save(this.#files, this.#pictures)
    await this.#finisher.discard(this.#files)
    return { valid: false }
  }

  /**
   * The order matters: a full disk also breaks the pipes and would otherwise look like an encoder
   * or transport error. A stalled source counts as sound, other transport causes as overload, and
   * the rest as the encoder.
   */
  #failureOf(error: unknown): BroadcastRecordingFailure {
    if (this.#diskFull) return 'disk-full'
    if (error instanceof RecordingError) return error.failure
    if (broadcastAudioError(error)) return 'sound'
    const cause = broadcastTransportCause(error)
    if (cause === 'source-stalled') return 'sound'
    return cause ? 'overloaded' : 'encoder'
  }

  #tell(event: OwnEvent): void {
    this.#options.onEvent({ version: 1, recordingId: this.#options.id, ...event })
  }
}

/**
 * Conditional so that Omit applies to each event type by itself; on the whole union it would keep
 * only the fields they share.
 */
type WithoutIdentity<Event> = Event extends unknown ? Omit<Event, 'version' | 'recordingId'> : never
type OwnEvent = WithoutIdentity<BroadcastWorkerEvent>

const RECORDING_FAILED = 'Recording failed. Existing recordings are preserved.'

function fail(failure: BroadcastRecordingFailure): never {
  throw new RecordingError(failure)
}

/** The encoder counts its first second too, which nobody will see. */
function withoutPreroll(block: Readonly<Record<string, string>>): Record<string, string> {
  // Both keys are read in microseconds. 3500000 becomes 2500000, and 400000 becomes 0 instead of
  // going negative. A value that is no number drops the time from the block.
  const { out_time_us, out_time_ms, ...others } = block
  const written = Number(out_time_us ?? out_time_ms)
  return Number.isFinite(written) ? { ...others, out_time_us: String(Math.max(0, written - PREROLL_US)) } : others
}
