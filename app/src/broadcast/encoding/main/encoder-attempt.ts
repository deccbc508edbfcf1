/*
 * Takes one encoder from its checks and sources through launch, preroll and sound to a running
 * stream, and then through its shutdown to a final phase. One abort signal ties it together: a
 * stop or the first failure aborts it, the step in progress gives up, and the shutdown follows in
 * the same task. Events from the program, its pipes and its reports arrive beside that task and
 * can make it live or fail it. Each change of phase goes into the record before the owner is told,
 * and the owner reads the state from here.
 */
import type { ChildProgram } from '../../../base/core/main/index.ts'
import { abortable } from '../../shared/abortable.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { readBroadcastDelivery } from '../../shared/delivery-observation.ts'
import type { BroadcastDeliveryObserver, BroadcastDestination, BroadcastIngestConnection } from '../../shared/ingest.ts'
import type { BroadcastRunState } from '../../shared/live-state.ts'
import type { BroadcastLiveFailure, BroadcastLivePhase } from '../../shared/live-words.ts'
import { broadcastAudioError } from '../../shared/sound.ts'
import { type BroadcastStopReason, isFailedStop } from '../../shared/stop-reason.ts'
import { broadcastTransportCause } from '../../shared/transport-error.ts'
import { type BroadcastVideoSettings, defaultBroadcastVideoSettings } from '../video-settings.ts'
import { AttemptRecord } from './attempt-record.ts'
import { readInBunches } from './bunched-stream.ts'
import { liveEncoderArguments } from './encoder-arguments.ts'
import { primeBroadcastEncoder } from './encoder-preroll.ts'
import { FfmpegReports } from './ffmpeg-reports.ts'
import { runLivePumps } from './live-pumps.ts'
import { BroadcastLiveTimeline } from './live-timeline.ts'
import type { BroadcastLiveOutputOptions } from './services.ts'

/**
 * Counted from the launch, so preroll and the start of the sound use up part of it.
 */
const CONFIRMATION_MS = 25_000
/** Asked to end, an encoder closes its stream; after this it is killed, and after all of it nobody knows. */
const GOODBYE = { patience: 3000, kill: 4000 }
/**
 * With these, the program's last words may still explain the failure, so they are noted even after
 * the abort.
 */
const leftByItself: readonly BroadcastLiveFailure[] = ['launch', 'encoder-exit', 'video-pipe', 'video-delivery']

/** Pictures, progress, words, sound, and the encoded stream. */
const PIPES = ['reads', 'writes', 'writes', 'reads', 'writes'] as const
type EncoderProgram = ChildProgram<typeof PIPES>

export interface EncoderAttemptOptions extends BroadcastLiveOutputOptions {
  serial: number
  planId: string
  destination: BroadcastDestination
}

/** One run of one encoder: it opens what it needs, streams until something ends it, and sees its program end. */
export class EncoderAttempt {
  readonly #options: EncoderAttemptOptions
  readonly #settings: BroadcastVideoSettings
  readonly #record: AttemptRecord
  /**
   * Aborted once, by the end of the run. Whether it is aborted also decides which later failures,
   * stops and words still count.
   */
  readonly #abort = new AbortController()
  #task: Promise<void> = Promise.resolve()
  #phase: BroadcastLivePhase = 'starting'
  #source: BroadcastCanvasSource | undefined
  #relay: BroadcastIngestConnection | undefined
  #program: EncoderProgram | undefined
  #reports: FfmpegReports | undefined
  #timeline: BroadcastLiveTimeline | undefined
  #confirmation: ReturnType<typeof setTimeout> | undefined
  #liveStartedAt: number | null = null
  #running = true

  constructor(options: EncoderAttemptOptions) {
    const { runtime, ingest, encodedOutput, destination, serial } = options
    this.#options = options
    this.#settings = runtime.videoSettings ?? defaultBroadcastVideoSettings()
    // A test can be asked for only when the stream goes to an ingest; with an encoded output this
    // is false.
    this.#record = new AttemptRecord('readiness', !encodedOutput && ingest?.asksForTest(destination))
    this.#tell((delivery) => delivery.begin(serial))
  }

