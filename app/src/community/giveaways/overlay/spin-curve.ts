/** How much of a spin's time it takes to get going. */
const PUSH = 0.09
/** How strongly the wheel slows down; the higher, the longer it creeps before it rests. */
const FRICTION = 1.7

const GLIDE = (1 - PUSH) / (FRICTION + 1)
const FASTEST = 1 / (PUSH / 2 + GLIDE)

/** How far a wheel has turned at a moment of its spin, both from 0 to 1: pushed once, then left to itself. */
export function spun(moment: number): number {
  if (moment <= 0) return 0
  if (moment >= 1) return 1
  if (moment < PUSH) return (FASTEST * moment ** 2) / (2 * PUSH)
  return 1 - FASTEST * GLIDE * ((1 - moment) / (1 - PUSH)) ** (FRICTION + 1)
}

const STEPS = 120

/** The same for the browser, which then turns the wheel without any of our code. */
export function spinFrames(from: number, to: number): Keyframe[] {
  return Array.from({ length: STEPS + 1 }, (_, step) => ({
    transform: `rotate(${(from + (to - from) * spun(step / STEPS)).toFixed(3)}deg)`,
  }))
}
