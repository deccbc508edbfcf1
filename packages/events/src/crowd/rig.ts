import type { CrowdReaction } from './tavrin-looks.ts'

export type Eyes = 'open' | 'happy' | 'closed'

/** How a figure holds itself in one frame. Angles are in degrees. */
export interface Stance {
  eyes: Eyes
  /** Down from where it usually is. */
  body: number
  head: number
  tilt: number
  lean: number
  /** How far the arms are raised, left and right. */
  arms: readonly [number, number]
  /** How far forward the feet are, and how high. */
  steps: readonly [number, number]
  lifts: readonly [number, number]
  /** What hangs or stands on the head follows a frame late. */
  follow: number
  /** How far the face looks ahead. */
  ahead: number
  sits: boolean
}

const still: Stance = {
  eyes: 'open',
  body: 0,
  head: 0,
  tilt: 0,
  lean: 0,
  arms: [14, 14],
  steps: [0, 0],
  lifts: [0, 0],
  follow: 0,
  ahead: 0,
  sits: false,
}

const frames = (common: Partial<Stance>, ...each: Partial<Stance>[]): Stance[] =>
  each.map((one) => ({ ...still, ...common, ...one }))

/** Contact, passing, the other contact, the other passing: the figure sinks where a foot comes down. */
export const walk = frames(
  { ahead: 5 },
  { body: 2.5, head: 1, steps: [9, -9], arms: [-22, 42], lean: 0, follow: -5 },
  { body: -1, head: -1, lifts: [0, 7], arms: [6, 16], lean: -3, follow: 4 },
  { body: 2.5, head: 1, steps: [-9, 9], arms: [42, -22], lean: 0, follow: 5 },
  { body: -1, head: -1, lifts: [7, 0], arms: [16, 6], lean: 3, follow: -4 },
)

export type Pose = 'idle' | 'wave' | 'bow' | 'dance' | 'cheer' | 'sit' | 'sleep'

export const poses: Readonly<Record<Pose, readonly Stance[]>> = {
  // The second one is a blink.
  idle: frames({}, {}, { eyes: 'closed' }),
  wave: frames(
    { eyes: 'happy' },
    { lean: -2, tilt: -3, arms: [16, 122], follow: -2 },
    { lean: -3, tilt: -4, arms: [20, 146], follow: -4 },
    { lean: -2, tilt: -3, arms: [18, 122], follow: 3 },
    { lean: -1, tilt: -2, arms: [16, 108], follow: 4 },
  ),
  bow: frames(
    {},
    { arms: [10, 10] },
    { body: 2, head: 5, arms: [30, 30], eyes: 'closed' },
    { body: 4, head: 15, arms: [44, 44], eyes: 'closed', follow: 8 },
    { body: 3, head: 11, arms: [36, 36], eyes: 'closed', follow: 3 },
  ),
  dance: frames(
    { eyes: 'happy' },
    { lean: -7, tilt: 6, body: 2, arms: [40, 136], lifts: [6, 0], follow: 6 },
    { body: -2, head: -1, arms: [72, 72], follow: -3 },
    { lean: 7, tilt: -6, body: 2, arms: [136, 40], lifts: [0, 6], follow: -6 },
    { body: -2, head: -1, arms: [72, 72], follow: 3 },
  ),
  cheer: frames(
    { eyes: 'happy' },
    { body: 4, head: 2, arms: [70, 70], follow: 4 },
    { body: -1, head: -2, arms: [136, 136], lifts: [3, 3], follow: -6 },
    { body: -1, head: -2, arms: [148, 148], lifts: [5, 5], follow: -3 },
    { body: 1, arms: [130, 130], follow: 5 },
  ),
  sit: frames({ sits: true, arms: [24, 24] }, {}, { eyes: 'closed' }),
  sleep: frames(
    { sits: true, eyes: 'closed', tilt: 9, arms: [20, 20] },
    { head: 1 },
    { head: 2, follow: 2 },
    { head: 3, follow: 3 },
    { head: 2, follow: 1 },
  ),
}

export const poseOf: Readonly<Record<CrowdReaction, Pose>> = {
  idle: 'idle',
  hi: 'wave',
  wave: 'wave',
  bow: 'bow',
  dance: 'dance',
  celebrate: 'cheer',
  sit: 'sit',
  sleep: 'sleep',
}
