import { element, setAttribute, setClass, setText, show } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { keptInside } from '../../overlay-widgets/kept-inside.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import { streamPanelHost } from '../../stream-panels/stream-panels.ts'
import { drawnHeight, riseOf } from '../canvas-box.ts'
import { type CanvasItem, idOf } from '../canvas-item.ts'
import { canvasItems } from '../canvas-items.ts'
import { createCanvasGesture } from './canvas-gesture.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import type { SelectionKey } from './selection.ts'
import { Shapes } from './shapes.ts'

export interface Canvas extends CanvasView {
  update(): void
  /** Takes in what the preview shows, and how large. */
  heard(status: PreviewStatus): void
  showGuides(shown: boolean): void
}

const marks = {
  widget: ['overlayCanvasWidget', 'data-widget-id'],
  guide: ['overlayCanvasWidget', 'data-widget-id'],
  asset: ['overlayCanvasAsset', 'data-asset-id'],
  layer: ['overlayCanvasLayer', 'data-layer-id'],
  piece: ['overlayCanvasPiece', 'data-kit-piece-id'],
} as const

/** A fifth of the canvas, in percent of its sides. */
const SMALL = 2000
const IN_FRONT = 1500

interface Box {
  root: HTMLElement
  caption: HTMLElement
}

/** The picture of the project, and over it what can be taken hold of. It draws nothing that viewers see. */
export function createCanvas(editor: EditorTools, picture: HTMLElement): Canvas {
  const { editing, widgets, switches, selection, shell, tryOn } = editor
  const boxes = new Map<SelectionKey, Box>()
  const handle = element('button', {
    type: 'button',
    class: 'overlayCanvasResize',
    title: 'Drag to resize',
    'aria-label': 'Drag to resize',
    tabIndex: -1,
    hidden: true,
  })
  const empty = element('p', { class: 'canvasEmpty', text: 'Turn on a widget or add media to begin.', hidden: true })
  const trialName = element('span', { class: 'canvasCaption' })
  const trial = element('div', { class: 'overlayCanvasTrial', role: 'status', hidden: true }, trialName)
  const safeArea = element('div', { class: 'safeArea', 'aria-hidden': 'true', hidden: true })
  const root = element(
    'div',
    {
      id: 'overlayDesignCanvas',
      class: 'editorCanvas',
      role: 'group',
      'aria-label': 'Overlay visual placement canvas',
      tabIndex: -1,
    },
    picture,
    safeArea,
    empty,
    trial,
    handle,
  )
  const shapes = new Shapes(widgets, shell.settings.overlayOrigin, update)
  let drawn: OverlayStudioConfig | undefined
  let items: readonly CanvasItem[] = []
  let visible: PreviewStatus['visibility'] = {}
  let edges: PreviewStatus['edges'] = {}
  let guides = false

  const view: CanvasView = {
    root,
    find: (key) => items.find((item) => item.key === key),
    items: () => items,
    rules(item) {
      const shape = item.shape ?? shapes.of(item, editing.assets)
      return {
        shape,
        steady: item.kind !== 'widget',
        mostHeight: item.mostHeight,
        whole: item.kind === 'layer',
        ...(item.kind === 'piece' && { rise: riseOf(shape, editing.config.canvasFormat) }),
      }
    },
    height: (item) => drawnHeight(item.box, view.rules(item).shape, editing.config.canvasFormat),
    drawn(item) {
      const { key, kind, box } = item
      if (kind !== 'widget') return box
      const size = { width: box.widthPercent, height: view.height(item) }
      return { ...box, ...keptInside(box, size, edges[widgetOf(key)!] ?? { y: 0 }) }
    },
  }
  const gesture = createCanvasGesture(editor, view)

  function createBox({ key, kind, hollow }: CanvasItem): Box {
    const [name, mark] = marks[kind]
    const caption = element('span', { class: 'canvasCaption', 'aria-hidden': 'true' })
    const box = element('div', { class: name, role: 'button', 'data-key': key, [mark]: idOf(key) }, caption)
    if (kind === 'guide') box.dataset.guide = 'true'
    if (hollow) box.append(element('i', { class: 'canvasRim' }))
    setClass(box, 'hollow', hollow === true)
    root.append(box)
    return { root: box, caption }
  }

  /** Whatever shows nothing at the moment must not lie over what does. */
  function takesPointer({ key, kind }: CanvasItem): boolean {
    if (key === selection.key) return true
    if (kind === 'guide') return false
    const widget = widgetOf(key)
    return guides || !widget || visible[widget] !== false
  }

  function nameOf({ key, name }: CanvasItem): string {
    const widget = widgetOf(key)
    return widget ? widgets.nameOf(widget, switches.list) : name
  }

  function drawBox(item: CanvasItem, { root: box, caption }: Box): void {
    const { key, box: place, order } = item
    const name = nameOf(item)
    const selected = key === selection.key
    const active = takesPointer(item)
    const { style } = box
    const at = view.drawn(item)
    style.left = `${at.xPercent}%`
    style.top = `${at.yPercent}%`
    style.width = `${place.widthPercent}%`
    style.height = `${view.height(item)}%`
    // What was just added may lie exactly under something else. Something large would keep the pointer from the rest.
    const small = place.widthPercent * view.height(item) < SMALL
    style.zIndex = String(selected && small ? IN_FRONT : order)
    setText(caption, name)
    setAttribute(box, 'aria-label', place.locked ? `${name}, locked` : name)
    setAttribute(box, 'aria-pressed', String(selected))
    setAttribute(box, 'tabindex', active ? '0' : '-1')
    setClass(box, 'selected', selected)
    setClass(box, 'locked', place.locked)
    setClass(box, 'passive', !active)
  }

  /** The handle is on the corner, or where the canvas ends. */
  function drawHandle(): void {
    const item = view.find(selection.key)
    show(handle, item !== undefined && !item.box.locked)
    if (!item) return
    const { xPercent, yPercent, widthPercent } = view.drawn(item)
    handle.style.left = `${Math.min(100, xPercent + widthPercent / 2)}%`
    handle.style.top = `${Math.min(100, yPercent + view.height(item) / 2)}%`
  }

  /** Where that will stand which is only tried. */
  function drawTrial(): void {
    const wanted = tryOn.trial?.item
    const tried = wanted && canvasItems(tryOn.config, [wanted.key.slice('widget:'.length) as OverlayStudioWidgetId])
    const item = tried?.find(({ key }) => key === wanted?.key)
    show(trial, item !== undefined)
    if (!item) return
    const { xPercent, yPercent, widthPercent } = view.drawn(item)
    Object.assign(trial.style, {
      ...{ left: `${xPercent}%`, top: `${yPercent}%` },
      ...{ width: `${widthPercent}%`, height: `${view.height(item)}%` },
    })
    // Its name stays on the canvas.
    setClass(trial, 'right', xPercent > 50)
    setText(trialName, `${wanted!.name} · preview, not saved`)
  }

  function draw(): void {
    for (const item of items) {
      const box = boxes.get(item.key) ?? createBox(item)
      boxes.set(item.key, box)
      drawBox(item, box)
    }
    drawHandle()
  }

  function update(): void {
    const { config } = editing
    drawn = config
    // What is grouped into a panel stands in the box of another widget.
    const hasOwnBox = (id: OverlayStudioWidgetId) => streamPanelHost(id, editing.layout, switches.list) === id
    items = canvasItems(config, widgets.offered(switches.list).filter(hasOwnBox))
    for (const [key, { root: box }] of boxes) {
      if (view.find(key)) continue
      box.remove()
      boxes.delete(key)
    }
    setAttribute(root, 'data-format', config.canvasFormat)
    show(
      empty,
      items.every(({ kind }) => kind === 'guide'),
    )
    gesture.follow()
    draw()
    drawTrial()
  }

  selection.onChange(draw)

  return {
    ...view,
    update,
    heard(status) {
      shapes.takeDrawn(status.bounds)
      visible = status.visibility
      edges = status.edges
      if (drawn) draw()
    },
    showGuides(shown) {
      guides = shown
      setClass(root, 'guided', shown)
      show(safeArea, shown)
      draw()
    },
  }
}
