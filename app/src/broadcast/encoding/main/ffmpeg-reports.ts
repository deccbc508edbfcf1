import type { Readable } from 'node:stream'
import type { BroadcastLiveDiagnostic } from '../../shared/live-state.ts'
import { BroadcastEncoderFailure } from './encoder-failure.ts'
import { BroadcastPerformanceProgress } from './encoder-performance.ts'
import { ProgressLines, progressCount } from './progress-lines.ts'

interface FfmpegReportsOptions {
  elapsedMs(): number
  /** A block of progress has ended. "continue" or "end", or something that no FFmpeg says. */
  progressed(word: string): void
  said(): void
  broken(failure: 'progress-pipe' | 'progress-invalid'): void
}

/** Hears what an FFmpeg tells while it works, and what it says when it fails. */
export class FfmpegReports {
  readonly #options: FfmpegReportsOptions
  readonly #failure = new BroadcastEncoderFailure()
  readonly #performance = new BroadcastPerformanceProgress()
  /** As of the last block; nothing where it told no number. */
  frames: number | undefined
  bytes: number | undefined
  /** The latest measurement. */
  performance: BroadcastLiveDiagnostic['performance']

  constructor(progress: Readable, words: Readable, options: FfmpegReportsOptions) {
    this.#options = options
    const lines = new ProgressLines()
    progress.setEncoding('utf8').on('data', (text: string) => {
      if (!lines.read(text, (key, value) => this.#hear(key, value))) options.broken('progress-invalid')
    })
    progress.on('error', () => options.broken('progress-pipe'))
    words.on('data', (text: Buffer) => {
      this.#failure.write(text, options.elapsedMs())
      options.said()
    })
  }

  get transport(): BroadcastEncoderFailure['transport'] {
    return this.#failure.transport
  }

  /** Why it failed, as a diagnostic tells it. */
  get causes(): Pick<BroadcastLiveDiagnostic, 'encoderCause' | 'encoderStage' | 'encoderError'> {
    const { cause: encoderCause, stage: encoderStage, error: encoderError } = this.#failure
    return {
      ...(encoderCause && { encoderCause }),
      ...(encoderStage && { encoderStage }),
      ...(encoderError && { encoderError }),
    }
  }

  /** The program has closed. */
  finish(): void {
    this.#failure.finish(this.#options.elapsedMs())
  }

  #hear(key: string, value: string): void {
    this.performance = this.#performance.line(key, value, this.#options.elapsedMs()) ?? this.performance
    if (key === 'frame') this.frames = progressCount(value)
    if (key === 'total_size') this.bytes = progressCount(value)
    if (key === 'progress') this.#options.progressed(value)
  }
}
