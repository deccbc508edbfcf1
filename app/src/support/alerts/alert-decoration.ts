import { boundedNumber, isRecord, record } from '../../base/core/normalize.ts'

const switches = ['on', 'frame', 'lights', 'ornaments', 'snow', 'sparkles'] as const
const amounts = ['snowAmount', 'sparkleAmount'] as const

/** Which parts of the project's stream design decorate an alert. What is missing follows the design. */
export type AlertDecoration = Partial<
  Record<(typeof switches)[number], boolean> & Record<(typeof amounts)[number], number>
>

/** The valid fields alone; nothing when there are none, and the alert keeps its plain look. */
export function normalizeAlertDecoration(value: unknown): AlertDecoration | undefined {
  if (!isRecord(value)) return undefined
  const decoration: AlertDecoration = {}
  for (const name of switches) {
    const chosen = value[name]
    if (typeof chosen === 'boolean') decoration[name] = chosen
  }
  for (const name of amounts) {
    if (Number.isFinite(value[name])) decoration[name] = Math.round(boundedNumber(value[name], 0, 100, 0))
  }
  return Object.keys(decoration).length > 0 ? decoration : undefined
}

export const decorationParts = ['frame', 'lights', 'ornaments', 'snow', 'sparkles'] as const
export type AlertDecorationPart = (typeof decorationParts)[number]
type DecorationAmount = (typeof amounts)[number]

export interface OfferedPart {
  key: AlertDecorationPart
  label: string
  detail: string
  /** What says how much of it there is. */
  amount?: DecorationAmount
}

/** What a project's design has for an alert. */
export interface AlertDecorationOffer {
  collection: string
  name: string
  seasonal: boolean
  parts: readonly OfferedPart[]
  /** A text alert for which nothing is saved counts as decorated. */
  cardByDefault: boolean
}

/** What the stream draws for one alert. */
export interface AlertDecorationPlan {
  collection: string
  /** The pieces are in the design's own colours. */
  palette: boolean
  /** A card behind the alert. */
  frame: boolean
  parts: Exclude<AlertDecorationPart, 'frame'>[]
  snow: number
  sparkles: number
  /** The pieces keep clear of a picture or video. */
  mediaSafe: boolean
}

const frame: OfferedPart = {
  key: 'frame',
  label: 'Frame in my design',
  detail: "A card behind the alert in the design's colours.",
}
const lights = (detail: string): OfferedPart => ({ key: 'lights', label: 'Edge lights', detail })
const ornaments = (detail: string): OfferedPart => ({ key: 'ornaments', label: 'Hanging ornaments', detail })
const snow: OfferedPart = {
  key: 'snow',
  label: 'Snow on top',
  detail: 'Snow settling along the top edge.',
  amount: 'snowAmount',
}
const sparkles: OfferedPart = {
  key: 'sparkles',
  label: 'Sparkles',
  detail: 'Small twinkles around the edge.',
  amount: 'sparkleAmount',
}
const ownColours = "Lights in your design's colours along the top."

const seasonalOffers: Readonly<Record<string, { name: string; parts: readonly OfferedPart[] }>> = {
  'winter-lights': {
    name: 'Winter Lights',
    parts: [
      frame,
      lights('Warm string lights along the top.'),
      ornaments('Glass baubles below the corners.'),
      snow,
      sparkles,
    ],
  },
  'new-year': {
    name: 'New Year',
    parts: [frame, lights('A gold glow along the top.'), ornaments('Gold pocket watches below the corners.'), sparkles],
  },
  'autumn-glow': {
    name: 'Autumn Glow',
    parts: [frame, lights('Warm harvest light along the top.'), ornaments('Maple leaves below the corners.'), sparkles],
  },
  'midnight-halloween': {
    name: 'Halloween',
    parts: [frame, lights(ownColours), ornaments("Jack-o'-lanterns below the corners."), sparkles],
  },
}
const colourParts = [
  { ...frame, detail: "A card behind the alert in your design's colours." },
  lights(ownColours),
] as const

/** What the project's design can add to an alert; nothing without a design, or with one that is for frames alone. */
export function alertDecorationOffer(design: unknown): AlertDecorationOffer | undefined {
  const { collection, parts, seasonalScene } = record(design)
  if (typeof collection !== 'string' || !collection || parts === 'frames') return undefined
  const seasonal = Object.hasOwn(seasonalOffers, collection) ? seasonalOffers[collection] : undefined
  return {
    ...(seasonal ?? { name: 'your design', parts: colourParts }),
    collection,
    seasonal: seasonal !== undefined,
    cardByDefault: seasonalScene === true && ['winter-lights', 'new-year'].includes(collection),
  }
}

/** Every choice, with what holds where the creator made none. */
export function alertDecorationValues(decoration: AlertDecoration | undefined, hasMedia = false) {
  const usual = { lights: true, ornaments: true, snow: true, sparkles: false, snowAmount: 50, sparkleAmount: 50 }
  const { on: _on, ...chosen } = decoration ?? {}
  return { ...usual, frame: !hasMedia, ...chosen }
}

export function alertDecorationOn(
  decoration: AlertDecoration | undefined,
  design: unknown,
  hasMedia: boolean,
): boolean {
  const offer = alertDecorationOffer(design)
  return offer !== undefined && (decoration?.on ?? (!hasMedia && offer.cardByDefault))
}

const mostPieces: Readonly<Record<string, { snow: number; sparkles: number }>> = {
  light: { snow: 8, sparkles: 4 },
  balanced: { snow: 24, sparkles: 12 },
  full: { snow: 36, sparkles: 20 },
}

/** Nothing for an alert that keeps its plain look. */
export function alertDecorationPlan(
  decoration: AlertDecoration | undefined,
  design: unknown,
  hasMedia: boolean,
): AlertDecorationPlan | undefined {
  const offer = alertDecorationOffer(design)
  if (!decoration || !offer || !alertDecorationOn(decoration, design, hasMedia)) return undefined
  const chosen = alertDecorationValues(decoration, hasMedia)
  const shows = (part: AlertDecorationPart) => chosen[part] && offer.parts.some(({ key }) => key === part)
  const most = mostPieces[String(record(design).seasonalLevel)] ?? mostPieces.balanced!
  const count = (part: 'snow' | 'sparkles', amount: number) =>
    shows(part) && amount > 0 ? Math.max(1, Math.round((most[part] * amount) / 100)) : 0
  const pieces = { snow: count('snow', chosen.snowAmount), sparkles: count('sparkles', chosen.sparkleAmount) }
  const drawn = (['lights', 'ornaments', 'snow', 'sparkles'] as const).filter(
    (part) => shows(part) && (part === 'lights' || part === 'ornaments' || pieces[part] > 0),
  )
  return {
    collection: offer.collection,
    palette: !offer.seasonal,
    frame: shows('frame'),
    parts: drawn,
    ...pieces,
    mediaSafe: hasMedia,
  }
}
