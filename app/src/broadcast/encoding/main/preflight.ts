/*
 * Tests an installed encoder before it is used, and tells the first fault as a stage and a reason.
 * Inputs are checked first; then come the digests of the files, the versions of both programs, the
 * list of encoders and a short trial encode for each canvas. That order matters, because every
 * step after the digests runs a program out of the manifest. The steps share one abort signal,
 * made of the caller's signal and a deadline for the whole check. What fails after the input
 * checks goes through one classifier, which keeps a diagnostic error as it is and turns anything
 * else into one.
 */
import { lstat } from 'node:fs/promises'
import { isAbsolute } from 'node:path'
import { type ChildPrograms, sha256File } from '../../../base/core/main/index.ts'
import { type BroadcastCanvas, isBroadcastCanvas, MAX_BROADCAST_OUTPUTS } from '../../shared/canvas.ts'
import { BROADCAST_AUDIO_RATE } from '../../shared/sound.ts'
import { type BroadcastVideoEncoder, broadcastVideoThreads, isBroadcastVideoEncoder } from '../encoders.ts'
import {
  diagnosticExitCode,
  type LocalDiagnosticReason,
  type LocalDiagnosticStage,
  type LocalEncoderDiagnostic,
  localDiagnosticMarker,
  localEncoderDiagnostic,
} from '../local-diagnostic.ts'
import {
  type BroadcastVideoSettings,
  broadcastVideoProfile,
  defaultBroadcastVideoSettings,
  validateBroadcastVideoSettings,
} from '../video-settings.ts'
import { encodingArguments, quietFfmpeg } from './encoder-arguments.ts'
import type { BroadcastRuntimeManifest, RuntimeFile } from './runtime-manifest.ts'
import type { VerifiedBroadcastRuntime } from './services.ts'

/**
 * Used twice: as the limit of each single program, and as the deadline of the whole check, so
 * later steps get only the time that earlier ones left.
 */
export const PREFLIGHT_MS = 30_000
/**
 * A file of exactly this size, 536,870,912 bytes, still passes.
 */
const LARGEST_FILE = 512 * 1024 * 1024

/** Carries why a check failed. Its message holds two fixed words, so that it can cross to the window. */
export class BroadcastLocalDiagnosticError extends Error {
  readonly diagnostic: LocalEncoderDiagnostic

  constructor(diagnostic: LocalEncoderDiagnostic) {
    super(localDiagnosticMarker(diagnostic))
    this.diagnostic = diagnostic
  }
}

/**
 * Answers null for anything else that was thrown, so a caller can hand over whatever it caught.
 */
export function localDiagnosticFromError(error: unknown): LocalEncoderDiagnostic | null {
  return error instanceof BroadcastLocalDiagnosticError ? error.diagnostic : null
}

/** The broadcaster's encoders are those of Windows. */
export function unsupportedPlatform(platform: string, encoder: BroadcastVideoEncoder | null): Error | undefined {
  if (platform === 'win32') return undefined
  const diagnostic = { version: 1, stage: 'manifest', reason: 'unsupported-platform', encoder } as const
  return new BroadcastLocalDiagnosticError(diagnostic)
}

export interface PreflightOptions {
  platform?: string
  /** One trial for each: of every output that is about to start. */
  canvases?: readonly BroadcastCanvas[]
  /**
   * Calls the check off early. It is joined with the deadline, and the two are told apart
   * afterwards by their reasons.
   */
  signal?: AbortSignal
  /** Runs a program and answers what it wrote. */
  execute(program: string, words: readonly string[], signal: AbortSignal): Promise<string>
}

export function programRunner(programs: Pick<ChildPrograms, 'run'>, patient = false): PreflightOptions['execute'] {
  return (program, words, signal) => programs.run(program, words, { limit: PREFLIGHT_MS, signal, patient })
}

/** Checks one encoder of one installation, step by step. */
class Preflight {
  readonly #manifest: BroadcastRuntimeManifest
  readonly #options: Required<Omit<PreflightOptions, 'signal'>>
  readonly #settings: BroadcastVideoSettings
  /**
   * The clock starts when the object is made, so checking the inputs counts too.
   */
  readonly #deadline = AbortSignal.timeout(PREFLIGHT_MS)
  readonly #signal: AbortSignal

  constructor(manifest: BroadcastRuntimeManifest, options: PreflightOptions) {
    const { platform = process.platform, canvases = ['landscape'], signal, execute } = options
    this.#manifest = manifest
    this.#options = { platform, canvases, execute }
    // The joined signal takes over the reason of whichever aborted first. #classify relies on that
    // to tell a timeout from a cancellation.
    this.#signal = signal ? AbortSignal.any([signal, this.#deadline]) : this.#deadline
    // Comes last: the check reads #options and #manifest, and #fault reads #manifest as well. A
    // bad input throws out of the constructor, so no step starts.
    this.#settings = this.#checkInputs()
  }

