import { relativeLuminance } from '@qiv/events/colour-contrast'
import { mixColours, shade } from '@qiv/events/colour-mix'

const MOST_ACCENTS = 24
/** How far the tones of a colour go towards white and black. */
const TONES = 0.3

/** A light colour hardly darkens: gold would turn olive. */
function toneOf(colour: string, amount: number): string {
  return shade(colour, amount < 0 ? amount * (1 - (relativeLuminance(colour) ?? 0)) : amount)
}

/**
 * Tones of the look's two colours in turn, from light to dark and back, as the wheel goes round. A look of one colour has a
 * pale one beside it.
 */
export function accentPalette(one: string, two: string, names: number): string[] {
  const count = Math.min(names, MOST_ACCENTS)
  const other = two.toLowerCase() === one.toLowerCase() ? mixColours(one, '#ffffff', 0.55) : two
  return Array.from({ length: count }, (_, place) => {
    // It begins a little beside the lightest: else each tone would come twice.
    const tone = TONES * Math.cos((2 * Math.PI * place) / count + 0.4)
    // Of an odd number, the last slice stands beside the first one, which is light.
    if (count % 2 === 1 && place === count - 1 && place > 0) return toneOf(one, -0.5)
    return toneOf(place % 2 === 0 ? one : other, tone)
  })
}

/** The colour of each slice: the creator's own in their order, or those of the look. */
export function sliceColours(names: number, own: readonly string[], one: string, two = one): string[] {
  const colours = own.length > 0 ? own : accentPalette(one, two, names)
  return Array.from({ length: names }, (_, place) => {
    // The last slice stands beside the first one.
    const repeats = place === names - 1 && place > 0 && colours.length > 2 && place % colours.length === 0
    return colours[repeats ? 1 : place % colours.length]!
  })
}

/** They can be told apart without seeing red or green, by their lightness too. */
export const survivorColours: readonly string[] = [
  '#0072b2',
  '#f0e442',
  '#a23b72',
  '#56b4e9',
  '#7a3e00',
  '#f5a623',
  '#00674f',
  '#f7b6d2',
  '#3b2a8c',
  '#9be3c4',
]

/** Behind the last name. */
export const survivorGold = '#f9c544'
