import {
  boundedNumber,
  colour,
  isRecord,
  listed,
  record,
  text,
  wholeNumber,
  withoutAbsent,
} from '../../base/core/normalize.ts'

/** How the letters are painted. */
export type SceneTextPaint = 'solid' | 'stripes' | 'ice' | 'gold'

interface SceneTextStyle {
  id: string
  paint: SceneTextPaint
  fill: string
  accent: string
  font: string
  outline: number
  glow: number
}

/** Looks that a text can start from. "custom" is one that the creator has changed by hand. */
export const sceneTextStyles = [
  { id: 'frosty', paint: 'ice', fill: '#cfeaff', accent: '#123a5c', font: 'rounded', outline: 45, glow: 40 },
  { id: 'candy', paint: 'stripes', fill: '#fff5f2', accent: '#c2182b', font: 'rounded', outline: 40, glow: 20 },
  { id: 'golden', paint: 'gold', fill: '#f4c95d', accent: '#4a2a06', font: 'classic', outline: 35, glow: 35 },
  { id: 'evergreen', paint: 'solid', fill: '#e9f7ec', accent: '#14532d', font: 'classic', outline: 45, glow: 15 },
  { id: 'bold', paint: 'solid', fill: '#ffffff', accent: '#101418', font: 'strong', outline: 55, glow: 0 },
  { id: 'custom', paint: 'solid', fill: '#ffffff', accent: '#101418', font: 'rounded', outline: 25, glow: 25 },
] as const satisfies readonly SceneTextStyle[]
export type SceneTextStyleId = (typeof sceneTextStyles)[number]['id']

/** The first of each family comes with the app. */
export const sceneTextFonts = [
  { id: 'rounded', css: '"Nunito Variable", Nunito, Arial, sans-serif', weight: 900 },
  { id: 'classic', css: '"Playfair Display Variable", "Playfair Display", Georgia, serif', weight: 800 },
  { id: 'strong', css: '"Montserrat Variable", Montserrat, Arial, sans-serif', weight: 800 },
  { id: 'narrow', css: '"Oswald Variable", Oswald, Arial, sans-serif', weight: 700 },
] as const
export type SceneTextFontId = (typeof sceneTextFonts)[number]['id']

/** What can be put on the letters, and whether there can be more or less of it. */
export const sceneTextDecorations = [
  { id: 'snow', amount: true },
  { id: 'lights', amount: true },
  { id: 'sparkles', amount: true },
  { id: 'icicles', amount: true },
  { id: 'garland', amount: false },
  { id: 'hat', amount: false },
] as const
export type SceneTextDecorationId = (typeof sceneTextDecorations)[number]['id']

export interface SceneKitText {
  words: string
  style: SceneTextStyleId
  font: SceneTextFontId
  /** The letters' height on a canvas 1920 wide; portrait scales it down. */
  size: number
  fill: string
  accent: string
  outline: number
  glow: number
  deco: Record<SceneTextDecorationId, { on: boolean; amount?: number }>
  /** Follows the words with the goal's count or the countdown. */
  detail?: 'goal' | 'countdown'
}

export const sceneKitTextMaxLength = 80
const FIRST_WORDS = 'Merry Christmas!'
const USUAL_AMOUNT = 50

/** One line, as it was typed: spaces stay, so that it can be used while somebody types. */
export function sceneKitWords(words: string): string {
  return text(words.replace(/[\u0000-\u001f\u007f]+/g, ' '), sceneKitTextMaxLength)
}

type StyleLook = Pick<SceneKitText, 'style' | 'font' | 'fill' | 'accent' | 'outline' | 'glow'>

function lookOf({ id, font, fill, accent, outline, glow }: (typeof sceneTextStyles)[number]): StyleLook {
  return { style: id, font, fill, accent, outline, glow }
}

function styleOf(id: unknown): (typeof sceneTextStyles)[number] | undefined {
  return sceneTextStyles.find((style) => style.id === id)
}

function decorations(each: (id: SceneTextDecorationId, hasAmount: boolean) => { on: boolean; amount?: number }) {
  return Object.fromEntries(
    sceneTextDecorations.map(({ id, amount }) => [id, each(id, amount)]),
  ) as SceneKitText['deco']
}

export function createSceneKitText(styleId = 'frosty'): SceneKitText {
  const { style, ...look } = lookOf(styleOf(styleId) ?? sceneTextStyles[0])
  const deco = decorations((id, hasAmount) => ({ on: id === 'snow', ...(hasAmount && { amount: USUAL_AMOUNT }) }))
  return { words: FIRST_WORDS, style, size: 64, ...look, deco }
}

/** Words, size and decorations stay the creator's. */
export function applySceneKitTextStyle(current: SceneKitText, styleId: string): SceneKitText {
  const style = styleOf(styleId)
  return { ...current, ...(style && style.id !== 'custom' ? lookOf(style) : { style: 'custom' }) }
}

export function normalizeText(value: unknown): SceneKitText {
  const usual = createSceneKitText()
  if (!isRecord(value)) return usual
  const preset = styleOf(value.style) ?? styleOf(usual.style)!
  const saved = record(value.deco)
  const deco = decorations((id, hasAmount) => {
    const own = saved[id]
    if (!isRecord(own)) return usual.deco[id]
    return { on: own.on === true, ...(hasAmount && { amount: wholeNumber(own.amount, 0, 100, USUAL_AMOUNT) }) }
  })
  const fonts = sceneTextFonts.map(({ id }) => id)
  return withoutAbsent({
    words: typeof value.words === 'string' ? sceneKitWords(value.words) : usual.words,
    style: preset.id,
    font: listed(value.font, fonts, preset.font),
    size: wholeNumber(value.size, 16, 160, usual.size),
    fill: colour(value.fill, preset.fill),
    accent: colour(value.accent, preset.accent),
    outline: wholeNumber(value.outline, 0, 100, preset.outline),
    glow: wholeNumber(value.glow, 0, 100, preset.glow),
    deco,
    detail: listed(value.detail, ['goal', 'countdown', undefined], undefined),
  })
}

const LETTER_WIDTH = 0.58
const LINE_HEIGHT = 1.2
/** Room for a count or a clock behind the words. */
const DETAIL_LENGTH = ' 000 / 000'.length

/** About how high the text is for its width: the editor outlines it before the letters are laid out. */
export function sceneKitTextAspect(
  words: SceneKitText = createSceneKitText(),
  widthPercent: number,
  format: 'landscape' | 'portrait' = 'landscape',
): number {
  const portrait = format === 'portrait'
  const { deco } = words
  const letters = words.words.length + (words.detail ? DETAIL_LENGTH : 0) || 1
  const size = portrait ? (words.size * 1080) / 1920 : words.size
  const width = Math.max(40, (widthPercent / 100) * (portrait ? 1080 : 1920))
  const lines = Math.max(1, Math.ceil((letters * size * LETTER_WIDTH) / width))
  const above =
    (deco.lights.on ? 0.9 : 0.3) +
    (deco.icicles.on ? 0.5 : 0) +
    (deco.garland.on ? 0.35 : 0) +
    (deco.snow.on || deco.hat.on ? 0.35 : 0)
  return boundedNumber((lines * size * LINE_HEIGHT + above * size) / width, 0, 3, 1)
}
