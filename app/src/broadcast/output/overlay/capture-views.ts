import { element } from '@qiv/events/element'
import type { BroadcastCaptureInput } from '../../devices/composition-input.ts'
import type { BroadcastDevice } from '../../devices/device-inventory.ts'

/** Opens a camera, a screen or a window. */
export type AcquireCapture = (device: BroadcastDevice, signal: AbortSignal) => Promise<MediaStream>

export interface CaptureViewsOptions {
  acquire: AcquireCapture
  /** Devices whose stream changes with the window that they follow. */
  automatic: ReadonlySet<string>
  signal: AbortSignal
  /** A camera was unplugged, or a window closed. */
  disconnected(device: string): void
}

function stop(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

/** The pictures of all capture devices. Each device is opened once, however often it is seen. */
export class CaptureViews {
  readonly #options: CaptureViewsOptions
  readonly #opened = new Map<string, Promise<void>>()
  readonly #streams = new Map<string, MediaStream>()
  readonly #views = new Map<string, HTMLVideoElement[]>()
  /** Counts the streams that a device was given, so that an older one never takes the place of a newer. */
  readonly #turns = new Map<string, number>()

  constructor(options: CaptureViewsOptions) {
    this.#options = options
    options.signal.addEventListener('abort', () => this.#close(), { once: true })
  }

  /** The view of one input. Its picture comes once `ready` says so. */
  create({ device, placement }: BroadcastCaptureInput): HTMLVideoElement {
    const view = element('video', { muted: true, autoplay: true, playsInline: true })
    const { x, y, width, height, opacity } = placement
    Object.assign(view.style, {
      left: `${x}px`,
      top: `${y}px`,
      width: `${width}px`,
      height: `${height}px`,
      opacity: String(opacity),
    })
    view.dataset.device = device.id
    this.#views.set(device.id, [...(this.#views.get(device.id) ?? []), view])
    if (!this.#opened.has(device.id)) this.#opened.set(device.id, this.#open(device))
    return view
  }

  async ready(): Promise<void> {
    await Promise.all(this.#opened.values())
    for (const [id, stream] of this.#streams) this.#show(id, stream)
  }

  /** Lets an automatic device show something else. */
  async replace(id: string, acquire: AcquireCapture): Promise<void> {
    const { automatic, signal } = this.#options
    if (!automatic.has(id)) throw new Error('Automatic capture is unavailable.')
    const turn = (this.#turns.get(id) ?? 0) + 1
    this.#turns.set(id, turn)
    const next = await acquire({ id, kind: 'display', label: '' }, signal)
    if (signal.aborted || this.#turns.get(id) !== turn) return stop(next)
    const [video, another] = next.getVideoTracks()
    if (video?.readyState !== 'live' || another) {
      stop(next)
      throw new Error('The fullscreen window did not provide video.')
    }
    const before = this.#streams.get(id)
    this.#streams.set(id, next)
    try {
      await Promise.all(this.#show(id, next))
    } catch (error) {
      // A newer window takes the place of one that had hardly begun.
      if (signal.aborted || this.#turns.get(id) !== turn) return
      stop(next)
      throw error
    } finally {
      stop(before)
    }
  }

  async #open(device: BroadcastDevice): Promise<void> {
    const { acquire, automatic, signal, disconnected } = this.#options
    const stream = await acquire({ ...device }, signal)
    if (signal.aborted) {
      stop(stream)
      throw new Error('Composition was canceled.')
    }
    this.#streams.set(device.id, stream)
    const tracks = stream.getVideoTracks()
    if (tracks.length === 0 || tracks.some(({ readyState }) => readyState === 'ended'))
      throw new Error('The selected video device did not provide an active video track.')
    if (automatic.has(device.id)) return
    const ended = () => disconnected(device.id)
    for (const track of tracks) track.addEventListener('ended', ended, { once: true, signal })
  }

  #show(id: string, stream: MediaStream): Promise<void>[] {
    return (this.#views.get(id) ?? []).map((view) => {
      view.srcObject = stream
      return view.play()
    })
  }

  #close(): void {
    for (const stream of this.#streams.values()) stop(stream)
    for (const view of [...this.#views.values()].flat()) {
      view.pause()
      view.srcObject = null
    }
  }
}
