import { contrastTextColor } from '@qiv/events/colour-contrast'
import { figuresReach } from '@qiv/events/spooky/figures-reach'
import { extraLifeGameDay } from '@qiv/events/stream-looks/extra-life'
import { isLight, readable } from '@qiv/events/stream-looks/paint'
import type { DrawLook, LookPaint, Reach, StreamLook } from '@qiv/events/stream-looks/stream-look'
import { streamLooks } from '@qiv/events/stream-looks/stream-looks'
import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { boundedNumber, colour } from '../../base/core/normalize.ts'
import { designCollection } from './design-collections.ts'
import { animatedCollections, designFonts, type StreamDesignSettings, usualThickness } from './stream-design.ts'

/** An element of a page, as far as a design touches it. */
export interface DressedElement {
  readonly dataset: { [name: string]: string | undefined }
  readonly style: { setProperty(name: string, value: string): void; removeProperty(name: string): unknown }
  /** Which parts of the design decorate the alert that the element shows. */
  readonly qivAlertDecoration?: {
    collection: string
    parts?: unknown
    snow?: unknown
    sparkles?: unknown
    mediaSafe?: unknown
  }
}

type Design = Partial<StreamDesignSettings>

/** A page that draws decorations offers them under these names. */
interface PageDecorations {
  installSpookyCollection?: (element: DressedElement, options: object) => void
  installExtraLifeReactions?: (element: DressedElement, design: Design | undefined) => void
  location?: { protocol: string; href: string; origin: string }
}
const page = globalThis as PageDecorations

export const FIRE_ICE_PICTURE = '/design-material/fire-ice.png'

export const fontFamilies: Readonly<Record<(typeof designFonts)[number], string>> = {
  arial: 'Arial, sans-serif',
  verdana: 'Verdana, sans-serif',
  georgia: 'Georgia, serif',
  trebuchet: '"Trebuchet MS", sans-serif',
  mono: '"Courier New", monospace',
}

/** As the design's style sheet names them. */
const lookProperties: Readonly<
  Record<keyof Omit<StreamLook, 'ground' | 'bothShine' | 'reach' | 'frame' | 'emblem'>, string>
> = {
  letters: '--design-letters',
  titles: '--design-titles',
  text: '--design-words',
  name: '--design-name',
  shine: '--design-shine',
  relief: '--design-relief',
  panel: '--design-panel',
  wall: '--design-wall',
  ring: '--design-ring',
  crown: '--design-crown',
  radius: '--design-radius',
  shadow: '--design-shadow',
  filled: '--design-filled',
  barRadius: '--design-bar-radius',
  tail: '--design-tail',
  light: '--design-light',
}

const UNKNOWN_COLOUR = '#a855f7'
const glowOf = (glow: unknown) => boundedNumber(glow, 0, 100, 35) / 100
const thicknessOf = (thickness: unknown) => boundedNumber(thickness, 1, 16, 5)

const MOST_LOOKS = 24
const painted = new Map<string, StreamLook>()

/**
 * Words can be read on whatever colours a creator chooses. A look that names none for them has what suits its ground, and
 * metal shines on dark grounds alone.
 */
function legible(look: StreamLook | undefined, accent: string): StreamLook | undefined {
  if (!look) return undefined
  const { ground, text = contrastTextColor(ground), name = readable(accent, ground) } = look
  // Names are what viewers look for, and a dark brand colour leaves them dim on a dark panel.
  return {
    ...look,
    text: readable(text, ground, 4.5),
    name: readable(name, ground, isLight(ground) ? 4.8 : 6.5),
    ...(readable('#ffffff', ground, 6) !== '#ffffff' && { shine: undefined }),
  }
}

/** Light, metal and bulbs in a dark brand colour would be lost on a dark panel. */
function drawLook(draw: DrawLook, paint: LookPaint): StreamLook {
  const look = draw(paint)
  if (isLight(look.ground)) return look
  const one = readable(paint.one, look.ground, 3)
  const two = look.bothShine ? readable(paint.two, look.ground, 3) : paint.two
  return one === paint.one && two === paint.two ? look : draw({ ...paint, one, two })
}

/** Widgets mostly share one look, and a look is a good many drawings. */
function paintLook(design: StreamDesignSettings): StreamLook | undefined {
  const { collection, primary, secondary, backgroundColor, glow, thickness, extraLifeStyle } = design
  const draw = extraLifeStyle === 'game-day' ? extraLifeGameDay : streamLooks[collection]
  const paint = {
    one: colour(primary, UNKNOWN_COLOUR),
    two: colour(secondary, UNKNOWN_COLOUR),
    ground: colour(backgroundColor, undefined),
    glow: glowOf(glow),
    scale: 0.7 + (0.3 * thicknessOf(thickness)) / usualThickness(collection),
  }
  const key = JSON.stringify([collection, extraLifeStyle, paint])
  const look = painted.get(key) ?? legible(draw && drawLook(draw, paint), paint.one)
  if (look) painted.set(key, look)
  forgetOldest(painted, MOST_LOOKS)
  return look
}

/** The colors of what a design dresses, where nothing has others of its own. */
export function designColours(design: StreamDesignSettings) {
  const { text, ground } = paintLook(design) ?? { ground: '#000000' }
  const { textColor = text ?? contrastTextColor(ground), backgroundColor = ground, primary } = design
  return { textColor, panelColor: backgroundColor, accentColor: primary }
}

/** Whether there can be more or less light around what a design draws. */
export function designGlows(design: StreamDesignSettings): boolean {
  const [dark, bright] = [0, 100].map((glow) => JSON.stringify(paintLook({ ...design, glow })))
  return dark !== bright
}

