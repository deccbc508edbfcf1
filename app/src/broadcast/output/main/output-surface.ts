import type { BrowserWindow, MessagePortMain } from 'electron'
import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource, BroadcastFrameSample } from '../../shared/canvas-source.ts'
import type { BroadcastPaintPerformance } from '../../shared/paint-progress.ts'
import {
  BroadcastAudioDiagnosticError,
  type BroadcastAudioFailure,
  type BroadcastPcmPacket,
} from '../../shared/sound.ts'
import type { SoundObservationV1 } from '../../shared/sound-observation.ts'
import { AUDIO_PORT } from '../graphics-messages.ts'
import type { OutputConfiguration, OutputPageCalls } from '../output-configuration.ts'
import {
  checkedPageAddress,
  type GraphicsPlane,
  graphicsPlanes,
  isRunId,
  localGraphicsAddress,
} from '../prepared-graphics.ts'
import { isCanvasMode } from '../surface.ts'
import type { BroadcastOutputRequests } from './output-requests.ts'
import { PageSound } from './page-sound.ts'
import { type OutputThumbnail, PaintedSurface } from './painted-surface.ts'
import { type SoundReceiver, SurfaceSound } from './surface-sound.ts'

/** The page that composes an output, on the overlay server. */
export const OUTPUT_PAGE = '/broadcast-output'

export interface OutputSurfaceOptions {
  /** The overlay server's. */
  origin: string
  runId: string
  configuration: OutputConfiguration
  requests: Pick<BroadcastOutputRequests, 'bind'>
  /** Throws once the output belongs to another creator or session. */
  check(): void
  /** A hidden window of this size whose pictures the app takes. */
  createWindow(size: CanvasSize): BrowserWindow
  /** A port for the page, and our end of it. Without it, the page is asked for each packet of sound. */
  openSound?(failed: (cause: BroadcastAudioFailure['cause']) => void): {
    port: MessagePortMain
    receiver: SoundReceiver & { readonly ready: Promise<void> }
  }
  /** Told before the end when a camera, a screen or a sound was its reason. */
  inputEnded?(device: string): void
  /** Told once, however the output ends. */
  closed?(): void
  signal?: AbortSignal
  timeoutMs?: number
}

/** A computer that is busy starting a game takes long to load a whole scene. */
const LONGEST_TIMEOUT = 60_000
const closedWords = 'Output was closed.'
const lostWords = 'The window of this output stopped working.'

function checkConfiguration({ runId, configuration, origin, timeoutMs = LONGEST_TIMEOUT }: OutputSurfaceOptions): void {
  const { graphics, input, streamResolution = 1080, fps = 30 } = configuration
  if (!(timeoutMs >= 1 && timeoutMs <= LONGEST_TIMEOUT)) throw new Error('Invalid output preparation timeout.')
  const url = localGraphicsAddress(origin)
  if (url?.href !== `${url?.origin}/`) throw new Error('Use the local graphics origin for output.')
  if (!isRunId(runId)) throw new Error('Use an owned prepared output identifier.')
  if (streamResolution !== 720 && streamResolution !== 1080) throw new Error('Choose 720p or 1080p output.')
  if (fps !== 30 && fps !== 60) throw new Error('Choose 30 or 60 fps.')
  if (!isCanvasMode(input.mode)) throw new Error('Invalid output mode.')
  for (const pages of graphics) {
    for (const plane of Object.keys(graphicsPlanes) as GraphicsPlane[]) {
      if (pages[plane].runId !== runId || checkedPageAddress(pages, plane).origin !== origin)
        throw new Error('Use frozen graphics belonging to this output.')
    }
  }
}

/** The shell tells nobody what a script has thrown, so the page's sentence comes back as an answer. */
function pageCall(name: string, input: readonly unknown[]): string {
  const call = `QIVBroadcastOutput.${name}(${input.map((value) => JSON.stringify(value)).join()})`
  return `(async () => ({ value: await ${call} }))().catch((error) => ({ refusal: String(error?.message ?? error) }))`
}

