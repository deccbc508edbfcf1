/*
 * Plays fireworks and confetti on one sheet, and lays gears and stars as elements whose turning
 * and twinkling is left to CSS. Rockets, sparks, glitter and paper share one pool of particles: a
 * rocket that ends its flight bursts into sparks of its colour, and each kind has a function that
 * moves, draws and finally gives up its particles. Moments add to the pool at once, while `frame`
 * also sends up rockets from time to time. `layout` must come before the first frame with
 * particles, since it makes their images.
 */
import type { MomentProfile } from '../stream-moment.ts'
import { createParticles, type Particle, TRAIL } from './particles.ts'
import { ACROSS, amount, damping, type Scene, type SceneStage } from './scene.ts'
import { createSprite, drawCanvas, drawGear, drawSpark, type Sprite } from './sprites.ts'

const MOST = 2000
/** What rockets leave behind, and their own light. */
const EMBER = '#ffe7a3'
const SPARK = 14
/** In seconds, and units a second. */
const ROCKET_LIFE = 2.4
const FASTEST_FALL = 180

/** A place left of the middle counts from the left edge, a negative one from the right. Speeds are in radians a second. */
const GEARS = [
  { x: 150, y: 150, radius: 110, teeth: 22, speed: 0.12 },
  { x: 300, y: 250, radius: 68, teeth: 14, speed: -0.19 },
  { x: -160, y: 140, radius: 96, teeth: 20, speed: -0.14 },
  { x: -300, y: 58, radius: 56, teeth: 12, speed: 0.24 },
]
const STARS = 40
const STAR = 14

/** How much a moment sets off. */
const moments: Readonly<Record<MomentProfile, { share: (size: number) => number; rockets: number }>> = {
  follow: { share: () => 0.45, rockets: 0 },
  sub: { share: () => 1, rockets: 2 },
  gift: { share: (size) => 0.7 + 0.3 * size, rockets: 2 },
  raid: { share: () => 1.6, rockets: 4 },
  goal: { share: () => 1.2, rockets: 2 },
}

const { random, sin, cos, round, min, max, ceil, abs, PI } = Math

