/*
 * Keeps a fixed number of flakes falling and draws them on a sheet of their own. `layout` hands
 * over the pictures and fills the scene up to `wanted`; after that `draw` moves and paints the
 * flakes, and one that has left starts again above the top, so the count stays. One random depth
 * decides a flake's speed, size, alpha and picture together.
 */
import { createParticles, type Particle } from './particles.ts'
import { ACROSS, amount, type SceneStage } from './scene.ts'
import { createSprite, drawFlake, type Sprite } from './sprites.ts'

const MOST_SNOW = 700
/** From far to near. */
const FLAKES = [
  { size: 8, edge: 0.5 },
  { size: 16, edge: 0.3 },
  { size: 28, edge: 0.1 },
]

const { random, sin, round, min, max, PI } = Math

/** How many flakes an amount of snow from 0 to 100 asks for. */
export function snowflakes(snow: number): number {
  // The power keeps low amounts sparse: 50 gives 0.33 * 700, or 231 flakes, instead of 350.
  return round((snow / 100) ** 1.6 * MOST_SNOW)
}

export function createFlakes(pixels: number): Sprite[] {
  return FLAKES.map(({ size, edge }) => createSprite(size, size, max(1, pixels), drawFlake(size, edge)))
}

export interface Snowfall {
  layout(flakes: readonly Sprite[]): void
  /** `gust`: how hard a storm blows, from 0 to 1. */
  draw(step: number, gust: number): void
}

/** Snow that falls behind everything else. */
export function createSnowfall(stage: SceneStage): Snowfall {
  const { level } = stage
  const { controls } = stage.options
  const snow = amount(controls, 'snow')
  const wind = amount(controls, 'wind')
  const fall = 0.4 + (1.2 * amount(controls, 'speed', 50)) / 100
  const flakeSize = min(0.5 + amount(controls, 'flake', 50) / 100, level.largestFlake)
  const wanted = min(snowflakes(snow), level.mostSnow)
  const falling = createParticles(MOST_SNOW)
  const sheet = stage.addSheet()
  let flakes: readonly Sprite[] = []

  // `add` stands in a default value, so it runs only when no flake is passed; a flake that starts
  // again takes no new place.
  function makeFlake(anywhere: boolean, flake = falling.add('snow', 0, 0)): boolean {
    if (!flake) return false
    // A power above 1 pushes depths towards 0, so more flakes are far than near. It sinks from 1.8
    // to 1.3 as snow rises to 100.
    const depth = random() ** (1.8 - snow / 200)
    const near = depth > 0.85
    const mid = depth > 0.45
    flake.x = random() * ACROSS
    flake.y = anywhere ? random() * stage.height : -40
    flake.depth = depth
    flake.vy = (18 + 70 * depth) * (0.85 + 0.3 * random())
    flake.phase = random() * 2 * PI
    flake.spin = 8 + 26 * depth
    flake.size = near ? 18 + 14 * random() : mid ? 7 + 8 * depth + 3 * random() : 3 + 6 * depth + 1.5 * random()
    // `mid` is true for near flakes too, so at a scale of 0.45 both shrink to about 0.75.
    flake.size *= flakeSize * (mid ? 0.55 + 0.45 * level.scale : 1)
    flake.alpha = near ? 0.22 + 0.14 * random() : mid ? 0.62 + 0.3 * depth : 0.32 + 0.6 * depth
    flake.sprite = near ? 2 : mid ? 1 : 0
    return true
  }

  function moveSnow(flake: Particle, step: number, gust: number): void {
    flake.y += fall * (1 + 0.9 * gust) * flake.vy * step
    flake.phase += (0.6 + flake.depth) * step
    flake.x += (sin(flake.phase) * flake.spin + 0.8 * wind + 520 * gust * (0.4 + flake.depth)) * step
    if (flake.y > stage.height + 40 || flake.x > ACROSS + 40) makeFlake(false, flake)
  }

  function draw(step: number, gust: number): void {
    sheet.begin(falling.count > 0)
    const { context } = sheet
    for (let place = falling.count - 1; place >= 0; place -= 1) {
      const flake = falling.at(place)
      if (step > 0) moveSnow(flake, step, gust)
      const { size } = flake
      context.globalAlpha = flake.alpha
      context.drawImage(flakes[flake.sprite]!, flake.x - size / 2, flake.y - size / 2, size, size)
    }
  }

  return {
    draw,
    layout(sprites) {
      // On a later layout the flakes stay where they are and only their pictures change, since
      // `wanted` is already reached.
      flakes = sprites
      while (falling.count < wanted && makeFlake(true));
    },
  }
}
