import {
  boundedNumber,
  colour,
  isRecord,
  list,
  listed,
  record,
  type UnknownRecord,
  wholeNumber,
  withoutAbsent,
} from '../../base/core/normalize.ts'
import { canvasFormats, canvasSizes, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import {
  type SceneKitKind,
  type SceneKitPlacement,
  type ScenePiece,
  sceneKitKinds,
  scenePieces,
} from './scene-pieces.ts'
import { defaultRules, normalizeRules, type SceneKitRules } from './scene-reactions.ts'
import { createSceneKitText, normalizeText, type SceneKitText, sceneKitTextAspect } from './scene-text.ts'

export const sceneKitVersion = 2
/** Pieces of a newer release count too. */
export const sceneKitMaxPieces = 40
export const sceneKitMaxColors = 8

/** The kinds whose drawing has bulbs of its own. */
export const sceneKitTwinkleKinds: readonly SceneKitKind[] = ['border', 'camera-frame']
export type SceneKitTwinkle = 'steady' | 'sparkle'

export const sceneKitMotionLabels = {
  twinkle: 'Twinkle',
  sparkle: 'Sparkle',
  flow: 'Flow',
  breathe: 'Breathe',
  float: 'Float',
  sway: 'Sway',
  glow: 'Glow',
  steady: 'Steady',
  off: 'Off',
} as const
export type SceneKitMotion = keyof typeof sceneKitMotionLabels

/** The decoration of a project, the same in both formats but for each piece's place. */
export interface SceneKit {
  version: typeof sceneKitVersion
  theme: 'winter-holidays'
  style: 'cartoon' | 'polished'
  /** From back to front. */
  pieces: SceneKitPiece[]
  /** What only a newer release can draw. It is kept for when that release opens the project again. */
  preserved?: UnknownRecord[]
}

export interface SceneKitPiece {
  id: string
  kind: SceneKitKind
  layout: Record<OverlayStudioCanvasFormat, SceneKitPlacement>
  motion: { mode: SceneKitMotion; speed: number; brightness: number }
  reactions: SceneKitRules
  /** A string of lights has bulbs, a droop from 0 to 100 and the bulbs' colors. */
  count?: number
  sag?: number
  colors?: string[]
  text?: SceneKitText
  /** Bulbs twinkle gently without it. */
  twinkle?: SceneKitTwinkle
  hidden?: true
  locked?: true
}

const NAME = /^[a-z0-9-]{1,40}$/
const LONGEST_PRESERVED = 8000
const bulbColors = ['#ffb21f', '#ff2a3d', '#2b7bff', '#18d860', '#b44dff']

function isName(value: unknown): value is string {
  return typeof value === 'string' && NAME.test(value)
}

function isKind(value: unknown): value is SceneKitKind {
  return sceneKitKinds.includes(value as SceneKitKind)
}

/** The first is what a new piece does. */
export function sceneKitMotionsFor(kind: SceneKitKind): readonly SceneKitMotion[] {
  if (kind === 'lights') return ['twinkle', 'sparkle', 'flow', 'breathe', 'steady', 'off']
  return kind === 'text' ? ['float', 'steady'] : ['steady', 'sway', 'glow', 'off']
}

function round(value: number): number {
  return Math.round(value * 100) / 100
}

export function normalizePlacement(value: unknown): SceneKitPlacement | undefined {
  if (!isRecord(value)) return undefined
  return withoutAbsent({
    x: round(boundedNumber(value.x, -20, 120, 50)),
    y: round(boundedNumber(value.y, -20, 120, 50)),
    w: round(boundedNumber(value.w, 2, 120, 20)),
    rotation: round(boundedNumber(value.rotation, -180, 180, 0)) || undefined,
    hidden: value.hidden === true || undefined,
  })
}

export function sceneKitDefaultPlacement(kind: SceneKitKind, format: OverlayStudioCanvasFormat): SceneKitPlacement {
  return { ...scenePieces[kind].layout[format] }
}

function normalizeLights({ count, sag, colors }: UnknownRecord) {
  const own = list(colors, sceneKitMaxColors, (entry) => colour(entry, undefined))
  return {
    count: wholeNumber(count, 8, 40, 22),
    sag: wholeNumber(sag, 0, 100, 40),
    colors: own.length ? own : [...bulbColors],
  }
}

export function normalizeSceneKitPiece(value: unknown): SceneKitPiece | undefined {
  if (!isRecord(value) || !isKind(value.kind) || !isName(value.id)) return undefined
  const { id, kind } = value
  const layout = record(value.layout)
  const motion = record(value.motion)
  const modes = sceneKitMotionsFor(kind)
  const place = (format: OverlayStudioCanvasFormat) =>
    normalizePlacement(layout[format]) ?? sceneKitDefaultPlacement(kind, format)
  return withoutAbsent({
    id,
    kind,
    layout: { landscape: place('landscape'), portrait: place('portrait') },
    motion: {
      mode: listed(motion.mode, modes, modes[0]!),
      speed: wholeNumber(motion.speed, 0, 100, 45),
      brightness: wholeNumber(motion.brightness, 0, 100, 70),
    },
    reactions: normalizeRules(value.reactions, kind),
    ...(kind === 'lights' && normalizeLights(value)),
    ...(kind === 'text' && { text: normalizeText(value.text) }),
    twinkle: sceneKitTwinkleKinds.includes(kind)
      ? listed(value.twinkle, ['steady', 'sparkle', undefined], undefined)
      : undefined,
    hidden: value.hidden === true || undefined,
    locked: value.locked === true || undefined,
  })
}

/** Whether a piece may be kept although this release doesn't know it. */
export function unknownPiece(raw: unknown): raw is UnknownRecord {
  if (!isRecord(raw) || !isName(raw.id) || !isName(raw.kind) || isKind(raw.kind)) return false
  try {
    return JSON.stringify(raw).length <= LONGEST_PRESERVED
  } catch {
    return false
  }
}

function withNewId<Piece extends { id?: unknown }>(pieces: readonly Piece[], { id }: Piece): boolean {
  return !pieces.some((piece) => piece.id === id)
}

export function keepUnknownPieces({ preserved }: UnknownRecord): UnknownRecord[] {
  const kept: UnknownRecord[] = []
  for (const raw of Array.isArray(preserved) ? preserved : []) {
    if (kept.length < sceneKitMaxPieces && unknownPiece(raw) && withNewId(kept, raw)) kept.push(raw)
  }
  return kept
}

/** Nothing for what is no kit. */
export function normalizeSceneKit(value: unknown): SceneKit | undefined {
  if (!isRecord(value)) return undefined
  const pieces: SceneKitPiece[] = []
  const preserved = keepUnknownPieces(value)
  // What an older release had put aside may be known by now.
  for (const raw of [value.pieces, value.preserved].flatMap((saved) => (Array.isArray(saved) ? saved : []))) {
    if (pieces.length + preserved.length >= sceneKitMaxPieces) break
    const piece = normalizeSceneKitPiece(raw)
    if (piece && withNewId(pieces, piece)) pieces.push(piece)
    else if (!piece && unknownPiece(raw) && withNewId(preserved, raw)) preserved.push(raw)
  }
  return {
    version: sceneKitVersion,
    theme: 'winter-holidays',
    style: value.style === 'cartoon' ? 'cartoon' : 'polished',
    pieces,
    ...(preserved.length > 0 && { preserved }),
  }
}

export function createSceneKitPiece(kind: SceneKitKind, existing: readonly SceneKitPiece[] = []): SceneKitPiece {
  let number = 1
  while (existing.some(({ id }) => id === `${kind}-${number}`)) number += 1
  const piece = normalizeSceneKitPiece({ id: `${kind}-${number}`, kind, reactions: defaultRules(kind) })!
  // A new string droops less than old ones did.
  return kind === 'lights' ? { ...piece, sag: 30 } : piece
}

/** A kit holds no more than it can save, pieces of a newer release among them. */
export function sceneKitHasRoom({ pieces, preserved = [] }: Pick<SceneKit, 'pieces' | 'preserved'>): boolean {
  return pieces.length + preserved.length < sceneKitMaxPieces
}

/** What is wider than this lies over the width of the picture. */
const WIDEST_PROP = 25
/** Lights hang from the upper edge and a frame goes around the camera, whatever stands there. */
const keepingPlace: readonly SceneKitKind[] = ['lights', 'camera-frame']

/** How much of the smaller of two pieces the other one hides. */
function hiddenShare({ x, y, w }: SceneKitPlacement, other: SceneKitPlacement, alike: boolean): number {
  if (w > WIDEST_PROP) return alike && x === other.x && y === other.y ? 1 : 0
  if (other.w > WIDEST_PROP || Math.abs(y - other.y) >= 15) return 0
  return Math.max(0, (w + other.w) / 2 - 1 - Math.abs(x - other.x)) / Math.min(w, other.w)
}

/** Where else a piece may stand, the nearest place first: at the same height, or lower for what is wide. */
function otherPlaces({ x, y, w }: SceneKitPlacement): Pick<SceneKitPlacement, 'x' | 'y'>[] {
  if (w > WIDEST_PROP) return Array.from({ length: 7 }, (_, step) => ({ x, y: y + 12 * (step + 1) }))
  const inwards = x > 50 ? -2 : 2
  return Array.from({ length: 50 }, (_, step) => [inwards * (step + 1), -inwards * (step + 1)])
    .flat()
    .map((aside) => ({ x: x + aside, y }))
}

/** The usual place, or the nearest one that is free. In a full row, it rather hides a bit of others than be hidden. */
function freePlace(
  usual: SceneKitPlacement,
  covers: (place: SceneKitPlacement) => number,
  isHidden: (place: SceneKitPlacement) => boolean,
): SceneKitPlacement {
  const isInside = ({ x, y, w }: SceneKitPlacement) => x >= w / 2 && x <= 100 - w / 2 && y <= 90
  const others = otherPlaces(usual).map((place) => ({ ...usual, ...place }))
  const seen = [usual, ...others.filter(isInside)].filter((place) => !isHidden(place))
  return seen.toSorted((one, other) => covers(one) - covers(other))[0] ?? usual
}

/** Whether something there would hide what the project has besides its pieces. */
export type HidesOthers = (format: OverlayStudioCanvasFormat, area: SceneKitPlacement & { h: number }) => boolean

/** The kit with one more piece in front of all others; nothing when it is full. Without a kit, it begins one. */
export function withNewPiece(
  kit: SceneKit | undefined,
  kind: SceneKitKind,
  hides: HidesOthers = () => false,
): SceneKit | undefined {
  const current = kit ?? { version: sceneKitVersion, theme: 'winter-holidays', style: 'polished', pieces: [] }
  if (!sceneKitHasRoom(current)) return undefined
  const piece = createSceneKitPiece(kind, current.pieces)
  // It fits nowhere else.
  if (kind === 'border') return { ...current, pieces: [...current.pieces, piece] }
  const placed = canvasFormats.reduce((next, format) => {
    const { width, height } = canvasSizes[format]
    const rise = (sceneKitPieceAspect(next, format) * width) / height
    const covers = (place: SceneKitPlacement) =>
      Math.max(
        0,
        ...current.pieces.map((other) => hiddenShare(place, sceneKitPlacement(other, format), other.kind === kind)),
      )
    const isHidden = (place: SceneKitPlacement) =>
      !keepingPlace.includes(kind) && hides(format, { ...place, h: place.w * rise })
    return withPiecePlace(next, format, freePlace(sceneKitPlacement(next, format), covers, isHidden))
  }, piece)
  return { ...current, pieces: [...current.pieces, placed] }
}

/** Lights across the top, and something in both lower corners. */
export function createSceneKitStarter(style: SceneKit['style'] = 'polished', hides?: HidesOthers): SceneKit {
  const empty: SceneKit = { version: sceneKitVersion, theme: 'winter-holidays', style, pieces: [] }
  return (['lights', 'presents', 'penguin'] as const).reduce((kit, kind) => withNewPiece(kit, kind, hides)!, empty)
}

export function sceneKitPlacement(
  { kind, layout }: SceneKitPiece,
  format: OverlayStudioCanvasFormat,
): SceneKitPlacement {
  return layout[format] ?? sceneKitDefaultPlacement(kind, format)
}

export function sceneKitPieceShown(piece: SceneKitPiece, format: OverlayStudioCanvasFormat): boolean {
  return !piece.hidden && !sceneKitPlacement(piece, format).hidden
}

/** The height of a piece's box divided by its width. */
export function sceneKitPieceAspect(piece: SceneKitPiece, format: OverlayStudioCanvasFormat = 'landscape'): number {
  const { kind, sag, text } = piece
  if (kind === 'lights') return (14 + (boundedNumber(sag, 0, 100, 40) / 100) * 30) / 100
  if (kind === 'text')
    return sceneKitTextAspect(text ?? createSceneKitText(), sceneKitPlacement(piece, format).w, format)
  if (kind === 'border' && format === 'portrait') return 1920 / 1080
  return (scenePieces[kind] as ScenePiece).aspect ?? 1
}

const LONGEST_LABEL = 24

/** What a piece is called in lists: a text by its words, and one of several by its number. */
export function sceneKitPieceLabel(piece: SceneKitPiece, pieces: readonly SceneKitPiece[]): string {
  const { kind, text } = piece
  if (text) {
    const letters = [...text.words]
    const words = letters.length > LONGEST_LABEL ? `${letters.slice(0, LONGEST_LABEL).join('')}…` : text.words
    return words ? `Text · “${words}”` : 'Text · empty'
  }
  const alike = pieces.filter((other) => other.kind === kind)
  return alike.length > 1 ? `${scenePieces[kind].name} ${alike.indexOf(piece) + 1}` : scenePieces[kind].name
}

/** The kit with one of its pieces changed, or taken out where `edit` gives nothing. */
export function withPiece(
  kit: SceneKit,
  id: string,
  edit: (piece: SceneKitPiece) => SceneKitPiece | undefined,
): SceneKit {
  return { ...kit, pieces: kit.pieces.flatMap((piece) => (piece.id === id ? (edit(piece) ?? []) : piece)) }
}

/** The piece in another place in one format. Its upper edge stays on the canvas. */
export function withPiecePlace(
  piece: SceneKitPiece,
  format: OverlayStudioCanvasFormat,
  { x, y, w }: Pick<SceneKitPlacement, 'x' | 'y' | 'w'>,
): SceneKitPiece {
  const place = {
    ...sceneKitPlacement(piece, format),
    ...{ x: boundedNumber(x, 0, 100, 50), y: boundedNumber(y, 0, 100, 0), w: boundedNumber(w, 2, 100, 20) },
  }
  return { ...piece, layout: { ...piece.layout, [format]: normalizePlacement(place)! } }
}

/** The piece shown in one format or not, and in the other one as it was. */
export function withPieceShown(piece: SceneKitPiece, format: OverlayStudioCanvasFormat, shown: boolean): SceneKitPiece {
  const { hidden: _, ...own } = piece
  const place = (each: OverlayStudioCanvasFormat): SceneKitPlacement => {
    const { hidden: _, ...there } = sceneKitPlacement(piece, each)
    const isShown = each === format ? shown : sceneKitPieceShown(piece, each)
    return isShown ? there : { ...there, hidden: true }
  }
  return { ...own, layout: { landscape: place('landscape'), portrait: place('portrait') } }
}

/** The kit with its pieces in this order, from back to front. Those that aren't named come last. */
export function withPieceOrder(kit: SceneKit, ids: readonly string[]): SceneKit {
  const rank = ({ id }: SceneKitPiece) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return { ...kit, pieces: kit.pieces.toSorted((one, other) => rank(one) - rank(other)) }
}
