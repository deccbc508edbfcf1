/*
 * Shows the chosen scene once for each canvas of the current mode, and lays a guide over it
 * wherever a camera or screen will be. A drawing first compares its inputs with the last ones,
 * then empties the frames that aren't wanted and places the figures that are. Figures are kept by
 * canvas and used again. The frames get their draft through a function that reads the studio's
 * state when it is called.
 */
import { element, placeChildren, setText } from '../../../base/page-tools/window/index.ts'
import { selectOverlayFormat } from '../../../stream/overlay-projects/overlay-formats.ts'
import { layoutFieldsOf } from '../../../stream/overlay-projects/project-fields.ts'
import type { ProjectDraft } from '../../../stream/overlay-widgets/preview-messages.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame, type PreviewFrame } from '../../../stream/overlay-widgets/window/index.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { studioCaptureLayers } from '../../devices/capture-layers.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { canvasNames } from './output-actions.ts'
import type { StudioState } from './studio-state.ts'

interface Figure {
  root: HTMLElement
  frame: PreviewFrame
  guides: HTMLElement
  caption: HTMLElement
}

/** The chosen scene as it is saved, with the places where cameras and screens will be. No device is opened for it. */
export class SavedPreviews {
  readonly root = element('div', { class: 'broadcastFigures' })
  readonly #studio: StudioState
  readonly #overlayOrigin: string
  readonly #figures = new Map<BroadcastCanvas, Figure>()
  #drawn: readonly unknown[] = []

  constructor(studio: StudioState, overlayOrigin: string) {
    this.#studio = studio
    this.#overlayOrigin = overlayOrigin
  }

  /** Nothing of it runs while it isn't shown. */
  draw(shown: boolean): void {
    const { data, project, mode } = this.#studio.now
    const now = [shown, data, project, mode]
    // Compared by identity, so data that was altered in place would go unnoticed; it has to be
    // replaced. The first drawing always passes, because a boolean never equals the missing entry.
    if (now.every((value, place) => value === this.#drawn[place])) return
    this.#drawn = now
    // No chosen scene has the same effect as being hidden: no canvas is wanted, and all figures
    // leave the page.
    const canvases = shown && this.#studio.scene ? canvasesOf(mode) : []
    // A figure stays in the map after it has left the page, so its frame must be told to show
    // nothing.
    for (const [canvas, { frame }] of this.#figures) if (!canvases.includes(canvas)) frame.show(undefined)
    placeChildren(
      this.root,
      canvases.map((canvas) => this.#draw(canvas).root),
    )
  }

  /**
   * Needs a chosen scene, which draw makes sure of by asking for no canvas without one.
   */
  #draw(canvas: BroadcastCanvas): Figure {
    const { scene } = this.#studio
    const figure = this.#figures.get(canvas) ?? this.#create(canvas)
    this.#figures.set(canvas, figure)
    setText(figure.caption, `${scene!.name} · ${canvas}`)
    figure.frame.show({ project: scene!.id, format: canvas, draft: () => this.#draftOf(canvas) })
    figure.guides.replaceChildren(...this.#guidesOf(canvas))
    return figure
  }

  #create(canvas: BroadcastCanvas): Figure {
    const frame = createPreviewFrame(this.#overlayOrigin, () => {})
    frame.root.setAttribute('aria-label', `${canvasNames[canvas]} private project preview`)
    const guides = element('div', { class: 'broadcastGuides' })
    const caption = element('figcaption', { class: 'caption' })
    const picture = element('div', { class: 'broadcastPicture' }, frame.root, guides)
    const root = element('figure', { class: 'broadcastCanvas', 'data-format': canvas }, picture, caption)
    return { root, frame, guides, caption }
  }

  #draftOf(canvas: BroadcastCanvas): ProjectDraft {
    const { data } = this.#studio.now
    const { scene } = this.#studio
    // The frame asks for its draft after the drawing, when the data or the scene may be gone.
    if (!data || !scene) return {}
    const state = studioState(data.config, scene.id, canvas)
    return {
      ...layoutFieldsOf(state),
      ...state,
      mediaActive: true,
      hideCaptureGuides: true,
      hideSponsorGuide: true,
    }
  }

  #guidesOf(canvas: BroadcastCanvas): HTMLElement[] {
    const layers = studioCaptureLayers(selectOverlayFormat(this.#studio.scene!, canvas))
    // A hidden layer gets no guide, nor does one without a chosen device.
    const shown = layers.filter(({ visible, deviceId }) => visible && deviceId !== null)
    // The first layer's guide comes last in the page. Reversing in place is harmless to the
    // layers, as the filter made a new array.
    return shown.reverse().map(({ name, kind, xPercent, yPercent, widthPercent, heightPercent, opacity }) => {
      const guide = element('div', {
        class: 'broadcastCaptureGuide',
        'data-kind': kind,
        text: `${name} · placement guide`,
      })
      // The layer's position is its centre, while the style wants its corner: a centre of 75 and a
      // width of 30 give a left edge of 60%.
      Object.assign(guide.style, {
        left: `${xPercent - widthPercent / 2}%`,
        top: `${yPercent - heightPercent / 2}%`,
        width: `${widthPercent}%`,
        height: `${heightPercent}%`,
        opacity: String(opacity),
      })
      return guide
    })
  }
}
