import { colourChannels } from './colour-contrast.ts'

const hex = (channel: number) => Math.round(channel).toString(16).padStart(2, '0')

/** "#rrggbb" with so much of another colour in it, from 0 to 1. */
export function mixColours(colour: string, other: string, share: number): string {
  const into = colourChannels(other) ?? [0, 0, 0]
  const channels = colourChannels(colour) ?? [0, 0, 0]
  return `#${channels.map((channel, place) => hex(channel + (into[place]! - channel) * share)).join('')}`
}

/** Lighter for a positive amount, darker for a negative one; from -1 for black to 1 for white. */
export function shade(colour: string, amount: number): string {
  return mixColours(colour, amount < 0 ? '#000000' : '#ffffff', Math.abs(amount))
}

/** "#rrggbb" that lets through what lies below, from 0 to 1. */
export function withAlpha(colour: string, alpha: number): string {
  return colour + hex(alpha * 255)
}
