import './layout-picture.css'
import { element } from '../../../base/page-tools/window/index.ts'
import { type Area, shared } from '../../widget-places/area.ts'
import { areaOf } from '../../widget-places/boxes.ts'
import type { OverlayStudioCanvasFormat, OverlayStudioWidgetId } from '../widget-placement.ts'

/** What a small picture of a layout tells apart, from back to front. */
const labels: Readonly<Partial<Record<OverlayStudioWidgetId, string>>> = {
  gameplay: 'Game',
  camera: 'Camera',
  sponsor: 'Sponsor',
  creator: 'Name',
  chat: 'Chat',
  events: 'Support',
  monthly: 'Standings',
  queue: 'Queue',
  poll: 'Poll',
  charity: 'Charity',
  subathon: 'Timer',
  countdown: 'Countdown',
  goal: 'Goal',
  ticker: 'Ticker',
  alert: 'Alert',
}

const shapes = { landscape: 16 / 9, portrait: 9 / 16 } as const

/** In pixels, as the style sheet has it. */
const HEIGHT = 84
/** What a label needs, in percent of the picture. */
const LINE = (100 * 10) / HEIGHT
const WIDEST_LETTER = 5.4
/** What a part keeps free at its sides. */
const SIDES = 6

export type PictureBox = Parameters<typeof areaOf>[0]

interface DrawnPart {
  id: string
  label: string
  /** In percent of the picture, as everything here. */
  area: Area
  labelWidth: number
}

function partsOf(format: OverlayStudioCanvasFormat, boxes: readonly PictureBox[]): DrawnPart[] {
  return Object.entries(labels).flatMap(([id, label]) => {
    const box = boxes.find((known) => known.id === id)
    if (!box) return []
    const labelWidth = (100 * (label.length * WIDEST_LETTER + SIDES)) / (HEIGHT * shapes[format])
    const area = areaOf(box, format)
    const isFlat = area.bottom - area.top < LINE && box.widthPercent >= labelWidth
    return [{ id, label, labelWidth, area: isFlat ? areaOf({ ...box, heightPercent: LINE }, format) : area }]
  })
}

/** Where in its part a label is whole: not under what lies over that part. Nothing where it has no room. */
function placeOfLabel({ area, labelWidth: wide }: DrawnPart, over: readonly DrawnPart[]): string | undefined {
  const { left, right, top, bottom } = area
  if (right - left < wide) return undefined
  const middle = { top: (top + bottom - LINE) / 2, bottom: (top + bottom + LINE) / 2 }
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
      const place = placeOfLabel(part, drawn.slice(at + 1))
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
