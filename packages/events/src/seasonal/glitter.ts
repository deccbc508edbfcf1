/*
 * Throws flakes and glints over a scene and plays them until they fade. A burst only fills the
 * shared pool of particles; each draw then moves every one of them by the step, removes what is
 * over and paints the rest on one sheet. The images come from `layout`, which has to run before
 * anything thrown is drawn and again when the size of the stage changes.
 */
import type { MomentProfile } from '../stream-moment.ts'
import { createParticles, type Particle } from './particles.ts'
import { ACROSS, amount, damping, type SceneStage } from './scene.ts'
import { createSprite, drawGlint, GLINT, type Sprite } from './sprites.ts'

const MOST_THROWN = 1300
const GLINTS = ['#fff4d6', '#ffd98a', '#e9f4ff']

const { random, sin, cos, round, min, max, PI } = Math

export interface Glitter {
  layout(flakes: readonly Sprite[]): void
  burst(profile: MomentProfile, size: number): void
  draw(step: number): void
}

/** What moments throw over the scene: snow and sparks. */
export function createGlitter(stage: SceneStage): Glitter {
  const thrown = createParticles(MOST_THROWN)
  const sheet = stage.addSheet()
  // Settled once, when the scene is created. A setting of 50 gives just the scale of the level;
  // 100 doubles it.
  const strength = (amount(stage.options.controls, 'burst') / 50) * stage.level.scale
  let flakes: readonly Sprite[] = []
  let glints: readonly Sprite[] = []

  /** Answers whether it is still there. */
  function moveThrown(piece: Particle, step: number): boolean {
    if (piece.delay > 0) {
      piece.delay -= step
      return true
    }
    piece.life += step
    // There is no such check on the left, because the flakes of a raid start beyond that edge.
    if (piece.life > piece.span || piece.x > ACROSS + 80) return false
    const left = damping(piece.drag, step)
    piece.vy = (piece.vy + piece.gravity * step) * left
    piece.vx *= left
    piece.x += piece.vx * step
    piece.y += piece.vy * step
    return true
  }

  function draw(step: number): void {
    sheet.begin(thrown.count > 0)
    const { context } = sheet
    // Backwards, so that removing one doesn't disturb the places still to be visited.
    for (let place = thrown.count - 1; place >= 0; place -= 1) {
      const piece = thrown.at(place)
      if (!moveThrown(piece, step)) {
        thrown.remove(place)
        continue
      }
      if (piece.delay > 0) continue
      const { kind, life, span, phase, sprite } = piece
      // Fades in over 0.12 seconds and out over the last 0.5: with a span of 2, a life of 0.06 and
      // one of 1.75 both give 0.5.
      const fade = max(0, min(1, (span - life) / 0.5, life / 0.12))
      const isGlint = kind === 'glint'
      const pulse = isGlint ? 0.55 + 0.45 * sin(14 * life + phase) : 0.8 + 0.2 * sin(9 * life + phase)
      const size = isGlint ? piece.size * (0.7 + 0.3 * pulse) : piece.size
      context.globalAlpha = fade * pulse * piece.alpha
      context.drawImage((isGlint ? glints : flakes)[sprite]!, piece.x - size / 2, piece.y - size / 2, size, size)
    }
  }

  /** From the rim of an oval over the origin, outward. */
  function throwGlitter(
    kind: 'flake' | 'glint',
    count: number,
    each: (piece: Particle, angle: number, place: number) => void,
  ): void {
    const { x, y, w } = stage.origin
    // The height that goes with the width of the origin. A `w` of 0.35 is 672 units wide and about
    // 463 high, so the oval reaches 329 units to each side and 102 up and down, around a middle
    // 162 above the origin.
    const area = (w * ACROSS * 620) / 900
    for (let place = 0; place < count; place += 1) {
      const angle = random() * 2 * PI
      const across = x * ACROSS + cos(angle) * (((w * ACROSS) / 2) * 0.92 + 20)
      const down = y * stage.height - 0.35 * area + sin(angle) * min(150, 0.22 * area)
      const piece = thrown.add(kind, across, down)
      if (!piece) return
      piece.phase = random() * 2 * PI
      piece.alpha = 1
      each(piece, angle, place)
    }
  }

  // Down is positive, so `lift` is subtracted; `flat` below 1 squashes the burst. Straight down at
  // speed 100, with 0.6 and 50, leaves a `vy` of 10.
  function fly(piece: Particle, angle: number, speed: number, flat: number, lift: number): void {
    piece.vx = cos(angle) * speed
    piece.vy = flat * sin(angle) * speed - lift
  }

  const bursts: Readonly<Record<MomentProfile, (share: number, size: number) => void>> = {
    follow(share) {
      throwGlitter('flake', round(34 * share), (piece, angle) => {
        fly(piece, angle, 40 + 150 * random(), 0.6, 50)
        Object.assign(piece, {
          gravity: 40,
          drag: 0.975,
          span: 1.5 + 0.9 * random(),
          size: 9 + 13 * random(),
          sprite: 1,
        })
        piece.alpha = 0.65 + 0.35 * random()
      })
    },
    sub(share) {
      throwGlitter('glint', round(44 * share), (piece, angle) => {
        fly(piece, angle, 70 + 220 * random(), 0.6, 30)
        Object.assign(piece, {
          gravity: 30,
          drag: 0.965,
          span: 1.4 + 0.9 * random(),
          size: 26 + 22 * random(),
          sprite: 0,
        })
      })
    },
    gift(share, size) {
      // Size raises both number and speed: at strength 1, a gift of size 3 throws 138 glints, 1.4
      // times as fast as the 46 of size 1.
      throwGlitter('glint', round(46 * size * share), (piece, angle, place) => {
        fly(piece, angle, (90 + 340 * random()) * (0.8 + 0.2 * size), 0.62, 70)
        Object.assign(piece, { gravity: 110, drag: 0.972, span: 1.5 + 1.1 * random(), size: 20 + 26 * random() })
        piece.sprite = place % GLINTS.length
      })
    },
    // The 46 cancels out against the one in `gift`, which leaves about 40 glints a share, whatever
    // size was asked for.
    goal: (share) => bursts.gift((share * 40) / 46, 1),
    raid(share) {
      const count = round(320 * share)
      for (let place = 0; place < count; place += 1) {
        const flake = thrown.add('flake', -40 - 420 * random(), random() * 0.95 * stage.height - 80)
        if (!flake) return
        // Near flakes are larger, more opaque and can be faster. Those above 0.9 take the third
        // sprite, so `layout` must be given at least three.
        const depth = 0.5 + 0.5 * random()
        flake.vx = 700 + 600 * random() * depth
        flake.vy = 70 + 170 * random()
        Object.assign(flake, {
          gravity: 20,
          drag: 0.996,
          span: 2.4 + 0.9 * random(),
          size: 9 + 22 * depth,
          alpha: depth,
        })
        flake.sprite = depth > 0.9 ? 2 : 1
        flake.phase = random() * 2 * PI
        flake.delay = 1.5 * random()
      }
    },
  }

  return {
    draw,
    burst: (profile, size) => bursts[profile](strength, size),
    layout(sprites) {
      flakes = sprites
      glints = GLINTS.map((colour) => createSprite(GLINT, GLINT, stage.pixels, drawGlint(colour)))
    },
  }
}
