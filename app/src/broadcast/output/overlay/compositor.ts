/*
 * Builds the pages, videos and captures of all scenes at the start, and changes scenes by marking
 * which surfaces are on air. The constructor fills the root and so starts the loading, mount waits
 * for it, and take and replace throw until that is done. #selected holds the scene of each canvas,
 * and #show carries it to the surfaces and, once armed, to their pages. Closing aborts the signal
 * that captures and frames share and empties the root.
 */
import { element } from '@qiv/events/element'
import type { BroadcastCompositionCanvas, BroadcastCompositionInput } from '../../devices/composition-input.ts'
import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import { SCENE_MEDIA_BROKEN } from '../../shared/scene-media-error.ts'
import type { FrozenGraphics, GraphicsPlane } from '../prepared-graphics.ts'
import { canvasArea, surfaceSize } from '../surface.ts'
import { type AcquireCapture, CaptureViews } from './capture-views.ts'
import { createGraphicsFrame, type GraphicsFrame } from './graphics-frame.ts'

/** Where an overlay page is seen. */
export interface FramePlace {
  readonly sceneId: string
  readonly format: BroadcastCanvas
  readonly plane: GraphicsPlane
}

export interface CompositorOptions {
  root: HTMLElement
  input: BroadcastCompositionInput
  graphics: readonly FrozenGraphics[]
  acquire: AcquireCapture
  automatic: ReadonlySet<string>
  /** The videos of a scene's own media, from back to front. */
  media(scene: string, canvas: BroadcastCanvas, plane: 'under-capture' | 'over-capture'): readonly HTMLElement[]
  /** Told of each overlay page's window before the page asks for anything. */
  onFrame(window: Window, place: FramePlace): void
  /** Told once when something ended the whole composition. */
  /** With the device that was the reason, if one was. */
  onFailure(words: string, input?: string): void
}

/**
 * One canvas of one scene. Two scenes with two canvases each make four surfaces, which stand in
 * the document together.
 */
interface Surface {
  readonly sceneId: string
  readonly format: BroadcastCanvas
  readonly box: HTMLElement
  readonly frames: GraphicsFrame[]
}

const unopened = 'Selected video sources could not be opened. Check permissions and device availability.'

/** Composes every prepared scene, and shows one of them on each canvas. */
export class Compositor {
  readonly size: CanvasSize
  readonly #options: CompositorOptions
  readonly #life = new AbortController()
  readonly #captures: CaptureViews
  readonly #surfaces: Surface[]
  /**
   * The order of the keys matters: the first one is the primary canvas. Setting a key again keeps
   * its place, so takes do not change which canvas is heard.
   */
  readonly #selected = new Map<BroadcastCanvas, string>()
  #ready = false
  #armed = false

