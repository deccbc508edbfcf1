/** Whatever flies through a scene. All of it has one shape and is used again, so that a frame makes nothing new. */
export interface Particle {
  kind: 'snow' | 'flake' | 'glint' | 'rocket' | 'spark' | 'glitter' | 'confetti'
  x: number
  y: number
  vx: number
  vy: number
  /** In seconds: how long it has lived, how long it will, and how long it waits before. */
  life: number
  span: number
  delay: number
  gravity: number
  /** What is left of its speed after a sixtieth of a second. */
  drag: number
  size: number
  height: number
  alpha: number
  depth: number
  /** In radians. */
  phase: number
  turn: number
  spin: number
  /** Which of the scene's pictures or colours it has. */
  sprite: number
  /** Its last places, and how many there are. */
  trail: Float32Array
  trailed: number
}

/** Places that a spark remembers. */
export const TRAIL = 5

const blank = (): Particle => ({
  kind: 'snow',
  ...{ x: 0, y: 0, vx: 0, vy: 0, life: 0, span: 0, delay: 0, gravity: 0, drag: 1, size: 0, height: 0 },
  ...{ alpha: 1, depth: 0, phase: 0, turn: 0, spin: 0, sprite: 0, trailed: 0 },
  trail: new Float32Array(TRAIL * 2),
})

export interface Particles {
  readonly count: number
  at(place: number): Particle
  /** Nothing when there are as many as may be: then stop adding. */
  add(kind: Particle['kind'], x: number, y: number): Particle | undefined
  /** The last one takes its place, so go through them from the end. */
  remove(place: number): void
}

export function createParticles(most: number): Particles {
  const all: Particle[] = []
  let count = 0
  return {
    get count() {
      return count
    },
    at: (place) => all[place]!,
    add(kind, x, y) {
      if (count >= most) return undefined
      const particle = all[count] ?? blank()
      all[count] = particle
      count += 1
      Object.assign(particle, { kind, x, y, life: 0, delay: 0, trailed: 0 })
      return particle
    },
    remove(place) {
      count -= 1
      const gone = all[place]!
      all[place] = all[count]!
      all[count] = gone
    },
  }
}
