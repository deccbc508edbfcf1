import type { DesktopCapturerSource } from 'electron'
import { broadcastFullscreenKey, isBroadcastProcessAudio } from '../capture-kinds.ts'
import type { BroadcastCaptureBinding } from '../sound-rules.ts'
import { BroadcastAutoCapture } from './auto-capture.ts'
import type { CaptureHelperPlace } from './capture-helper.ts'
import { windowOf } from './device-listing.ts'
import { BroadcastGpuPerformance } from './gpu-performance.ts'
import { type NativeCaptureWindow, watchFullscreenCapture } from './native-windows.ts'
import { BroadcastProcessAudio } from './process-audio.ts'
import { BroadcastSourceAudio } from './source-audio.ts'

export interface OutputSourcesOptions {
  /** The id of its prepared run, by which its page asks for sound. */
  readonly run: string
  /** Every device that was prepared for it. */
  readonly bindings: readonly BroadcastCaptureBinding[]
  /** Throws once the output belongs to another creator or session. */
  check(): void
  /** Shows that window in place of the device, or nothing. Resolves once the output's page has done so. */
  replaceCapture(deviceId: string, key: string | undefined): Promise<unknown>
  /** Viewers may still see what they must no longer see: the output has to end. */
  failed(): void
}

export interface OutputSourcesServices {
  readonly helper: CaptureHelperPlace
  windows(): Promise<DesktopCapturerSource[]>
  closed(): void
}

const TRY_AGAIN = 1000

export const captureStatuses = {
  waiting: 'Waiting for a fullscreen window',
  active: 'Fullscreen window active',
} as const

/** What the main process does for an open output: it hears programs for it, and follows the fullscreen window. */
export class OutputSources {
  readonly gpu: BroadcastGpuPerformance
  readonly #options: OutputSourcesOptions
  readonly #services: OutputSourcesServices
  readonly #audio: BroadcastSourceAudio
  readonly #following: readonly string[]
  #capture: BroadcastAutoCapture | undefined
  #endWatch = () => {}
  #retry: ReturnType<typeof setTimeout> | undefined
  #status: string = captureStatuses.waiting

  constructor(options: OutputSourcesOptions, services: OutputSourcesServices) {
    this.#options = options
    this.#services = services
    const { bindings, check } = options
    const { helper } = services
    this.gpu = new BroadcastGpuPerformance(helper, check)
    this.#audio = new BroadcastSourceAudio({
      bindings: bindings.filter(({ kind, key }) => kind === 'audio-input' && isBroadcastProcessAudio(key)),
      check,
      create: (target) => new BroadcastProcessAudio({ helper, target, check }),
    })
    this.#following = bindings.filter(({ key }) => key === broadcastFullscreenKey).map(({ id }) => id)
  }

  /** Whether there is a fullscreen window; nothing when the output follows none. */
  get captureStatus(): string | undefined {
    return this.#following.length > 0 ? this.#status : undefined
  }

  /** The page of the output is there, and shows nothing yet where it follows a window. */
  follow(): void {
    if (this.#following.length === 0 || this.#capture) return
    const capture = new BroadcastAutoCapture({
      replace: (window) => this.#replace(window),
      failure: (step) => {
        if (step === 'blank') this.#options.failed()
      },
    })
    this.#capture = capture
    this.#watch(capture)
  }

  #watch(capture: BroadcastAutoCapture): void {
    this.#endWatch = watchFullscreenCapture(this.#services.helper, {
      check: this.#options.check,
      target: (window) => capture.target(window),
      failure: () => {
        // Until the next watcher tells, nobody knows whether that window is still in front.
        capture.target({ window: '0', pid: 0, created: '0' })
        const again = setTimeout(() => this.#watch(capture), TRY_AGAIN)
        this.#endWatch = () => clearTimeout(again)
      },
    })
  }

  readPacket(id: string): { samples: Buffer; generation: number } {
    return this.#audio.readPacket(id)
  }

  close(): void {
    this.#endWatch()
    clearTimeout(this.#retry)
    this.#capture?.close()
    this.#audio.close()
    this.gpu.close()
    this.#services.closed()
  }

  async #replace(window: NativeCaptureWindow | undefined): Promise<void> {
    const { check, replaceCapture } = this.#options
    check()
    this.#audio.fullscreen()
    this.#status = captureStatuses.waiting
    clearTimeout(this.#retry)
    try {
      const key = window && (await this.#sourceOf(window))
      if (window && !key) return
      await Promise.all(this.#following.map((id) => replaceCapture(id, key)))
      if (!window) return
      this.#audio.fullscreen(window)
      this.#status = captureStatuses.active
    } finally {
      // A game that has just opened often can't be captured yet, and its window is told only once.
      if (window && this.#status === captureStatuses.waiting)
        this.#retry = setTimeout(() => this.#capture?.target(window), TRY_AGAIN)
    }
  }

  async #sourceOf({ window }: NativeCaptureWindow): Promise<string | undefined> {
    const sources = await this.#services.windows()
    this.#options.check()
    return sources.find((source) => windowOf(source) === window)?.id
  }
}
