import './layout-picture.css'
import { element } from '../../../base/page-tools/window/index.ts'
import type { CanvasFormat, OverlayStudioWidgetId } from '../widget-placement.ts'

interface Part {
  label: string
  /** How wide it is for its height. */
  aspect: number
}

/** What a small picture of a layout tells apart. */
const parts: Readonly<Partial<Record<OverlayStudioWidgetId, Part>>> = {
  gameplay: { label: 'Game', aspect: 16 / 9 },
  camera: { label: 'Camera', aspect: 4 / 3 },
  sponsor: { label: 'Sponsor', aspect: 6 },
  creator: { label: 'Name', aspect: 8 },
  chat: { label: 'Chat', aspect: 1 },
  events: { label: 'Support', aspect: 5 },
  subathon: { label: 'Timer', aspect: 1.92 },
  countdown: { label: 'Countdown', aspect: 5 },
  goal: { label: 'Goal', aspect: 5 },
  alert: { label: 'Alert', aspect: 8 },
}

/** In pixels, as the style sheet has it. */
const HEIGHT = 84
const SMALLEST_LINE = 10
const WIDEST_LETTER = 5.4

export interface PictureBox {
  id: OverlayStudioWidgetId
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent?: number
}

/** A layout's boxes, small enough to compare at a glance. */
export function createLayoutPicture(format: CanvasFormat, boxes: readonly PictureBox[], label?: string): HTMLElement {
  const shape = format === 'portrait' ? 9 / 16 : 16 / 9
  const drawn = Object.entries(parts).flatMap(([id, part]) => {
    const box = boxes.find((known) => known.id === id)
    if (!box) return []
    const height = box.heightPercent ?? (box.widthPercent * shape) / part.aspect
    const room = (box.widthPercent / 100) * HEIGHT * shape
    const legible = (height / 100) * HEIGHT >= SMALLEST_LINE && room >= part.label.length * WIDEST_LETTER
    const root = element('span', { text: legible ? part.label : '', 'data-part': id })
    Object.assign(root.style, {
      left: `${box.xPercent}%`,
      top: `${box.yPercent}%`,
      width: `${box.widthPercent}%`,
      height: `${height}%`,
    })
    return [root]
  })
  return element(
    'div',
    {
      class: 'layoutPicture',
      'data-format': format,
      ...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': 'true' }),
    },
    ...drawn,
  )
}