/** Fireworks over turning clockwork; what happens on the stream throws confetti and sets off rockets. */
export function createNewYear(stage: SceneStage): Scene {
  const { options, level } = stage
  const { controls, primary, secondary } = options
  const fireworks = amount(controls, 'fireworks')
  const confetti = amount(controls, 'confetti')
  // Rockets choose among these by a number from 0 to 4, so there must be five.
  const sparkColours = [EMBER, '#ff8fb1', primary ?? '#9fd8ff', '#c9a6ff', secondary ?? '#e9c46a']
  const paperColours = ['#e9c46a', '#fff2c4', '#d9a54a', '#ffffff', '#c8913a', secondary ?? '#f7e3a3']
  const particles = createParticles(MOST)
  const gears: HTMLElement[] = []
  const stars: HTMLElement[] = []
  let sparks: Sprite[] = []
  let glitter: Sprite | undefined
  let nextRocket = 0.8

  const sheet = stage.addSheet()

  // The `height` is the line at which the rocket bursts, measured from the top. Its particle
  // carries the number of sparks in `size`, and its `vy` counts upward, unlike that of the other
  // kinds. On a stage 1080 high, a height of 300 makes a way of 800 and a speed of 1024.
  function launch(x: number, height: number, colour: number, count: number): void {
    const rocket = particles.add('rocket', x, stage.height + 20)
    if (!rocket) return
    // Fast enough to get there before the air has slowed it down: a damped flight goes about this far.
    const way = stage.height + 20 - height
    rocket.vy = way * 1.28
    rocket.drag = 0.985
    rocket.height = height
    rocket.sprite = colour
    rocket.span = ROCKET_LIFE
    rocket.size = count
  }

  function burst({ x, y, sprite, size: count }: Particle): void {
    for (let place = 0; place < count; place += 1) {
      const spark = particles.add('spark', x, y)
      if (!spark) return
      // Evenly around the circle, a little shaken. Every other spark is 15% faster, so that two
      // rings open, one within the other.
      const angle = (2 * PI * place) / count + 0.1 * random()
      const speed = (240 + 120 * random()) * (place % 2 ? 1.15 : 1)
      spark.vx = cos(angle) * speed
      spark.vy = sin(angle) * speed
      spark.span = 1.3 + 0.7 * random()
      spark.sprite = sprite
    }
    // A level without trails gets no glitter either. With them, a burst of 60 sparks adds 18
    // pieces.
    for (let place = 0; level.trails && place < ceil(0.3 * count); place += 1) {
      const piece = particles.add('glitter', x, y)
      if (!piece) return
      piece.vx = (random() - 0.5) * 240
      piece.vy = (random() - 0.5) * 240
      piece.span = 1.8 + random()
      piece.phase = random() * 2 * PI
    }
  }

  function throwConfetti(count: number): void {
    for (let place = 0; place < count; place += 1) {
      const piece = particles.add('confetti', ACROSS / 2 + (random() - 0.5) * 700, 150 + (random() - 0.5) * 80)
      if (!piece) return
      piece.vx = (random() - 0.5) * 900
      piece.vy = -(300 + 500 * random())
      piece.span = 4 + 2 * random()
      piece.size = 8 + 10 * random()
      // Here the height of the paper itself, not a goal as with rockets.
      piece.height = 4 + 6 * random()
      piece.turn = random() * 2 * PI
      piece.spin = (random() - 0.5) * 12
      piece.phase = random() * 2 * PI
      piece.sprite = place % paperColours.length
    }
  }

  // Gravity is added after the damping, and the piece moves with the new speed. Rockets and
  // confetti don't come through here, as they have their own rules of flight.
  function slow(piece: Particle, drag: number, step: number, gravity = 0): void {
    const left = damping(drag, step)
    piece.vx *= left
    piece.vy = piece.vy * left + gravity * step
    piece.x += piece.vx * step
    piece.y += piece.vy * step
  }

  function drawTrail(context: CanvasRenderingContext2D, spark: Particle, moves: boolean, strength: number): void {
    const { trail } = spark
    // Points lie in pairs of x and y, the newest first; shifting by two numbers makes room and
    // drops the oldest. A frame without a step must not add one, or the trail would fill with the
    // same point.
    if (moves) {
      trail.copyWithin(2, 0)
      trail[0] = spark.x
      trail[1] = spark.y
      spark.trailed = min(TRAIL, spark.trailed + 1)
    }
    if (spark.trailed < 2) return
    context.globalAlpha = 0.45 * strength
    context.strokeStyle = sparkColours[spark.sprite]!
    context.lineWidth = 2
    context.beginPath()
    // On an empty path, the first `lineTo` only sets the starting point.
    for (let place = 0; place < spark.trailed; place += 1) context.lineTo(trail[place * 2]!, trail[place * 2 + 1]!)
    context.stroke()
  }

  type Draw = (context: CanvasRenderingContext2D, piece: Particle, step: number, time: number) => boolean

  /** Each moves what it draws, and answers whether it is still there. */
  const lights: Partial<Record<Particle['kind'], Draw>> = {
    rocket(context, rocket, step) {
      rocket.life += step
      rocket.y -= rocket.vy * step
      rocket.vy *= damping(rocket.drag, step)
      context.globalAlpha = 0.9
      context.drawImage(sparks[0]!, rocket.x - SPARK / 2, rocket.y - SPARK / 2, SPARK, SPARK)
      // Bursts at its height, or wherever it is once its span is over.
      if (rocket.y > rocket.height && rocket.life < rocket.span) return true
      burst(rocket)
      return false
    },
    spark(context, spark, step) {
      spark.life += step
      if (spark.life > spark.span) return false
      slow(spark, 0.975, step, 90)
      // Falls faster than evenly at first: halfway through its life, a spark is down to about
      // 0.38.
      const strength = (1 - spark.life / spark.span) ** 1.4
      if (level.trails) drawTrail(context, spark, step > 0, strength)
      // Has to be set after the trail, which leaves its own alpha behind.
      context.globalAlpha = strength
      context.drawImage(sparks[spark.sprite]!, spark.x - 10, spark.y - 10, 20, 20)
      return true
    },
    glitter(context, piece, step, time) {
      piece.life += step
      if (piece.life > piece.span) return false
      slow(piece, 0.96, step, 40)
      context.globalAlpha = (1 - piece.life / piece.span) * (0.5 + 0.5 * sin(20 * time + piece.phase))
      context.drawImage(glitter!, piece.x - 4, piece.y - 4, 8, 8)
      return true
    },
  }

  const paper: Partial<Record<Particle['kind'], Draw>> = {
    confetti(context, piece, step, time) {
      piece.life += step
      if (piece.life > piece.span || piece.y > stage.height + 40) return false
      // Only the fall is capped, not the way up. Without regard to anything else, a piece thrown
      // at -300 falls at full speed after about 1.14 seconds.
      piece.vy = min(FASTEST_FALL, piece.vy + 420 * step)
      piece.vx *= damping(0.985, step)
      piece.x += (piece.vx + 30 * sin(3 * time + piece.phase)) * step
      piece.y += piece.vy * step
      piece.turn += piece.spin * step
      const { pixels } = stage
      const across = cos(piece.turn) * pixels
      const along = sin(piece.turn) * pixels
      const flip = cos(8 * time + piece.phase)
      // This replaces the whole matrix, so the pixels of the stage have to be worked in. `flip`
      // squeezes the paper along its height from 1 to -1, which looks like tumbling; at 0 it is
      // seen edge-on.
      context.setTransform(across, along, -along * flip, across * flip, piece.x * pixels, piece.y * pixels)
      context.globalAlpha = min(1, piece.span - piece.life)
      context.fillStyle = paperColours[piece.sprite]!
      context.fillRect(-piece.size / 2, -piece.height / 2, piece.size, piece.height)
      return true
    },
  }

  // Kinds that the table lacks are passed over and stay in the pool for the other pass.
  function draw(kinds: typeof lights, step: number, time: number): void {
    for (let place = particles.count - 1; place >= 0; place -= 1) {
      const piece = particles.at(place)
      const drawPiece = kinds[piece.kind]
      if (drawPiece && !drawPiece(sheet.context, piece, step, time)) particles.remove(place)
    }
  }

  function serveRockets(step: number): void {
    nextRocket -= step
    // In a scene that doesn't move, a picture of a moment is played through `frame` too; it should
    // show that moment's rockets alone.
    if (fireworks <= 0 || !stage.moving || nextRocket > 0) return
    launch(250 + random() * (ACROSS - 500), 180 + 240 * random(), Math.floor(random() * 5), round(60 * level.scale))
    // At a setting of 50 and a gap of 1, the next one follows after 1.6 to 3.8 seconds, at 100
    // after half of that. The floor of 5 keeps low settings from waiting ever longer.
    nextRocket = ((1.6 + 2.2 * random()) * level.gap * 50) / max(5, fireworks)
  }

  // Takes the middle in units of the scene and writes the corner in pixels of the page. The gear
  // at -160 with a size of 231 gets a left edge of 1644.5 units, which is 822.25px at a unit of
  // 0.5.
  function place(piece: HTMLElement, x: number, y: number, size: number): void {
    const { unit } = stage
    Object.assign(piece.style, {
      left: `${((x < 0 ? ACROSS + x : x) - size / 2) * unit}px`,
      top: `${(y - size / 2) * unit}px`,
      width: `${size * unit}px`,
      height: `${size * unit}px`,
    })
  }

  function layGears(): void {
    // Gears are drawn for one pixel density, so each layout replaces them; `splice` empties the
    // list while handing out the old ones.
    for (const gear of gears.splice(0)) gear.remove()
    for (const { x, y, radius, teeth, speed } of GEARS) {
      const size = ceil(2.4 * radius)
      const gear = drawCanvas(size, size, stage.pixels, drawGear(radius, teeth, size))
      gear.className = speed < 0 ? 'qivGear ccw' : 'qivGear'
      // The time of one full turn: 0.12 radians a second takes 52.4s. The direction is in the
      // class alone.
      gear.style.animationDuration = `${((2 * PI) / abs(speed)).toFixed(1)}s`
      place(gear, x, y, size)
      stage.addPiece(gear)
      gears.push(gear)
    }
  }

  function layStars(): void {
    for (let number = 0; number < STARS; number += 1) {
      // Stars are kept and only placed anew, so their animations run on. Their places come from
      // the number, not from chance, and so stay the same in each layout: star 5 stands at 65,
      // 295.
      const star = stars[number] ?? document.createElement('i')
      if (!stars[number]) {
        star.className = 'qivStar'
        star.style.animationDuration = `${(1.2 + 0.35 * (number % 7)).toFixed(2)}s`
        star.style.animationDelay = `${(-0.4 * (number % 5)).toFixed(1)}s`
        stage.addPiece(star)
        stars.push(star)
      }
      place(star, (397 * number) % ACROSS, (211 * number) % 380, STAR)
    }
  }

  return {
    layout() {
      const spark = (colour: string) =>
        createSprite(SPARK * 2, SPARK * 2, max(1, stage.pixels), drawSpark(colour, SPARK))
      sparks = sparkColours.map(spark)
      glitter = spark('#ffffff')
      if (controls.gears === true) layGears()
      if (controls.stars === true) layStars()
    },
    drawStill() {},
    react(_, profile, size) {
      const { share, rockets } = moments[profile]
      // The cap is just what a gift of size 3 reaches. With confetti at 100 and a scale of 1, that
      // makes 832 pieces, against 520 for size 1.
      throwConfetti(round(((520 * confetti) / 100) * level.scale * min(1.6, share(size))))
      if (fireworks <= 0) return
      for (let number = 0; number < rockets; number += 1) {
        // Four rockets rise at 0.2, 0.4, 0.6 and 0.8 of the width, two at 0.25 and 0.75.
        const across = rockets === 4 ? 0.2 + 0.2 * number : 0.25 + 0.5 * number
        launch(across * ACROSS, 300 + 50 * (number % 2), (3 * number) % 5, round(70 * level.scale))
      }
    },
    frame(time, step) {
      serveRockets(step)
      // Must come before the early return: with nothing left to draw, it still clears the last
      // picture and hides the canvas.
      sheet.begin(particles.count > 0)
      if (particles.count === 0) return
      const { context } = sheet
      // Lights add up where they overlap; paper covers what is behind it, so it needs a pass of
      // its own afterwards.
      context.globalCompositeOperation = 'lighter'
      draw(lights, step, time)
      context.globalCompositeOperation = 'source-over'
      draw(paper, step, time)
      // Confetti leaves its own matrix behind, and the next frame would clear and draw through it.
      context.setTransform(stage.pixels, 0, 0, stage.pixels, 0, 0)
    },
  }
}
