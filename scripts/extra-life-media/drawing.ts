/** What the clips of the Extra Life look have in common. All of it is our own drawing: nothing here is anybody's mark. */

export const teal = '#1f7f99'
export const deep = '#145568'
export const night = '#0d2f3d'
export const mist = '#dff1f5'
export const coral = '#e5566d'
export const gold = '#f2c14e'

/** A moving picture: what it shows at a time, in seconds. */
export type Draw = (seconds: number) => string

/** A heart of about 100 units across, around the origin. */
export const heart = 'M0 42C-30 20 -52 0 -50 -22C-48 -46 -14 -52 0 -26C14 -52 48 -46 50 -22C52 0 30 20 0 42Z'

export function at(x: number, y: number, content: string, scale = 1, turn = 0): string {
  return `<g transform="translate(${x.toFixed(2)} ${y.toFixed(2)}) rotate(${turn.toFixed(2)}) scale(${scale.toFixed(4)})">${content}</g>`
}

export function svg(width: number, height: number, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`
}

/** How far a movement has come that runs from one time to another, from 0 to 1. */
export function between(from: number, to: number, seconds: number): number {
  return Math.min(1, Math.max(0, (seconds - from) / (to - from)))
}

export const easeOut = (share: number) => 1 - (1 - share) ** 3

/** A little too far, and back. */
export function overshoot(share: number): number {
  const left = share - 1
  return share === 0 ? 0 : 1 + 2.7 * left ** 3 + 1.7 * left ** 2
}

/** Two quick beats, once in each period. */
export function beat(seconds: number, period: number): number {
  const place = ((seconds % period) + period) % period
  const bump = (centre: number, width: number) => Math.exp(-(((place - centre) / width) ** 2))
  return bump(period * 0.15, 0.07) + 0.6 * bump(period * 0.15 + 0.22, 0.08)
}

/** A line that is calm but for its beats, each around one of the given places. */
export function heartLine(from: number, to: number, y: number, beats: readonly number[], height: number): string {
  const steps = beats.map(
    (x) =>
      `H${x - 60}l14 ${-height * 0.22} 14 ${height * 0.22}h10l10 ${height * 0.2} 16 ${-height * 1.2} 18 ${height * 1.45} 12 ${-height * 0.45}h12l14 ${-height * 0.3} 14 ${height * 0.3}`,
  )
  return `M${from} ${y}${steps.join('')}H${to}`
}
