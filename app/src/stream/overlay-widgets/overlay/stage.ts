import { listed } from '../../../base/core/normalize.ts'
import {
  canvasFormats,
  canvasSizes,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../../overlay-projects/widget-placement.ts'
import { type KeptEdge, type KeptEdges, keptInside } from '../kept-inside.ts'

/** How often the window's size is looked at: some streaming software resizes a page without an event. */
const FIT_EVERY = 1000
/** A broadcast of our own shows a tall page in whatever window it has, and must not show it squeezed for long. */
const FIT_DIRECT_EVERY = 250

/** What a browser-source page puts its widgets on: a canvas of always the same size, fitted into the host's window. */
export interface Stage {
  readonly format: OverlayStudioCanvasFormat
  readonly width: number
  readonly height: number
  readonly canvas: HTMLElement
  /** The page shows something to the creator alone: it reads nothing live and reports nothing. */
  readonly preview: boolean
}

export function createStage(address: URLSearchParams): Stage {
  const format = listed(address.get('format'), canvasFormats, 'landscape')
  const { width, height } = canvasSizes[format]
  const canvas = document.createElement('main')
  canvas.dataset.format = format
  Object.assign(canvas.style, {
    position: 'absolute',
    width: `${width}px`,
    height: `${height}px`,
    overflow: 'hidden',
    transformOrigin: '0 0',
  })

  /** The page fills its window to the edges, which the host puts back into shape. */
  const direct = format === 'portrait' && address.get('portraitSurface') === 'direct'
  if (direct) document.body.dataset.portraitSurface = 'direct'

  let fitted = ''
  function fit(): void {
    const { innerWidth, innerHeight } = window
    if (innerWidth <= 0 || innerHeight <= 0) return
    const scale = Math.min(innerWidth / width, innerHeight / height)
    const left = (innerWidth - width * scale) / 2
    const top = (innerHeight - height * scale) / 2
    const transform = direct
      ? `scale(${innerWidth / width}, ${innerHeight / height})`
      : `translate(${left}px, ${top}px) scale(${scale})`
    if (transform === fitted) return
    fitted = transform
    canvas.style.transform = transform
  }
  addEventListener('resize', fit)
  new ResizeObserver(fit).observe(document.documentElement)
  setInterval(fit, direct ? FIT_DIRECT_EVERY : FIT_EVERY)
  fit()

  document.body.append(canvas)
  return { format, width, height, canvas, preview: address.get('preview') === '1' }
}

type Place = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent' | 'opacity'>

/** Puts a widget's box where the project has it. The box carries the widget's id, by which a preview finds it. */
export function placeBox(box: HTMLElement, placement: OverlayStudioWidgetPlacement): void {
  box.dataset.widget = placement.id
  placeItem(box, placement)
}

export function placeItem(box: HTMLElement, { xPercent, yPercent, widthPercent, opacity }: Place): void {
  Object.assign(box.style, {
    position: 'absolute',
    left: `${xPercent}%`,
    top: `${yPercent}%`,
    width: `${widthPercent}%`,
    opacity: String(opacity),
    transform: 'translate(-50%, -50%)',
  })
}

/** Tells the editor's canvas how far the widget in this box keeps from the edges of the picture, in percent. */
export function tellKeptEdges(box: HTMLElement, edges: KeptEdges): void {
  box.dataset.keptEdges = JSON.stringify(edges)
}

/** How far down a placed box has to move so that it keeps `edge` pixels from the top and the bottom of the picture. */
export function shiftInside({ height }: Stage, box: HTMLElement, edge: KeptEdge = 0): number {
  const percent = (pixels: number) => (100 * pixels) / height
  const edges: KeptEdges = { y: typeof edge === 'number' ? percent(edge) : [percent(edge[0]), percent(edge[1])] }
  tellKeptEdges(box, edges)
  const placed = { xPercent: 0, yPercent: percent(box.offsetTop) }
  const drawn = keptInside(placed, { width: 0, height: percent(box.offsetHeight) }, edges)
  return Math.round(((drawn.yPercent - placed.yPercent) * height) / 100)
}