  /** Returns at once; the work begins on a later turn. */
  begin(): void {
    // Waiting for a later turn lets the caller finish its own work first. The promise is kept so
    // that a stop can wait for the whole run, shutdown included.
    this.#task = new Promise((later) => setImmediate(later)).then(() => this.#run())
    this.#publish('starting')
  }

  /** It runs, or nobody knows whether its program still does. */
  get needsClose(): boolean {
    return this.#running
  }

  get source(): BroadcastCanvasSource | undefined {
    return this.#source
  }

  get phase(): BroadcastLivePhase {
    return this.#phase
  }

  get state(): BroadcastRunState {
    const live = this.#phase === 'live'
    const diagnostic = this.#record.snapshot
    const delivery = readBroadcastDelivery({
      delivery: this.#tell((observer) => observer.snapshot(this.#options.serial)),
    })
    // The snapshot is a new object, so what is added here doesn't get into the record.
    if (delivery) diagnostic.delivery = delivery
    if (this.#timeline) diagnostic.overload = this.#timeline.snapshot
    return {
      phase: this.#phase,
      live,
      liveStartedAt: live ? this.#liveStartedAt : null,
      maximumSeconds: null,
      attempt: this.#options.serial,
      diagnostic,
    }
  }

  /** Resolves once its program has ended, or can't be seen to. */
  async stop(reason: BroadcastStopReason): Promise<void> {
    if (!this.#abort.signal.aborted) {
      // The reason goes first, because a failure would otherwise fill it in as 'failure', and the
      // first one stays. When the run is already ending, a second stop changes nothing and just
      // waits.
      this.#record.stop(reason)
      if (isFailedStop(reason)) this.#record.fail(reason)
      this.#end()
    }
    await this.#task
  }

  /** A scene may have changed or not. The stream goes on; what it shows isn't known. */
  sceneUnconfirmed(): void {
    this.#publish('unconfirmed')
  }

  async #run(): Promise<void> {
    try {
      await this.#prepare()
      await this.#stream()
    } catch (error) {
      // It counts as a launch failure when the preroll stage was reached but no program came of
      // it, which means that starting it threw. After a stop this call does nothing, so the
      // rejection that the abort causes isn't taken for a failure.
      this.#fail(this.#program || this.#record.stage !== 'preroll' ? 'preparation' : 'launch', error)
    }
    await this.#shutDown()
  }

