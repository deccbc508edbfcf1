import type { Reach } from '../stream-looks/stream-look.ts'

/**
 * How far the figures of an animated collection stand out of their panel, in pixels of the canvas; see the style sheet.
 * What stands on a panel of Halloween looks for a place with room above.
 */
export const figuresReach: Readonly<Record<string, Reach>> = {
  'midnight-halloween': [0, 43, 20, 49],
  'winter-lights': [22, 11, 61, 11],
  'autumn-glow': [34, 32, 31, 41],
  'new-year': [36, 31, 29, 0],
}