  async run(): Promise<VerifiedBroadcastRuntime> {
    const { ffmpeg, ffprobe, dependencies, outputRoot, encoder } = this.#manifest
    // Every file is proven before any of them runs.
    for (const file of [ffmpeg, ffprobe, ...dependencies]) await this.#step('binary', () => this.#prove(file))
    await this.#step('version', () => this.#compareVersions())
    await this.#step('encoder-list', () => this.#findEncoder())
    // Not wrapped in #step, because each trial classifies its own failure together with the canvas
    // it belongs to.
    await this.#tryAll()
    // Hands on the validated settings, which are the defaults when the manifest has none.
    return { ffmpeg: ffmpeg.path, ffprobe: ffprobe.path, outputRoot, encoder, videoSettings: this.#settings }
  }

  #checkInputs(): BroadcastVideoSettings {
    const { platform, canvases } = this.#options
    const { ffmpeg, ffprobe, dependencies, encoder, videoSettings } = this.#manifest
    // The platform is judged before the rest, so another system is told as such even when its
    // paths or settings would be refused too. The encoder is tested here in spite of its type, and
    // an unknown one becomes null.
    const elsewhere = unsupportedPlatform(platform, isBroadcastVideoEncoder(encoder) ? encoder : null)
    if (elsewhere) throw elsewhere
    const usable =
      canvases.length > 0 &&
      canvases.length <= MAX_BROADCAST_OUTPUTS &&
      canvases.every(isBroadcastCanvas) &&
      isBroadcastVideoEncoder(encoder) &&
      [ffmpeg, ffprobe, ...dependencies].every(({ path }) => isAbsolute(path))
    try {
      if (usable) return validateBroadcastVideoSettings(videoSettings ?? defaultBroadcastVideoSettings())
    } catch {
      // The same fault as any other input that can't be used.
    }
    // Reached in two ways: by an unusable input, and by settings that the validation threw out.
    throw this.#fault('manifest', 'invalid-manifest')
  }

  async #prove({ path, sha256 }: RuntimeFile): Promise<void> {
    // lstat doesn't follow a symbolic link, so a link in place of a file fails isFile() below,
    // even when its target has the right content.
    const found = await lstat(path)
    if (!found.isFile() || found.size < 1 || found.size > LARGEST_FILE) throw this.#fault('binary', 'file-unavailable')
    const held = await sha256File(path, this.#signal)
    if (held !== sha256.toLowerCase()) throw this.#fault('binary', 'hash-mismatch')
  }

