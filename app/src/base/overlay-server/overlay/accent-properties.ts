import { colourChannels, contrastTextColor, luminanceOf } from '@qiv/events/colour-contrast'
import { readable } from '@qiv/events/stream-looks/paint'

/** How much of the accent its lighter shades keep, in percent; the rest is white. */
const SHADES = [55, 82] as const

function lighter(channels: readonly number[], share: number): number[] {
  return channels.map((channel) => Math.round(255 + ((channel - 255) * share) / 100))
}

/** As much of the accent as letters on a dark plate can wear: of a dark one only a breath, or they would be dim. */
function lightAccent(channels: readonly number[]): number[] {
  return lighter(channels, 45 * Math.min(luminanceOf(channels) * 10, 1))
}

/**
 * Hands the creator's colour to a widget's style sheet as `--accent`, and what may be written on it as `--on-accent`. The
 * browsers of older streaming software can't mix colours there: `rgb(var(--accent-rgb) / 0.5)` lets through what lies
 * below, `--accent-55` is one of the lighter shades, and `--accent-light` is for letters on a dark plate. A bar wears
 * `--accent-bar`, which an almost black accent doesn't hide in its groove, or `--accent-under-words`.
 */
export function setAccent({ style }: HTMLElement, accent: string): void {
  const channels = colourChannels(accent) ?? [0, 0, 0]
  style.setProperty('--accent', accent)
  style.setProperty('--on-accent', contrastTextColor(accent))
  style.setProperty('--accent-rgb', channels.join(' '))
  for (const share of SHADES) {
    style.setProperty(`--accent-${share}`, `rgb(${lighter(channels, share).join(' ')})`)
  }
  style.setProperty('--accent-bar', readable(accent, '#000000', 3.5))
  style.setProperty('--accent-under-words', readable(accent, '#ffffff', 3.5))
  style.setProperty('--accent-light', `rgb(${lightAccent(channels).join(' ')})`)
}
