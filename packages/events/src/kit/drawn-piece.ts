/** How a piece answers what happens on the stream. */
export type PieceReaction =
  | 'none'
  | 'flow-wave'
  | 'flash'
  | 'color-burst'
  | 'rainbow-chase'
  | 'sparkle'
  | 'snow-puff'
  | 'letter-bounce'
  | 'lights-flash'
  | 'lights-chase'
  | 'sparkle-burst'
  | 'icicle-shimmer'
  | 'sway'
  | 'bounce'
  | 'glow-pulse'

/** A piece of a scene as one page draws it. */
export interface DrawnPiece {
  id: string
  kind: string
  /** In percent of the page: the middle, the upper edge and the width, and how far it is turned, in degrees. */
  place: { x: number; y: number; w: number; rotation?: number }
  /** Speed and brightness from 0 to 100. */
  motion: { mode: string; speed: number; brightness: number }
  /** What it does when something happens on the stream, and for how many seconds it then rests. */
  reactions: Readonly<Partial<Record<string, { reaction: PieceReaction; cooldown: number }>>>
  /** How the bulbs of a drawing twinkle. */
  twinkle?: string
  lights?: DrawnLights
  text?: DrawnText
}

export interface DrawnLights {
  count: number
  /** From 0 to 100. */
  sag: number
  colors: readonly string[]
}

type Declarations = Readonly<Record<string, string>>

export interface DrawnText {
  words: string
  /** In units, of which the page is 1920 wide. */
  size: number
  font: Declarations
  /** The paint of the letters, and of what shows around them. */
  face: Declarations
  back: Declarations
  /** How many there are. */
  snow: number
  lights: number
  sparkles: number
  icicles: number
  garland: boolean
  hat: boolean
  /** Ends in something that changes. */
  detail?: string
}

export interface DrawnKit {
  /** "cartoon"; any other word draws the polished look. */
  style: string
  portrait: boolean
  /** From the back to the front. */
  pieces: readonly DrawnPiece[]
}
