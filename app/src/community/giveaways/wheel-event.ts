import type { GiveawayRevealStyle } from './giveaway-reveal.ts'

/** Where one slice's name stands on the wheel, in percent of the wheel's box and in the wheel's own frame. */
export interface WheelLabelLayout {
  /** The label's middle. */
  leftPercent: number
  topPercent: number
  rotationDegrees: number
  widthPercent: number
  heightPercent: number
  /** On a wheel about 600 pixels high. */
  fontSizePixels: number
  /** Along the slice's arc, or along its radius. */
  orientation: 'tangential' | 'radial'
}

/** The winner's claim window, in the service's own words: both times are compared as texts. */
export interface ClaimTimes {
  claimOpensAt: string
  claimDeadline: string
}

/** Only with a winner whom the service drew from a public free entry. */
export interface FreeEntryDetails {
  publicFreeEntry: true
  eligibleCount: number
  celebration: boolean
}

/** One draw as every browser source shows it. The winner is decided before it exists. */
export interface LocalWheelEvent extends Partial<ClaimTimes>, Partial<FreeEntryDetails> {
  revealStyle?: GiveawayRevealStyle
  /** Only for an elimination: the length of each of its spins. */
  standingSpinSeconds?: number
  /** Counts up from 1 with each run of the app, or from a draw that has outlived the last one. */
  id: number
  /** A name for each slice, in the order of the slices; one with several entries stands there several times. */
  entrants: string[]
  winner: string
  /** Whose these names are, as the service tells it. Pages don't get them. */
  accounts?: readonly string[]
  account?: string
  /** Clockwise; the pointer stands at the top. */
  targetRotationDegrees: number
  /** The whole reveal. */
  spinDurationSeconds: number
  labelLayouts: WheelLabelLayout[]
  createdAt: number
  /** What chance decides in the show, but never the winner, follows from this: all browser sources look alike. */
  showSeed?: string
}

export interface WheelEventPage {
  events: LocalWheelEvent[]
  /** The newest id so far. Below the reader's own cursor when the app has started anew. */
  nextAfter: number
  /** Draws up to this one are to leave the stream. */
  hiddenThrough: number
}