  async #compareVersions(): Promise<void> {
    const { ffmpeg, ffprobe } = this.#manifest
    const versionOf = async (name: string, { path }: RuntimeFile) => {
      const words = await this.#options.execute(path, ['-version'], this.#signal)
      return new RegExp(`^${name} version (\\S+)`).exec(words)?.[1]
    }
    const version = await versionOf('ffmpeg', ffmpeg)
    // Both programs must name the same version, character for character. ffprobe isn't run when
    // ffmpeg gave none.
    if (!version || version !== (await versionOf('ffprobe', ffprobe))) throw this.#fault('version', 'tool-version')
  }

  async #findEncoder(): Promise<void> {
    const { ffmpeg, encoder } = this.#manifest
    const list = await this.#options.execute(ffmpeg.path, ['-hide_banner', '-encoders'], this.#signal)
    // The name is the second word of a line: " V....D libx264 H.264" gives "libx264". Whole names
    // are compared, so an encoder whose name only contains the wanted one doesn't count. Headings
    // yield other words or undefined, which do no harm.
    const names = list.split('\n').map((line) => line.trim().split(/\s+/)[1])
    if (!names.includes(encoder)) throw this.#fault('encoder-list', 'encoder-unavailable')
  }

  /** All outputs at once, as they will run. The first that fails ends the others, and is the one that is told. */
  async #tryAll(): Promise<void> {
    const { canvases } = this.#options
    const stop = new AbortController()
    // Ending the other trials aborts only this signal. #signal stays as it was, so #classify
    // doesn't take a failed trial for a cancellation.
    const signal = AbortSignal.any([this.#signal, stop.signal])
    let first: Error | undefined
    const trials = canvases.map(async (canvas) => {
      try {
        await this.#options.execute(this.#manifest.ffmpeg.path, this.#trial(canvas), signal)
      } catch (error) {
        // Set before the others are stopped. The errors that the stop causes in them find it
        // filled and are dropped.
        first ??= this.#classify('generated-probe', error, canvas)
        stop.abort()
      }
    })
    // Each trial catches its own error, so this waits until all have settled, and no program is
    // still being waited for when the error is thrown.
    await Promise.all(trials)
    if (first) throw first
  }

  /** A generated picture and silence, encoded as the stream will be, and thrown away. */
  #trial(canvas: BroadcastCanvas): string[] {
    const { width, height, fps, audioKbps } = broadcastVideoProfile(this.#settings, canvas)
    // One output needs only a single picture. Several are read in real time for three seconds, 90
    // pictures at 30 a second, so that their encoders really run side by side.
    const several = this.#options.canvases.length > 1
    return [
      ...quietFfmpeg,
      ...broadcastVideoThreads,
      ...(several ? ['-re'] : []),
      ...['-f', 'lavfi', '-i', `color=size=${width}x${height}:rate=${fps},format=bgra`],
      ...['-re', '-f', 'lavfi', '-i', `anullsrc=r=${BROADCAST_AUDIO_RATE}:cl=stereo`],
      ...['-map', '0:v:0', '-map', '1:a:0', '-c:a', 'aac', '-b:a', `${audioKbps}k`],
      ...(several ? ['-t', '3', '-frames:v', String(fps * 3)] : ['-t', '0.1', '-frames:v', '1']),
      ...encodingArguments(this.#manifest.encoder, this.#settings, canvas),
      ...['-f', 'null', '-'],
    ]
  }

  async #step(stage: LocalDiagnosticStage, work: () => Promise<void>): Promise<void> {
    try {
      // Keeps a step from starting once time is up or the caller has cancelled.
      this.#signal.throwIfAborted()
      await work()
    } catch (error) {
      throw this.#classify(stage, error)
    }
  }

  #classify(stage: LocalDiagnosticStage, error: unknown, canvas?: BroadcastCanvas): Error {
    // A fault found by a step already has its exact reason, and passes unchanged.
    if (error instanceof BroadcastLocalDiagnosticError) return error
    const where = canvas && { canvas }
    // Asked before the error itself is looked at, since an abort also makes a running program
    // fail, and that failure would otherwise be told as an exit or as unknown.
    if (this.#signal.aborted) {
      const late = this.#signal.reason === this.#deadline.reason
      return this.#fault(stage, late ? 'process-timeout' : 'cancelled', where)
    }
    // Must stand before the look at the code: a missing file gives ENOENT here too, and would be
    // told below as a program that didn't launch.
    if (stage === 'binary') return this.#fault(stage, 'file-unavailable')
    // Anything can be thrown, even null, which couldn't be taken apart without the empty object.
    const { code, killed, signal } = (error ?? {}) as { code?: unknown; killed?: boolean; signal?: string }
    if (['ENOENT', 'EACCES', 'ENOEXEC'].includes(String(code))) return this.#fault(stage, 'process-launch', where)
    // No abort was seen, yet the program was killed: that is read as its own time limit running
    // out.
    if (killed && signal === 'SIGTERM') return this.#fault(stage, 'process-timeout', where)
    // Only a code that diagnosticExitCode accepts is passed on. Zero beside an error explains
    // nothing, and falls through to "unknown".
    if (diagnosticExitCode(code) && code !== 0) return this.#fault(stage, 'process-exit', { ...where, exitCode: code })
    return this.#fault(stage, 'unknown', where)
  }

  #fault(
    stage: LocalDiagnosticStage,
    reason: LocalDiagnosticReason,
    details: Pick<LocalEncoderDiagnostic, 'canvas' | 'exitCode'> = {},
  ): BroadcastLocalDiagnosticError {
    const { encoder: named } = this.#manifest
    // The encoder's name may be the very thing that is wrong with the manifest, so an unknown one
    // is told as null.
    const encoder = isBroadcastVideoEncoder(named) ? named : null
    const diagnostic = localEncoderDiagnostic({ version: 1, stage, reason, encoder, ...details })
    return new BroadcastLocalDiagnosticError(diagnostic!)
  }
}

/**
 * Proves on this very computer that the installed encoder is the one that was shipped, and that it encodes. Nothing is
 * captured, and nobody is contacted.
 */
export async function preflightBroadcastRuntime(
  manifest: BroadcastRuntimeManifest,
  options: PreflightOptions,
): Promise<VerifiedBroadcastRuntime> {
  // Made inside an async function, so a throw from the constructor reaches the caller as a
  // rejection too.
  return new Preflight(manifest, options).run()
}
