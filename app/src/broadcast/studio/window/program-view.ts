/*
 * Shows either the frames of what is running or the saved design of a scene, never both at once.
 * draw() works out labels, buttons and visibility from the studio's state, while showFrame() is
 * handed the pictures. They share #mode, the canvas mode of the last frame, which goes before the
 * chosen mode when the figures are shaped. A frame in another mode therefore makes showFrame()
 * call draw() before it sets the picture.
 */
import { createButton, element, setAttribute, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import type { BroadcastCanvasMode } from '../../devices/broadcast-plan.ts'
import type { BroadcastProgramFrame } from '../../output/program-frame.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { broadcastPaintRate } from '../../shared/performance-labels.ts'
import { liveCanvases } from '../start-intent.ts'
import { SavedPreviews } from './saved-previews.ts'
import type { SceneStore } from './scene-store.ts'
import type { StudioState } from './studio-state.ts'

const PRIORITY = 'While your computer is busy, this picture is refreshed less often. Your stream stays as it is.'

function createFigure(canvas: BroadcastCanvas) {
  const image = element('img', { alt: '' })
  // The format in `data-format` is also read back by draw() to decide whether the figure is on
  // air.
  const root = element(
    'figure',
    { class: 'broadcastCanvas broadcastProgramFigure', 'data-format': canvas },
    element('div', { class: 'broadcastPicture broadcastProgramCrop' }, image),
  )
  return { root, image }
}

/** The large picture: what is open now, or the saved design of the chosen scene. */
export class ProgramView {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #previews: SavedPreviews
  readonly #badge = element('span', { class: 'badge' })
  readonly #title = element('span', { class: 'caption' })
  readonly #priority = element('input', { type: 'checkbox' })
  readonly #priorityLabel = element('label', { title: PRIORITY }, this.#priority, 'Game priority')
  readonly #monitor: HTMLButtonElement
  readonly #scenes: SceneStore
  /**
   * #scenes is looked up on the click; the constructor hasn't set it yet when this field is made.
   */
  readonly #reload = createButton('Reload saved project', 'quiet', () => void this.#scenes.load())
  /**
   * Serves every mode: #shape() turns it into the portrait figure when that is the only canvas.
   * The second figure is shown in dual mode alone.
   */
  readonly #first = createFigure('landscape')
  readonly #second = createFigure('portrait')
  readonly #program = element('div', { class: 'broadcastFigures' }, this.#first.root, this.#second.root)
  readonly #note = element('p', { class: 'caption broadcastNote' })
  readonly #saved = element('p', { class: 'caption broadcastNote', role: 'status' })
  /**
   * The mode of the last frame, or undefined while there is none. It may differ from the chosen
   * mode for as long as an older picture is shown.
   */
  #mode: BroadcastCanvasMode | undefined

  constructor(studio: StudioState, scenes: SceneStore, overlayOrigin: string, setGamePriority: (on: boolean) => void) {
    this.#studio = studio
    this.#scenes = scenes
    this.#previews = new SavedPreviews(studio, overlayOrigin)
    this.#priority.addEventListener('change', () => setGamePriority(this.#priority.checked))
    this.#monitor = createButton('', 'quiet', () => studio.set({ showProgram: !studio.now.showProgram }))
    this.root = element(
      'section',
      { class: 'broadcastProgram', 'aria-label': 'Program' },
      element('header', {}, this.#badge, this.#title, this.#priorityLabel, this.#reload, this.#monitor),
      element('div', { class: 'broadcastStage' }, this.#previews.root, this.#program),
      this.#note,
      this.#saved,
    )
  }

  draw(): void {
    const { showProgram, status, visible, mode, gamePriority, data, savingScene } = this.#studio.now
    const { running } = this.#studio
    const program = running && showProgram
    const isPrivate = status?.preview.active ?? false
    setText(this.#monitor, showProgram ? 'Show saved design' : 'Show camera / display')
    show(this.#monitor, running)
    // Setting `checked` from code fires no change event, so drawing doesn't call setGamePriority.
    this.#priority.checked = gamePriority
    show(this.#priorityLabel, program)
    // Must come before the loop over the figures, which reads the format written here. In portrait
    // mode the first figure would otherwise still be looked up as landscape.
    this.#shape(this.#mode ?? mode)
    show(this.#program, program)
    show(this.#previews.root, !program)
    // The saved previews are told to rest while the page is hidden or the program has taken their
    // place.
    this.#previews.draw(visible && !program)
    setAttribute(this.root, 'data-mode', program ? (this.#mode ?? mode) : mode)
    const live = liveCanvases(status)
    for (const { root } of [this.#first, this.#second]) {
      setAttribute(root, 'data-live', live.has(root.dataset.format as BroadcastCanvas) ? 'true' : undefined)
    }
    // A saved design counts as private too, even while a stream is running behind it.
    setText(this.#badge, program && !isPrivate ? 'LOCAL MONITOR' : 'PRIVATE PREVIEW')
    if (!program) setText(this.#title, 'Saved scene preview')
    else setText(this.#title, isPrivate ? 'Private source preview' : 'Program · local output')
    show(this.#note, program)
    // While none is there, the list of scenes says why.
    const saved = !program && data !== undefined
    setText(this.#saved, this.#scenes.words)
    // While something runs, the saved design can still be looked at and reloaded, but the words
    // about the saved project stay hidden.
    show(this.#saved, saved && !running)
    show(this.#reload, saved)
    setFlag(this.#reload, 'disabled', this.#scenes.loading || savingScene)
  }

  /** Null while it can't be read, nothing while there is none. */
  showFrame(frame: BroadcastProgramFrame | undefined | null, limited: boolean): void {
    if (!frame) {
      // Forgetting the mode makes the next frame redraw the view, whatever its format.
      this.#mode = undefined
      for (const { image } of [this.#first, this.#second]) image.removeAttribute('src')
      const failed = 'Local preview is unavailable. Check output status.'
      setText(this.#note, frame === null ? failed : 'Waiting for the local output preview…')
      return
    }
    const { image, mode } = frame
    if (mode !== this.#mode) {
      // Set before draw(), which shapes the figures by it. Frames in the same mode skip the redraw
      // and change just the picture and the note.
      this.#mode = mode
      this.draw()
    }
    // Both formats lie side by side in one picture, and each figure shows its own.
    this.#first.image.src = image
    if (mode === 'dual') this.#second.image.src = image
    setText(this.#note, this.#noteOf(frame, limited))
  }

  #shape(mode: BroadcastCanvasMode): void {
    setAttribute(this.#first.root, 'data-format', mode === 'portrait' ? 'portrait' : 'landscape')
    show(this.#second.root, mode === 'dual')
    // Drops the last dual picture, so that it doesn't show up again for a moment when the second
    // figure returns.
    if (mode !== 'dual') this.#second.image.removeAttribute('src')
  }

  #noteOf(frame: BroadcastProgramFrame, limited: boolean): string {
    const { mode, sceneId, canvasScenes, captureStatus, paintPerformance } = frame
    // Called with undefined, it falls back to the frame's own scene. In dual mode, a canvas
    // without an entry in canvasScenes is thus named after sceneId.
    const named = (id = sceneId) => this.#studio.nameOf(id)
    const scenes =
      mode === 'dual'
        ? `landscape: ${named(canvasScenes.landscape)} · portrait: ${named(canvasScenes.portrait)}`
        : named()
    const kind = this.#studio.now.status?.preview.active ? 'private capture' : 'local output'
    const slower = limited && 'monitor refresh reduced; stream settings unchanged'
    // Empty parts and the false of an unlimited monitor drop out. A dual stream reads "landscape:
    // A · portrait: B · dual · local output", followed by the paint rate and capture status if
    // they have words.
    return [scenes, mode, kind, broadcastPaintRate(paintPerformance), captureStatus, slower].filter(Boolean).join(' · ')
  }
}