  constructor(options: CompositorOptions) {
    this.#options = options
    const { input, root, acquire, automatic } = options
    this.size = surfaceSize(input.mode)
    // Made before the surfaces, because composing them creates the capture views and opens the
    // devices.
    this.#captures = new CaptureViews({
      acquire,
      automatic,
      signal: this.#life.signal,
      disconnected: (device) => this.#fail('A selected video device disconnected.', device),
    })
    // The first scene starts on each of its canvases. A format that only later scenes have gets no
    // entry here, and take refuses it.
    const [first] = input.scenes
    for (const { format } of first?.canvases ?? []) this.#selected.set(format, first!.id)
    this.#surfaces = input.scenes.flatMap(({ id, name, canvases }) => {
      const scene = element('div', { class: 'scene' })
      root.append(scene)
      return canvases.map((canvas) => this.#compose(scene, { id, name }, canvas))
    })
    // Marks the first scene before anything has loaded. The pages are not told, as nothing is
    // armed yet.
    this.#show()
  }

  /** Settles once every page is drawn and every device gives a picture. */
  async mount(): Promise<void> {
    const pages = Promise.all(this.#surfaces.flatMap(({ frames }) => frames.map(({ ready }) => ready)))
    // Captures get their own catch, so that a device that cannot be opened is reported at once,
    // without waiting for slow pages. The error goes on, so mount rejects too.
    const captures = this.#captures.ready().catch((error: unknown) => {
      this.#fail(unopened)
      throw error
    })
    try {
      await Promise.all([pages, captures])
    } catch (error) {
      // A page that does not get ready rejects without passing through #fail, so the devices are
      // released here. After #fail this second close changes nothing.
      this.close()
      throw error
    }
    this.#ready = true
  }

  get ready(): boolean {
    // Turns false again with the close, which shuts take and replace.
    return this.#ready && !this.#life.signal.aborted
  }

  /** The canvas that viewers hear. */
  get primary(): BroadcastCanvas {
    return this.#selected.keys().next().value ?? 'landscape'
  }

  sceneOn(canvas = this.primary): string | undefined {
    return this.#selected.get(canvas)
  }

  take(sceneId: string, canvas?: BroadcastCanvas): void {
    const known = this.#surfaces.some((surface) => surface.sceneId === sceneId)
    if (!this.ready || !known || (canvas && !this.#selected.has(canvas)))
      throw new Error('The requested composition scene is not ready.')
    // Without a canvas the scene goes to all of them: with A on one and B on another, taking C
    // leaves C on both.
    for (const format of canvas ? [canvas] : this.#selected.keys()) this.#selected.set(format, sceneId)
    this.#show()
  }

  /** From now on the pages that are seen know it, and begin to move. */
  arm(): void {
    // Stays set, so each later take tells the pages as well.
    this.#armed = true
    this.#show()
  }

  async replace(deviceId: string, acquire: AcquireCapture): Promise<void> {
    if (!this.ready) throw new Error('Automatic capture is unavailable.')
    await this.#captures.replace(deviceId, acquire)
  }

  close(): void {
    // Aborted before the root is emptied, so that whatever the removal sets off finds #fail
    // silent.
    this.#life.abort()
    this.#options.root.replaceChildren()
  }

  #compose(
    scene: HTMLElement,
    { id, name }: { id: string; name: string },
    canvas: BroadcastCompositionCanvas,
  ): Surface {
    const { graphics, input, media, onFrame } = this.#options
    const { format, inputs } = canvas
    const pages = graphics.find((page) => page.sceneId === id && page.format === format)
    const area = canvasArea(input.mode, format)
    // Thrown from the constructor, so a scene without its prepared pages or its area stops the
    // whole composition.
    if (!pages || !area) throw new Error('Use prepared local Tavrin output graphics.')
    const box = element('div', { class: 'canvas' })
    box.dataset.format = format
    const { x, y, width, height } = area
    Object.assign(box.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` })
    // A frame has a window only once it stands in the document.
    scene.append(box)
    const frames: GraphicsFrame[] = []
    const add = (plane: GraphicsPlane) => {
      const frame = createGraphicsFrame({
        graphics: pages,
        plane,
        sceneName: name,
        signal: this.#life.signal,
        failed: (undecoded) => this.#fail(undecoded ? SCENE_MEDIA_BROKEN : 'Prepared graphics authorization changed.'),
      })
      box.append(frame.box)
      frames.push(frame)
      // The window exists from the append above, and its place has to be known before the page's
      // scripts run.
      onFrame(frame.box.contentWindow!, { sceneId: id, format, plane })
    }
    // Order matters from here to the alerts: among siblings of the same stacking level, a later
    // one is painted over an earlier one.
    add('backdrop')
    box.append(...media(id, format, 'under-capture'))
    box.append(...inputs.map((captured) => this.#captures.create(captured)))
    box.append(...media(id, format, 'over-capture'))
    add('foreground')
    add('alerts')
    return { sceneId: id, format, box, frames }
  }

  #show(): void {
    for (const { sceneId, format, box, frames } of this.#surfaces) {
      const onAir = this.#selected.get(format) === sceneId
      box.toggleAttribute('data-on-air', onAir)
      // Pages whose state did not change are told again too. They ignore a repeated value.
      if (this.#armed) for (const frame of frames) frame.tell(onAir)
    }
    this.#options.root.dataset.scene = this.sceneOn()
  }

  #fail(words: string, input?: string): void {
    // Only the first failure is reported, and none after a close.
    if (this.#life.signal.aborted) return
    this.#options.root.dataset.failure = words
    // Closed before the owner is told, so the owner finds a compositor that is no longer ready.
    this.close()
    this.#options.onFailure(words, input)
  }
}
