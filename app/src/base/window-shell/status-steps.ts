/**
 * The order in which a status snapshot reaches the screen, for the few drawings that others rely on. All others belong
 * to "panels" and follow one another as their features were mounted.
 */
export const drawingSteps = [
  /** Whose chat may be shown. */
  'chat-scope',
  'setup',
  'home',
  'panels',
  /** What the sidebar offers, and what is read from it. */
  'menu',
] as const

export type DrawingStep = (typeof drawingSteps)[number]

/**
 * What happens once per snapshot that arrives (the first load and every push), before it is drawn: the session is
 * brought in line with it. Snapshots that an action returns are only drawn.
 */
export const arrivalSteps = ['chat-scope', 'features', 'microphone', 'stream-report', 'stream-activity'] as const

export type ArrivalStep = (typeof arrivalSteps)[number]

export interface StatusChange {
  /** Whose data the window shows; empty when nobody is signed in. */
  readonly creator: string
  /** That creator differs from the one whom this drawing saw before. */
  readonly creatorChanged: boolean
  /** There was one before. The page is loaded anew then, so this is for what outlasts it. */
  readonly creatorLeft: boolean
}
