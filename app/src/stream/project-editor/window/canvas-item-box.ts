import { element, setAttribute, setClass, setText } from '../../../base/page-tools/window/index.ts'
import { type CanvasItem, idOf } from '../canvas-item.ts'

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

export interface ItemBoxState {
  name: string
  /** Its box where it is drawn, in percent of the canvas. */
  at: CanvasItem['box']
  height: number
  selected: boolean
  /** It can be taken hold of. */
  active: boolean
}

export interface ItemBox {
  readonly root: HTMLElement
  draw(item: CanvasItem, state: ItemBoxState): void
}

/** What stands for one thing on the canvas, to be taken hold of. It draws nothing that viewers see. */
export function createItemBox({ key, kind, hollow }: CanvasItem): ItemBox {
  const [name, mark] = marks[kind]
  const caption = element('span', { class: 'canvasCaption', 'aria-hidden': 'true' })
  const root = element('div', { class: name, role: 'button', 'data-key': key, [mark]: idOf(key) }, caption)
  if (kind === 'guide') root.dataset.guide = 'true'
  if (hollow) root.append(element('i', { class: 'canvasRim' }))
  setClass(root, 'hollow', hollow === true)
  return {
    root,
    draw({ order }, { name: label, at, height, selected, active }) {
      const { style } = root
      style.left = `${at.xPercent}%`
      style.top = `${at.yPercent}%`
      style.width = `${at.widthPercent}%`
      style.height = `${height}%`
      // What was just added may lie exactly under something else. Something large would keep the pointer from the rest.
      const small = at.widthPercent * height < SMALL
      style.zIndex = String(selected && small ? IN_FRONT : order)
      setText(caption, label)
      setAttribute(root, 'aria-label', at.locked ? `${label}, locked` : label)
      setAttribute(root, 'aria-pressed', String(selected))
      setAttribute(root, 'tabindex', active ? '0' : '-1')
      setClass(root, 'selected', selected)
      setClass(root, 'locked', at.locked)
      setClass(root, 'passive', !active)
    },
  }
}
