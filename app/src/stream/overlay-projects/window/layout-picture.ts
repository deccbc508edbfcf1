import './layout-picture.css'
import { element } from '../../../base/page-tools/window/index.ts'
import { type Area, shared } from '../area.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../widget-placement.ts'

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

const shapes = { landscape: 16 / 9, portrait: 9 / 16 } as const

/** In pixels, as the style sheet has it. */
const HEIGHT = 84
const SMALLEST_LINE = 10
const WIDEST_LETTER = 5.4
/** What a part keeps free at its sides. */
const SIDES = 6

export interface PictureBox {
  id: OverlayStudioWidgetId
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent?: number
}

interface DrawnPart {
  id: string
  label: string
  /** In percent of the picture. */
  area: Area
}

function partsOf(format: OverlayStudioCanvasFormat, boxes: readonly PictureBox[]): DrawnPart[] {
  return Object.entries(parts).flatMap(([id, { label, aspect }]) => {
    const box = boxes.find((known) => known.id === id)
    if (!box) return []
    const { xPercent: x, yPercent: y, widthPercent: width } = box
    const height = box.heightPercent ?? (width * shapes[format]) / aspect
    return [
      { id, label, area: { left: x - width / 2, right: x + width / 2, top: y - height / 2, bottom: y + height / 2 } },
    ]
  })
}

/** Where in its part a label is whole: not under what lies over that part. Nothing where it has no room. */
function placeOfLabel(
  { label, area }: DrawnPart,
  over: readonly DrawnPart[],
  format: OverlayStudioCanvasFormat,
): string | undefined {
  const { left, right, top, bottom } = area
  const wide = (100 * (label.length * WIDEST_LETTER + SIDES)) / (HEIGHT * shapes[format])
  const high = (100 * SMALLEST_LINE) / HEIGHT
  if (bottom - top < high || right - left < wide) return undefined
  const middle = { top: (top + bottom - high) / 2, bottom: (top + bottom + high) / 2 }
  const starts = { center: (left + right - wide) / 2, end: right - wide, start: left }
  const isWhole = ([, from]: [string, number]) =>
    over.every((other) => shared({ ...middle, left: from, right: from + wide }, other.area) === 0)
  return Object.entries(starts).find(isWhole)?.[0]
}

/** A layout's boxes, small enough to compare at a glance. */
export function createLayoutPicture(
  format: OverlayStudioCanvasFormat,
  boxes: readonly PictureBox[],
  label?: string,
): HTMLElement {
  const drawn = partsOf(format, boxes)
  return element(
    'div',
    {
      class: 'layoutPicture',
      'data-format': format,
      ...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': 'true' }),
    },
    ...drawn.map((part, at) => {
      const { left, right, top, bottom } = part.area
      const place = placeOfLabel(part, drawn.slice(at + 1), format)
      const root = element('span', { text: place ? part.label : '', 'data-part': part.id })
      Object.assign(root.style, {
        left: `${left}%`,
        top: `${top}%`,
        width: `${right - left}%`,
        height: `${bottom - top}%`,
        justifyItems: place ?? '',
      })
      return root
    }),
  )
}
