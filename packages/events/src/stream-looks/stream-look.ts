/** What a look is painted with. */
export interface LookPaint {
  /** The creator's two colours. */
  one: string
  two: string
  /** The creator's own colour for panels. */
  ground: string | undefined
  /** How much light there is, from 0 to 1. */
  glow: number
  /** How heavy edges are; 1 is usual. */
  scale: number
}

/** How far something stands out of its box: at the top, right, bottom and left. */
export type Reach = readonly [number, number, number, number]

/** What a panel is made of, as values for a style sheet. */
export interface StreamLook {
  /** Typefaces of what is read, and of names and numbers. */
  letters: string
  titles: string
  /** What words stand on; they are made legible on it. */
  ground: string
  /** The second colour shines too; elsewhere it is a shadow, or the ground itself. */
  bothShine?: true
  text?: string
  name?: string
  /** What the letters of large names are cut from, as a `background`: light metals for a dark ground. */
  shine?: string
  /** The `text-shadow` of large names. */
  relief?: string
  /** The panel's `background`. */
  panel: string
  /** The `background` behind a scene between games, where the panel's own would be bare in that size. */
  wall?: string
  /** The panel's `border-image`. */
  ring: string
  /** Of the edge, in pixels of the canvas, around letters of the usual size. */
  reach: Reach
  /** The `border-image` of a frame around the camera or the game, where the panel's own edge would be bare there. */
  frame?: string
  /** The `border-image` of the one panel that wears the whole set of a season's figures. */
  crown?: string
  radius: string
  /** The panel's `box-shadow`. */
  shadow: string
  /** The `background` of what fills up, such as a goal's bar. */
  filled?: string
  barRadius?: string
  /** The `background` that stands for an alert's kind: its icon, a filled shape on a square of 24, made of what the look is. */
  emblem: (icon: string) => string
  /** What leads from a panel in which somebody speaks to whoever does. */
  tail?: string
  /** Light that moves over the panel, as a `background`. */
  light: string
}

export type DrawLook = (paint: LookPaint) => StreamLook
