import { colourChannels } from '@qiv/events/colour-contrast'

const MOST_ACCENTS = 24

function hueOf(colour: string): { hue: number; saturation: number } {
  const [red = 0, green = 0, blue = 0] = (colourChannels(colour) ?? []).map((channel) => channel / 255)
  const most = Math.max(red, green, blue)
  const range = most - Math.min(red, green, blue)
  if (range === 0) return { hue: 0, saturation: 0 }
  const sixth =
    most === red ? (green - blue) / range : most === green ? 2 + (blue - red) / range : 4 + (red - green) / range
  const lightness = most - range / 2
  return { hue: sixth * 60, saturation: range / (1 - Math.abs(2 * lightness - 1)) }
}

function hex(hue: number, saturation: number, lightness: number): string {
  const channel = (place: number) => {
    const at = (((place + hue / 30) % 12) + 12) % 12
    const value =
      lightness - saturation * Math.min(lightness, 1 - lightness) * Math.max(-1, Math.min(at - 3, 9 - at, 1))
    return Math.round(value * 255)
      .toString(16)
      .padStart(2, '0')
  }
  return `#${channel(0)}${channel(8)}${channel(4)}`
}

/** Colours around the accent, one deep and one light in turn; they come back to where they began, as the wheel does. */
export function accentPalette(accent: string, names: number): string[] {
  const { hue, saturation } = hueOf(accent)
  const count = Math.min(names, MOST_ACCENTS)
  return Array.from({ length: count }, (_, place) => {
    const around = (2 * Math.PI * place) / count
    const lightness = (place % 2 === 0 ? 0.4 : 0.62) + 0.07 * Math.cos(around)
    return hex(hue + 42 * Math.sin(around), Math.min(0.82, saturation), lightness)
  })
}

/** The colour of each slice: the creator's own in their order, or those of the accent. */
export function sliceColours(names: number, own: readonly string[], accent: string): string[] {
  const colours = own.length > 0 ? own : accentPalette(accent, names)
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