  async #prepare(): Promise<void> {
    const { verify, check } = this.#options
    const { signal } = this.#abort
    await abortable(signal, verify(signal))
    check()
    this.#record.enter('sources')
    const source = await this.#openSource()
    const output = await this.#openOutput()
    this.#record.enter('preroll')
    const program = this.#launch(source, output)
    const [video, , , audio] = program.pipes
    const { fps } = this.#settings
    const { hasAudio, dimensions } = source
    // The encoder gets its first pictures, and sound if there is any, through the same pipes that
    // the live pumps use afterwards.
    await primeBroadcastEncoder({ ...dimensions, fps, video, audio: hasAudio ? audio : null, signal, paced: true })
    if (!hasAudio) return
    this.#record.enter('sound')
    await abortable(signal, source.startAudio())
  }

  async #openSource(): Promise<BroadcastCanvasSource> {
    const { openOutput, planId } = this.#options
    const { signal } = this.#abort
    // The last argument closes a source that comes too late for this run, which would otherwise
    // belong to nobody.
    this.#source = await abortable(signal, openOutput(planId, signal), (late) => late.close())
    return this.#source
  }

  async #openOutput(): Promise<readonly string[]> {
    const { encodedOutput, ingest, destination, serial } = this.#options
    // Pipe 4 is the fifth entry of the pipe list, whose bytes are read here and passed to the
    // encoded output.
    if (encodedOutput) return ['pipe:4']
    if (!ingest) throw new Error('An encoder needs somewhere to send its stream.')
    const context = { elapsedMs: () => this.#record.elapsedMs, onTransport: () => this.#tellTransport() }
    const opened = ingest.open(destination, context)
    this.#relay = await abortable(this.#abort.signal, opened, (late) => late.close())
    const { args, target } = this.#relay
    this.#tell((delivery) => delivery.compareSpawnTarget(serial, target))
    return args
  }

  #launch({ dimensions: size, hasAudio }: BroadcastCanvasSource, output: readonly string[]): EncoderProgram {
    const { runtime, programs, serial, joins } = this.#options
    // A square picture counts as portrait.
    const canvas = size.width > size.height ? 'landscape' : 'portrait'
    const { ffmpeg, encoder } = runtime
    const words = liveEncoderArguments({ encoder, settings: this.#settings, canvas, size, hasAudio, output })
    const program = programs.start(ffmpeg, words, { pipes: PIPES, urgent: !joins })
    // Kept before anything else can throw, so that the shutdown finds the program and ends it.
    this.#program = program
    this.#confirmation = setTimeout(() => this.#fail('confirmation-timeout'), CONFIRMATION_MS)
    if (program.pid !== undefined) this.#tell((delivery) => delivery.spawned(serial))
    this.#listen(program)
    return program
  }

  #listen({ pipes, exited }: EncoderProgram): void {
    const [video, progress, words, audio, stream] = pipes
    const reports: FfmpegReports = new FfmpegReports(progress, words, {
      elapsedMs: () => this.#record.elapsedMs,
      progressed: (word) => this.#hearProgress(reports, word),
      said: () => this.#noteWords(),
      broken: (failure) => this.#fail(failure),
    })
    this.#reports = reports
    // A pipe error without a listener would be thrown as an uncaught one. After the abort these
    // calls do nothing, so pipes that break during the shutdown aren't failures.
    video.on('error', () => this.#fail('video-pipe'))
    // The first to notice that a program is gone. There is nothing wrong with the sound.
    audio.on('error', () => this.#fail('encoder-exit'))
    this.#passOn(stream)
    // This also happens after every ordinary stop, where the failure is ignored because the run
    // was aborted before.
    void exited.then(({ fault }) => this.#fail(fault ? 'launch' : 'encoder-exit'))
  }

  /** What the stream's outputs throw ends this encoder, not the app. */
  #passOn(stream: EncoderProgram['pipes'][4]): void {
    const { encodedOutput } = this.#options
    // These run inside stream events, where no caller could catch what they throw.
    const guarded = (act: () => void, failure: BroadcastLiveFailure) => {
      try {
        act()
      } catch (error) {
        this.#fail(failure, error)
      }
    }
    readInBunches(stream, {
      take: (bytes) => guarded(() => encodedOutput?.write(bytes), 'video-delivery'),
      end: () => guarded(() => encodedOutput?.end(), 'encoder-exit'),
    })
  }

  async #stream(): Promise<void> {
    // The preparation has to be through: it sets both the program and the source that are used
    // here.
    const [video, , , audio] = this.#program!.pipes
    this.#timeline = new BroadcastLiveTimeline({ fps: this.#settings.fps, onState: () => this.#options.onState() })
    this.#record.enter('media')
    await runLivePumps({
      source: this.#source!,
      video,
      audio,
      timeline: this.#timeline,
      signal: this.#abort.signal,
      onTiming: ({ frames, repeated, maxLatenessMs }) =>
        this.#record.note({ producerFrames: frames, repeatedFrames: repeated, maxLatenessMs }),
      onFailure: (failure, error) => this.#fail(failure, error),
    })
  }

  #hearProgress({ frames, bytes, performance }: FfmpegReports, word: string): void {
    const known = frames !== undefined && bytes !== undefined
    if (known && (word === 'continue' || word === 'end')) {
      this.#tell((delivery) => delivery.progress(this.#options.serial))
    }
    if (performance) this.#record.note({ performance })
    this.#record.progressed(frames, bytes)
    // More than a second's worth of pictures must be encoded, for example 31 at 30 a second, and
    // some bytes written. Going live leaves the 'media' stage, so later reports don't come here
    // again.
    if (this.#record.stage === 'media' && known && frames > this.#settings.fps && bytes > 0) this.#goLive()
  }

  #goLive(): void {
    // A report may still arrive after the run was told to end, and must not make it live again.
    if (this.#abort.signal.aborted) return
    try {
      this.#options.check()
      clearTimeout(this.#confirmation)
      this.#program?.hurry()
      // Set before the phase is published, because whoever is told reads the state at once.
      this.#liveStartedAt = Date.now()
      this.#record.enter('live')
      this.#publish('live')
      this.#options.onLive()
    } catch (error) {
      this.#fail('preparation', error)
    }
  }

  /** Only the first failure of a run that nobody has stopped. */
  #fail(failure: BroadcastLiveFailure, error?: unknown): void {
    if (this.#abort.signal.aborted) return
    const transportCause = broadcastTransportCause(error)
    const audioFailure = broadcastAudioError(error)
    // Causes that aren't known add no key, so they don't wipe out what was noted earlier.
    this.#record.note({ ...(transportCause && { transportCause }), ...(audioFailure && { audioFailure }) })
    this.#record.fail(failure)
    this.#end()
  }

  /**
   * Runs once, since both callers check the signal first. The record is filled in before the abort
   * and the publishing, so that whoever hears of either finds the reason and the failure there.
   */
  #end(): void {
    const { stage } = this.#record
    if (stage === 'readiness' || stage === 'sources') this.#tell((delivery) => delivery.invalidate())
    // An overload that took the stream along has ended with it.
    if (this.#timeline) this.#record.note({ overload: this.#timeline.snapshot })
    // From now on the state shows the overload that was just noted, not one that a timeline still
    // measures.
    this.#timeline = undefined
    this.#abort.abort(new Error('Stream preparation stopped.'))
    this.#publish('stopping')
  }

  /**
   * Nothing may have been launched yet; then the source is closed and the run finishes without an
   * exit code.
   */
  async #shutDown(): Promise<void> {
    clearTimeout(this.#confirmation)
    this.#source?.close()
    const program = this.#program
    if (program) {
      // It waits for more as long as one of them is open.
      program.pipes[0].destroy()
      program.pipes[3].destroy()
      if ((await program.end(GOODBYE)) === 'unconfirmed') {
        // The run still counts as needing a close, but its task resolves here, so a stop isn't
        // held up by a program that won't end. If it does close later, the run finishes as failed,
        // whatever the reason for the stop was.
        this.#publish('unconfirmed')
        void program.closed.then(({ code }) => this.#finish('failed', code))
        return
      }
    }
    const code = (await program?.closed)?.code
    this.#finish(this.#record.failure ? 'failed' : 'idle', code)
  }

  #finish(phase: 'failed' | 'idle', exitCode: number | undefined): void {
    // The order matters: the reports are completed before their causes are noted, the relay is
    // asked for its transport failure before it is closed, and the record ends last, which fixes
    // its time.
    this.#reports?.finish()
    if (this.#relay?.transport) this.#record.note({ encoderCause: 'network' })
    this.#noteWords()
    if (this.#program) this.#tell((delivery) => delivery.closed(this.#options.serial))
    this.#relay?.close()
    this.#record.end(exitCode)
    // Cleared before the last phase is published, so that whoever is told already sees that no
    // close is needed.
    this.#running = false
    this.#publish(phase)
  }

  /** What a program says when it was made to stop is no news. One that left by itself may say why only now. */
  #noteWords(): void {
    const left = this.#record.failure !== null && leftByItself.includes(this.#record.failure)
    // After a user's stop there is no failure, and the words are dropped. After 'encoder-exit'
    // they are still noted, although the run was aborted by it.
    if (this.#abort.signal.aborted && !left) return
    this.#record.note({ ...this.#reports?.causes })
    this.#tellTransport()
  }

  #tellTransport(): void {
    // The relay's own finding goes before what was read from the program's words; null says that
    // neither has one.
    const failure = this.#relay?.transport ?? this.#reports?.transport ?? null
    this.#tell((delivery) => delivery.transport(this.#options.serial, failure))
  }

  /** Whoever notes deliveries can't disturb one. */
  #tell<Answer>(say: (delivery: BroadcastDeliveryObserver) => Answer): Answer | undefined {
    try {
      return this.#options.delivery && say(this.#options.delivery)
    } catch {
      return undefined
    }
  }

  #publish(phase: BroadcastLivePhase): void {
    // The phase and the record change first, because the owner reads both as soon as it is told.
    this.#phase = phase
    this.#record.phase(phase)
    this.#options.onState()
  }
}