/** The hidden window of one prepared output: its pictures, its sound, and what it is asked while it runs. */
export class BroadcastOutputSurface implements BroadcastCanvasSource {
  readonly hasAudio = true
  readonly immutableVideoFrames = true
  readonly #options: OutputSurfaceOptions
  readonly #painted: PaintedSurface
  readonly #sound = new SurfaceSound()
  readonly #life = new AbortController()
  readonly #firstPaint = Promise.withResolvers<void>()
  #opening: Promise<void> | undefined
  #window: BrowserWindow | undefined
  #unbind = () => {}
  #ready = false
  #failure: Error | undefined

  constructor(options: OutputSurfaceOptions) {
    checkConfiguration(options)
    this.#options = { ...options, configuration: structuredClone(options.configuration) }
    this.#painted = new PaintedSurface(this.#options.configuration)
    // Whoever waits for it hears of the end; without anybody, it is no news.
    this.#firstPaint.promise.catch(() => {})
  }

  get dimensions(): CanvasSize {
    return this.#painted.dimensions
  }

  get audioFailure(): BroadcastAudioFailure | null {
    return this.#sound.failure
  }

  get soundObservation(): SoundObservationV1 | null {
    return this.#sound.observation
  }

  get paintPerformance(): BroadcastPaintPerformance {
    return this.#painted.performance
  }

  isClosed(): boolean {
    return this.#life.signal.aborted
  }

  /** Settles with the first picture, once everything in it is drawn. */
  open(): Promise<void> {
    this.#opening ??= this.#open()
    return this.#opening
  }

  sample(): BroadcastFrameSample {
    this.#check()
    return this.#painted.sample()
  }

  canvasDimensions(canvas: BroadcastCanvas): CanvasSize {
    return this.#painted.canvasDimensions(canvas)
  }

  sampleCanvas(canvas: BroadcastCanvas): BroadcastFrameSample {
    this.#check()
    return this.#painted.sampleCanvas(canvas)
  }

  thumbnail(): OutputThumbnail {
    this.#check()
    return this.#painted.thumbnail()
  }

