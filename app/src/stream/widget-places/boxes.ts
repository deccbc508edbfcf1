import { type Area, shared } from './area.ts'
import { betweenGames, type Home, landscape, portrait, type Sheet } from './sheets.ts'

type Kind = keyof Sheet
export type PlacedId = { [Each in Kind]: keyof (typeof landscape)[Each] }[Kind]

export const sheets = { landscape, portrait } satisfies Record<string, Sheet<PlacedId>>
export type Format = keyof typeof sheets

function homesOn({ behind, lasts, passes, covers }: typeof landscape | typeof portrait): Record<PlacedId, Home> {
  return { ...behind, ...lasts, ...passes, ...covers }
}
const homes = { landscape: homesOn(landscape), portrait: homesOn(portrait) }
export const placedIds = Object.keys(homes.landscape) as PlacedId[]

/** Whether a widget lasts all evening, passes after some minutes, covers the others for a moment, or stands behind them. */
export function isOfKind(id: PlacedId, kind: Kind): boolean {
  return id in landscape[kind]
}

export interface Picture {
  format: Format
  /** Nothing is played meanwhile. */
  between?: boolean
}

export function homeOf(id: PlacedId, { format, between = false }: Picture): Home {
  const first: Partial<Record<PlacedId, Home>> = between ? betweenGames[format] : {}
  return first[id] ?? homes[format][id]
}

export interface Box {
  id: PlacedId
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent?: number
}

/**
 * How high a widget comes out, in percent of the picture; nobody knows before it is drawn. Its letters grow with its width,
 * but in a narrow box they stay as large as they have to be.
 */
function heightOf({ id, widthPercent, heightPercent }: Box, format: Format): number {
  if (heightPercent !== undefined) return heightPercent
  const [, , wide, high, box] = homes[format][id]
  if (box !== undefined) return high
  const share = widthPercent / wide
  return high * (isOfKind(id, 'lasts') || isOfKind(id, 'passes') ? Math.max(1, share) : share)
}

/** What a box takes of the picture. Widgets stay on it, whatever their box says. */
export function areaOf(box: Box, format: Format): Area {
  const { xPercent: x, yPercent: y, widthPercent: width } = box
  const height = Math.min(100, heightOf(box, format))
  const middle = Math.max(height / 2, Math.min(y, 100 - height / 2))
  return { left: x - width / 2, right: x + width / 2, top: middle - height / 2, bottom: middle + height / 2 }
}

/** Where the face is, in whatever room a camera has. */
function faceIn({ left, right, top, bottom }: Area): Area {
  const [width, height] = [right - left, bottom - top]
  return { left: left + 0.3 * width, right: right - 0.3 * width, top: top + 0.12 * height, bottom: top + 0.6 * height }
}

/** The middle of a game, without so much of each side. */
function middleOf({ left, right, top, bottom }: Area, side: number): Area {
  const [x, y] = [side * (right - left), side * (bottom - top)]
  return { left: left + x, right: right - x, top: top + y, bottom: bottom - y }
}

/** Something that viewers see, and where. */
export interface Standing {
  id: PlacedId
  area: Area
  /** What newcomers had better leave free as well. */
  around?: Area
}

/** What of a box nobody may hide. Of what comes for a moment, that is nothing. */
export function seenOf(box: Box, format: Format): Standing[] {
  const { id } = box
  const area = areaOf(box, format)
  if (id === 'camera') return [{ id, area: faceIn(area), around: area }]
  // Where a player aims, and looks all the time.
  if (id === 'gameplay') return [{ id, area: middleOf(area, 0.46), around: middleOf(area, 0.3) }]
  return isOfKind(id, 'lasts') || isOfKind(id, 'passes') ? [{ id, area }] : []
}

/** What a widget takes in a home. */
export function areaAt(
  id: PlacedId,
  [xPercent, yPercent, widthPercent, high, heightPercent = high]: Home,
  format: Format,
): Area {
  return areaOf({ id, xPercent, yPercent, widthPercent, heightPercent }, format)
}

/** Nobody sees what only touches, and how high things come out is only known about. */
export const HAIR = 1

export function withoutEdge({ left, right, top, bottom }: Area): Area {
  return { left: left + HAIR, right: right - HAIR, top: top + HAIR, bottom: bottom - HAIR }
}

/** Whether one hides more than an edge of the other. */
export function hides(area: Area, other: Area): boolean {
  return shared(withoutEdge(area), other) > 0
}
