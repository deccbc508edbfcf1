import type { ChildProgram, ProgramExit } from '../../../base/core/main/index.ts'
import { type BroadcastLauncher, FfmpegReports } from '../../encoding/main/index.ts'
import type { BroadcastIngestConnection } from '../../shared/ingest.ts'
import type { BroadcastLiveDiagnostic } from '../../shared/live-state.ts'
import type { BroadcastLiveFailure } from '../../shared/live-words.ts'
import type { BroadcastTransportObservationV1 } from '../../shared/transport-observation.ts'

/** The probe lets it read the picture's size before it begins. */
const COPY = [
  ...['-hide_banner', '-loglevel', 'error', '-nostdin'],
  ...['-thread_queue_size', '8', '-probesize', '65536', '-analyzeduration', '1000000', '-f', 'flv', '-i', 'pipe:0'],
  ...['-map', '0:v:0', '-map', '0:a:0', '-c', 'copy', '-progress', 'pipe:1', '-stats_period', '0.5'],
  ...['-f', 'flv', '-flvflags', 'no_duration_filesize'],
] as const

/** The stream, its progress, and its words when it fails. */
const PIPES = ['reads', 'writes', 'writes'] as const

/** Asked to end, it takes its leave of the platform; after this it is killed, and after all of it nobody knows. */
const GOODBYE = { patience: 3000, kill: 4000 }

export interface CopyProcessEvents {
  /** It told how far it is. */
  progress(): void
  /** It said something about a failure. */
  words(): void
  /** It can't be used any more. */
  broken(failure: BroadcastLiveFailure): void
  exited(exit: ProgramExit): void
}

export interface CopyProcessOptions extends CopyProcessEvents {
  readonly programs: BroadcastLauncher
  readonly ffmpeg: string
  readonly relay: BroadcastIngestConnection
  elapsedMs(): number
}

/** Sends one output's stream, as it is, to that output's relay: it never decodes, and never hears a key. */
export class CopyProcess {
  readonly #options: CopyProcessOptions
  readonly #program: ChildProgram<typeof PIPES>
  readonly #reports: FfmpegReports
  /** It was given up and takes no more packets. */
  lost = false

  constructor(options: CopyProcessOptions) {
    const { programs, ffmpeg, relay, elapsedMs, broken, exited } = options
    this.#options = options
    this.#program = programs.start(ffmpeg, [...COPY, ...relay.args], { pipes: PIPES })
    const [input, progress, errors] = this.#program.pipes
    input.on('error', () => broken('video-pipe'))
    this.#reports = new FfmpegReports(progress, errors, {
      elapsedMs,
      progressed: (word) => ['continue', 'end'].includes(word) && options.progress(),
      said: options.words,
      broken,
    })
    this.#program.closed.then((exit) => {
      this.#reports.finish()
      exited(exit)
      relay.close()
    })
  }

  get started(): boolean {
    return this.#program.pid !== undefined
  }

  get frames(): number {
    return this.#reports.frames ?? 0
  }

  get bytes(): number | null {
    return this.#reports.bytes ?? null
  }

  /** The relay knows best what became of the connection. */
  get transport(): BroadcastTransportObservationV1 | null {
    return this.#options.relay.transport ?? this.#reports.transport
  }

  /** Why it failed, in fixed words. */
  get causes(): Pick<BroadcastLiveDiagnostic, 'encoderCause' | 'encoderStage' | 'encoderError'> {
    return this.#reports.causes
  }

  /** What it was given and hasn't taken yet. */
  get waitingBytes(): number {
    return this.#program.pipes[0].writableLength
  }

  /** Resolves when the program has taken the bytes. What is written in one turn reaches it in one piece, and wakes it once. */
  write(bytes: Uint8Array): Promise<void> {
    const input = this.#program.pipes[0]
    if (input.writableCorked === 0) {
      input.cork()
      process.nextTick(() => input.uncork())
    }
    return new Promise((resolve, reject) => {
      input.write(bytes, (error) => (error ? reject(error) : resolve()))
    })
  }

  /** At once: a program that hangs on a dead platform hears neither the end of its input nor a polite signal. */
  giveUp(): void {
    this.lost = true
    this.#options.relay.close(true)
    this.#program.kill()
  }

  end(): void {
    void this.#program.end(GOODBYE)
  }
}