/** An icon on a square of 24, drawn in the design's material, as a `background`. */
export function designEmblem(design: StreamDesignSettings, icon: string): string | undefined {
  return paintLook(design)?.emblem(icon)
}

const NO_REACH: Reach = [0, 0, 0, 0]

/** How far a design stands out of a widget's box, in pixels of the canvas: at the top, right, bottom and left. */
export function designReach(design: StreamDesignSettings | undefined): Reach {
  if (!design || design.parts === 'frames') return NO_REACH
  const { reach = NO_REACH } = paintLook(design) ?? {}
  // A scene takes the place of the figures.
  const figures = (!design.seasonalScene && figuresReach[design.collection]) || NO_REACH
  const at = (side: 0 | 1 | 2 | 3) => Math.ceil(Math.max(reach[side], figures[side]))
  return [at(0), at(1), at(2), at(3)]
}

function setProperties({ style }: DressedElement, properties: Readonly<Record<string, string | undefined>>): void {
  for (const [name, value] of Object.entries(properties)) {
    if (value) style.setProperty(name, value)
    else style.removeProperty(name)
  }
}

function setData({ dataset }: DressedElement, data: Readonly<Record<string, string | undefined>>): void {
  for (const [name, value] of Object.entries(data)) {
    if (value) dataset[name] = value
    else delete dataset[name]
  }
}

/** The picture from which the frames of Fire & Ice are cut. */
function frameMaterial(design: Design | undefined): string | undefined {
  if (design?.collection !== 'fire-ice' || !page.location) return undefined
  const { protocol, href, origin } = page.location
  const address = protocol === 'file:' ? new URL('../assets/stream-fire-ice.png', href).href : origin + FIRE_ICE_PICTURE
  return `url("${address}")`
}

/** The picture has the collection's own colours; in others its frames are drawn like those of every design. */
function pictureFrame({ primary, secondary }: Design, material: string | undefined): string | undefined {
  const [own] = designCollection('fire-ice')!.palettes
  const fits = primary === own.primary && secondary === own.secondary
  return material && fits ? `${material} 120 / min(1.5em, 60px) / min(0.675em, 27px)` : undefined
}

/** What the creator chose beside the collection. Nothing but a known font or a colour ever reaches the page's style. */
function applyOwnChoices(element: DressedElement, design: Design | undefined): void {
  const font = designFonts.find((name) => name === design?.font)
  const text = colour(design?.textColor, '') && design?.textColor
  const background = colour(design?.backgroundColor, '') && design?.backgroundColor
  const mark = (chosen: string | undefined) => (chosen ? 'custom' : undefined)
  setData(element, { designFont: mark(font), designText: mark(text), designBackground: mark(background) })
  setProperties(element, {
    '--design-font': font && fontFamilies[font],
    '--design-text': text,
    '--design-background': background,
  })
}

function decorate(element: DressedElement, design: Design | undefined): void {
  const plan = element.qivAlertDecoration
  const { collection = '', seasonalScene, spookyReactions } = design ?? {}
  // The scene takes the place of decorations, except on a card that shows the season itself.
  const ownDecorations =
    animatedCollections.some((animated) => animated === collection) &&
    (!seasonalScene || element.dataset.seasonalCard === collection)
  page.installSpookyCollection?.(element, {
    enabled: plan ? design !== undefined : ownDecorations,
    collection: plan?.collection ?? collection,
    motion: design?.motion === true,
    reactions: plan?.collection === 'palette' ? spookyReactions !== false : spookyReactions === true,
    intensity: design?.spookyIntensity ?? 'balanced',
    frequency: design?.spookyFrequency ?? 30,
    ...(plan && { parts: plan.parts, snow: plan.snow, sparkles: plan.sparkles, mediaSafe: plan.mediaSafe }),
  })
  page.installExtraLifeReactions?.(element, collection === 'extra-life' ? design : undefined)
}

/**
 * Dresses an element, and all panels in it, in a design; without one it takes the design off. What others have set on the
 * element stays.
 */
export function applyStreamDesign(
  element: DressedElement,
  design: StreamDesignSettings | undefined,
  decorations = true,
): void {
  applyOwnChoices(element, design)
  if (decorations) decorate(element, design)
  const look = design && paintLook(design)
  const trails = design?.motionStyle === 'trail' || design?.motionStyle === 'pulse'
  setData(element, {
    extraLifeStyle: design?.collection === 'extra-life' ? design.extraLifeStyle : undefined,
    qivDesign: design?.collection,
    designGround: look && isLight(look.ground) ? 'light' : undefined,
    designMotion: design && (design.motion ? 'on' : 'off'),
    designMotionStyle: design && (trails ? design.motionStyle : 'shimmer'),
  })
  const material = frameMaterial(design)
  setProperties(element, {
    '--design-material': material,
    '--design-duration': design && `${boundedNumber(design.motionSpeed, 2, 12, 6)}s`,
    '--design-primary': design && (colour(design.primary, '') ? design.primary : UNKNOWN_COLOUR),
    '--design-secondary': design && (colour(design.secondary, '') ? design.secondary : UNKNOWN_COLOUR),
    '--design-glow': design && String(glowOf(design.glow)),
    '--design-width': design && `${thicknessOf(design.thickness)}px`,
    ...Object.fromEntries(
      Object.entries(lookProperties).map(([field, name]) => [name, look?.[field as keyof typeof lookProperties]]),
    ),
    '--design-cut': look?.shine && 'transparent',
    '--design-frame': look?.frame ?? (design && pictureFrame(design, material)),
  })
}
