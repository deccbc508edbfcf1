import type { MomentProfile } from '../stream-moment.ts'

/** Amounts from 0 to 100, where 0 is off, and parts that are there or not. */
export type SceneControls = Readonly<Record<string, number | boolean | undefined>>

export interface SeasonalSceneOptions {
  /** "winter-lights" or "new-year"; nothing else has a scene. */
  collection: string
  enabled?: boolean
  level: SeasonalLevel
  motion: boolean
  primary?: string
  secondary?: string
  controls: SceneControls
  /** "steady", "sparkle", or the usual gentle one. */
  twinkle?: string
}

export type SeasonalLevel = 'light' | 'balanced' | 'full'

/** What a scene may cost. */
export interface SeasonalLevelSettings {
  /** Pixels drawn for each pixel of the page, along one side. */
  res: number
  /** The shortest time between two frames, in seconds. */
  frame: number
  /** How much of each burst is drawn. */
  scale: number
  /** Bulbs at rest shine into their surroundings. */
  glow: boolean
  /** How long lights at rest stay as they are, in seconds. */
  lights: number
  /** Sparks draw a line behind them. */
  trails: boolean
  /** How much longer than usual the pauses between fireworks are. */
  gap: number
  mostSnow: number
  largestFlake: number
}

export const seasonalLevelSettings: Readonly<Record<SeasonalLevel, SeasonalLevelSettings>> = {
  light: {
    ...{ res: 0.5, frame: 0.032, scale: 0.45, glow: false, lights: 0.1, trails: false, gap: 1.6 },
    ...{ mostSnow: 120, largestFlake: 1 },
  },
  balanced: {
    ...{ res: 0.75, frame: 0.015, scale: 0.8, glow: true, lights: 0.066, trails: true, gap: 1.2 },
    ...{ mostSnow: 320, largestFlake: 1.25 },
  },
  full: {
    ...{ res: 1, frame: 0, scale: 1, glow: true, lights: 0, trails: true, gap: 1 },
    ...{ mostSnow: 700, largestFlake: 1.5 },
  },
}

/** Scenes are drawn in units of their own: so many across, whatever the page's size. */
export const ACROSS = 1920

/** A canvas that is cleared, and seen, only while something is on it. */
export interface Sheet {
  readonly canvas: HTMLCanvasElement
  readonly context: CanvasRenderingContext2D
  /** Clears what was drawn. Without anything to draw it hides as well. */
  begin(draws: boolean): void
}

/** What a scene draws on. */
export interface SceneStage {
  readonly options: SeasonalSceneOptions
  readonly level: SeasonalLevelSettings
  /** In units. */
  readonly height: number
  /** Pixels of the page, and drawn pixels, for each unit. */
  readonly unit: number
  readonly pixels: number
  /** Where bursts come from: the middle as a share of the scene, and how wide it is. */
  readonly origin: Readonly<SceneOrigin>
  /** Whether the scene moves now. */
  readonly moving: boolean
  /** Lies over what the scene has so far, at the top where a height in units is given. */
  addSheet(height?: number): Sheet
  /** The same for an element, which the page itself moves. */
  addPiece(element: HTMLElement): void
}

export interface SceneOrigin {
  x: number
  y: number
  w: number
}

export interface Scene {
  /** The size is known, or another one. */
  layout(): void
  /** What never moves; drawn once for each size. */
  drawStill(context: CanvasRenderingContext2D): void
  /** Times are in seconds; sizes go from 1 to 3. */
  react(time: number, profile: MomentProfile, size: number): void
  /** Without a step it draws what is there. */
  frame(time: number, step: number): void
}

export function amount(controls: SceneControls, name: string, usual = 0): number {
  const value = controls[name]
  return typeof value === 'number' ? value : usual
}

/** How much of a speed is left after `step` seconds, when `drag` of it is after a sixtieth. */
export function damping(drag: number, step: number): number {
  return drag ** (step * 60)
}
