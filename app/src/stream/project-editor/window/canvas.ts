/*
 * Lays one box for each canvas item over the preview picture and keeps those boxes in step with
 * the layout, the selection and what the preview reports. The base class knows which items there
 * are and where they are drawn; this one owns the elements. A changed layout comes in through
 * update, which reads it before anything is drawn, while a preview report, a switch of the guides
 * or a new selection only redraws. Boxes are kept by item key, so an element lives on between
 * redraws.
 */
import { element, setAttribute, setClass, setText, show } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import type { CanvasItem } from '../canvas-item.ts'
import { canvasItems } from '../canvas-items.ts'
import { type CanvasGesture, createCanvasGesture } from './canvas-gesture.ts'
import { createItemBox, type ItemBox } from './canvas-item-box.ts'
import { CanvasPlaces } from './canvas-places.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import { widgetName } from './selected-name.ts'
import type { SelectionKey } from './selection.ts'

/** The picture of the project, and over it what can be taken hold of. It draws nothing that viewers see. */
export class Canvas extends CanvasPlaces implements CanvasView {
  readonly root: HTMLElement
  readonly #editor: EditorTools
  readonly #gesture: CanvasGesture
  readonly #boxes = new Map<SelectionKey, ItemBox>()
  readonly #handle = element('button', {
    type: 'button',
    class: 'overlayCanvasResize',
    title: 'Drag to resize',
    'aria-label': 'Drag to resize',
    tabIndex: -1,
    hidden: true,
  })
  readonly #empty = element('p', {
    class: 'canvasEmpty',
    text: 'Turn on a widget or add media to begin.',
    hidden: true,
  })
  readonly #trialName = element('span', { class: 'canvasCaption' })
  readonly #trial = element('div', { class: 'overlayCanvasTrial', role: 'status', hidden: true }, this.#trialName)
  readonly #safeArea = element('div', { class: 'safeArea', 'aria-hidden': 'true', hidden: true })
  #visible: PreviewStatus['visibility'] = {}
  #guides = false

  constructor(editor: EditorTools, picture: HTMLElement) {
    // The callback may only run once super has returned, since `this` does not exist before that.
    super(editor, () => this.update())
    this.#editor = editor
    const label = 'Overlay visual placement canvas'
    this.root = element(
      'div',
      { id: 'overlayDesignCanvas', class: 'editorCanvas', role: 'group', 'aria-label': label, tabIndex: -1 },
      ...[picture, this.#safeArea, this.#empty, this.#trial, this.#handle],
    )
    // The gesture gets this canvas as its view, so root is set first.
    this.#gesture = createCanvasGesture(editor, this)
    editor.selection.onChange(() => this.#draw())
  }

  update(): void {
    this.readLayout()
    // Boxes are made while drawing but taken away only here. A widget that has joined a panel is
    // found under its host's key: with events in chat's panel, find('widget:events') gives
    // 'widget:chat', so the old box of events goes.
    for (const [key, { root }] of this.#boxes) {
      if (this.find(key)?.key === key) continue
      root.remove()
      this.#boxes.delete(key)
    }
    setAttribute(this.root, 'data-format', this.#editor.editing.config.canvasFormat)
    // An empty list passes `every` too, so the hint shows both with nothing on the canvas and with
    // nothing but guides.
    const onlyGuides = this.items().every(({ kind }) => kind === 'guide')
    show(this.#empty, onlyGuides)
    this.#gesture.follow()
    this.#draw()
    this.#drawTrial()
  }

  /** Takes in what the preview shows, and how large. */
  heard(status: PreviewStatus): void {
    this.takeDrawn(status)
    this.#visible = status.visibility
    this.#draw()
  }

  showGuides(shown: boolean): void {
    this.#guides = shown
    setClass(this.root, 'guided', shown)
    show(this.#safeArea, shown)
    this.#draw()
  }

  #draw(): void {
    // The selected key may belong to a widget inside a shared panel. Going through find marks the
    // host's box, as the member has none.
    const selected = this.find(this.#editor.selection.key)?.key
    for (const item of this.items()) {
      // New boxes are appended to the root in the order of the items. Later redraws don't reorder
      // the elements; stacking comes from the z-index that each box sets.
      const box = this.#boxes.get(item.key) ?? this.#addBox(item)
      box.draw(item, {
        name: this.#nameOf(item),
        at: this.drawn(item),
        height: this.height(item),
        selected: item.key === selected,
        active: item.key === selected || this.#takesPointer(item),
      })
    }
    this.#drawHandle()
  }

  #addBox(item: CanvasItem): ItemBox {
    const box = createItemBox(item)
    this.#boxes.set(item.key, box)
    this.root.append(box.root)
    return box
  }

  #nameOf({ key, name }: CanvasItem): string {
    const widget = widgetOf(key)
    return widget ? widgetName(this.#editor, widget) : name
  }

  /** Whatever shows nothing at the moment must not lie over what does. */
  #takesPointer({ key, kind }: CanvasItem): boolean {
    if (kind === 'guide') return false
    const widget = widgetOf(key)
    // Only a reported false makes a widget passive. One without a report counts as visible, so
    // before the first status each widget can be taken hold of. With the guides on, hidden widgets
    // can be taken hold of too.
    if (this.#guides || !widget || this.#visible[widget] !== false) return true
    // A panel stays within reach while one of its members shows, even if its host does not. Here
    // the report has to be exactly true.
    return this.standingIn(widget).some((id) => this.#visible[id] === true)
  }

  /** The handle is on the corner, or where the canvas ends. */
  #drawHandle(): void {
    const item = this.find(this.#editor.selection.key)
    show(this.#handle, item !== undefined && !item.box.locked)
    if (!item) return
    const { xPercent, yPercent, widthPercent } = this.drawn(item)
    // A box's position is its centre, so half the size leads to the corner. With x at 80 and a
    // width of 50 the corner would be at 105, and the handle stays at 100.
    this.#handle.style.left = `${Math.min(100, xPercent + widthPercent / 2)}%`
    this.#handle.style.top = `${Math.min(100, yPercent + this.height(item) / 2)}%`
  }

  /** Where that will stand which is only tried. */
  #drawTrial(): void {
    const { tryOn } = this.#editor
    // The tried item is built from the trial's config, not the saved one. Cutting off 'widget:'
    // gives an id only for widget keys, so the result is looked up by its whole key and the trial
    // stays hidden if there is no match.
    const wanted = tryOn.trial?.item
    const tried = wanted && canvasItems(tryOn.config, [wanted.key.slice('widget:'.length) as OverlayStudioWidgetId])
    const item = tried?.find(({ key }) => key === wanted?.key)
    show(this.#trial, item !== undefined)
    if (!item) return
    // This item is not among items(), but drawn and height work from the item they are given, so
    // it is placed by the same rules as the rest.
    const { xPercent, yPercent, widthPercent } = this.drawn(item)
    Object.assign(this.#trial.style, {
      ...{ left: `${xPercent}%`, top: `${yPercent}%` },
      ...{ width: `${widthPercent}%`, height: `${this.height(item)}%` },
    })
    // Its name stays on the canvas.
    setClass(this.#trial, 'right', xPercent > 50)
    setText(this.#trialName, `${wanted!.name} · preview, not saved`)
  }
}