  async startAudio(): Promise<void> {
    this.#check()
    if (!this.#ready) throw new Error('No prepared audio is available.')
    await this.#sound.start(() => this.call('startOutputAudio'))
  }

  async pullAudio(): Promise<BroadcastPcmPacket | null> {
    this.#check()
    const packet = await this.#sound.pull()
    this.#check()
    return packet
  }

  async take(sceneId: string, canvas?: BroadcastCanvas): Promise<void> {
    this.#check()
    if (!this.#ready) throw new Error('Output is not ready.')
    if ((await this.call('takeOutput', sceneId, canvas)) !== sceneId) throw new Error('Output scene was not confirmed.')
  }

  /** Asks the output's page. It never outlasts the output: whoever waits hears why that ended. */
  async call<Name extends keyof OutputPageCalls>(
    name: Name,
    ...input: Parameters<OutputPageCalls[Name]>
  ): Promise<Awaited<ReturnType<OutputPageCalls[Name]>>> {
    this.#check()
    const { signal } = this.#life
    const over = Promise.withResolvers<never>()
    const end = () => over.reject(this.#reason())
    signal.addEventListener('abort', end, { once: true })
    try {
      const asked = this.#window!.webContents.executeJavaScript(pageCall(name, input), true)
      const { value, refusal } = await Promise.race([asked, over.promise])
      this.#check()
      if (refusal !== undefined) throw new Error(refusal)
      return value
    } catch (error) {
      // Why the output ended says more than what broke off with it.
      this.#check()
      throw error
    } finally {
      signal.removeEventListener('abort', end)
    }
  }

  close(): void {
    if (this.isClosed()) return
    this.#sound.freeze(this.#options.signal?.aborted ? 'abort' : 'intentional-close')
    this.#ready = false
    this.#life.abort()
    this.#painted.clear()
    this.#sound.close()
    this.#firstPaint.reject(this.#reason())
    const window = this.#window
    this.#window = undefined
    try {
      if (window && !window.isDestroyed()) window.destroy()
    } finally {
      this.#unbind()
      this.#options.closed?.()
    }
  }

  async #open(): Promise<void> {
    const { timeoutMs = LONGEST_TIMEOUT } = this.#options
    const timer = setTimeout(() => this.#fail(new Error('Output did not become ready in time.')), timeoutMs)
    this.#load().catch((error) => this.#fail(error))
    try {
      // Not the loading itself: a window that is closed meanwhile never answers.
      await this.#firstPaint.promise
    } finally {
      clearTimeout(timer)
    }
  }

  async #load(): Promise<void> {
    const { origin, runId, configuration, requests, createWindow, signal } = this.#options
    const { width, height } = this.dimensions
    this.#check()
    const window = createWindow({ width, height })
    this.#window = window
    // Before anything loads, so that the very first request says which run answers it.
    this.#unbind = requests.bind(window.webContents.id, runId)
    this.#watch(window)
    signal?.addEventListener('abort', () => this.close(), { once: true, signal: this.#life.signal })
    window.webContents.setFrameRate(configuration.fps ?? 30)
    window.setContentSize(width, height)
    await window.loadURL(`${origin}${OUTPUT_PAGE}`)
    const size = await this.call('prepareOutput', configuration)
    if (size.width !== width || size.height !== height) throw new Error('Output has another size than prepared.')
    await this.#openSound(window)
    void this.#awaitEnd()
    this.#ready = true
    // A scene in which nothing moves is painted only when somebody asks.
    window.webContents.invalidate()
  }

  async #openSound(window: BrowserWindow): Promise<void> {
    const { runId, openSound } = this.#options
    const failed = (cause: BroadcastAudioFailure['cause']) => {
      this.#sound.failed({ version: 1, kind: 'audio-failure', cause })
      this.close()
    }
    if (!openSound) {
      this.#sound.connect(new PageSound(() => this.call('pullOutputAudio'), failed))
      return
    }
    const { port, receiver } = openSound(failed)
    this.#sound.connect(receiver)
    await this.call('bindOutputAudioPort', runId)
    window.webContents.postMessage(AUDIO_PORT, runId, [port])
    await receiver.ready
  }

  async #awaitEnd(): Promise<void> {
    try {
      const end = await this.call('waitForOutputEnd')
      if (this.isClosed()) return
      this.#sound.ended(end)
      if (end.input) this.#options.inputEnded?.(end.input)
      if (end.words) this.#failure ??= new Error(end.words)
      this.close()
    } catch (error) {
      this.#fail(error)
    }
  }

  #watch(window: BrowserWindow): void {
    const contents = window.webContents
    contents.on('paint', (_event, _dirty, image) => {
      if (!this.#ready || image.isEmpty()) return
      try {
        this.#check()
        this.#painted.take(image)
        this.#firstPaint.resolve()
      } catch {
        this.#fail(new Error('Output painting failed.'))
      }
    })
    const gone = () => {
      if (this.isClosed()) return
      this.#sound.freeze('renderer-gone')
      this.#fail(new Error(lostWords))
    }
    contents.on('render-process-gone', gone)
    contents.on('destroyed', gone)
    window.on('closed', gone)
  }

  #fail(error: unknown): void {
    if (!this.isClosed()) this.#failure ??= error instanceof Error ? error : new Error(closedWords)
    this.close()
  }

  /** Why it ended. That its sound stopped comes before everything that followed from it. */
  #reason(): Error {
    if (this.audioFailure) return new BroadcastAudioDiagnosticError(this.audioFailure)
    return this.#failure ?? new Error(closedWords)
  }

  #check(): void {
    const { check, signal } = this.#options
    if (this.audioFailure || this.#failure || this.isClosed() || signal?.aborted) throw this.#reason()
    try {
      check()
    } catch (error) {
      this.close()
      throw error
    }
  }
}
