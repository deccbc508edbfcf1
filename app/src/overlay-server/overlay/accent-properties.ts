import { colourChannels, contrastTextColor } from '@qiv/events/colour-contrast'

/** How much of the accent its lighter shades keep, in percent; the rest is white. */
const SHADES = [40, 45, 55, 82] as const

/**
 * Hands the creator's colour to a widget's style sheet as `--accent`, and what may be written on it as `--on-accent`. The
 * browsers of older streaming software can't mix colours there: `rgb(var(--accent-rgb) / 0.5)` lets through what lies
 * below, and `--accent-40` is one of the lighter shades.
 */
export function setAccent({ style }: HTMLElement, accent: string): void {
  const channels = colourChannels(accent) ?? [0, 0, 0]
  style.setProperty('--accent', accent)
  style.setProperty('--on-accent', contrastTextColor(accent))
  style.setProperty('--accent-rgb', channels.join(' '))
  for (const share of SHADES) {
    const lighter = channels.map((channel) => Math.round(255 + ((channel - 255) * share) / 100))
    style.setProperty(`--accent-${share}`, `rgb(${lighter.join(' ')})`)
  }
}
