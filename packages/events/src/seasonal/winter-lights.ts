import { colourChannels } from '../colour-contrast.ts'
import { shade } from '../colour-mix.ts'
import type { MomentProfile } from '../stream-moment.ts'
import { createParticles, type Particle } from './particles.ts'
import { ACROSS, amount, damping, type Scene, type SceneStage } from './scene.ts'
import {
  BULB,
  createSprite,
  drawBulb,
  drawCanvas,
  drawFlake,
  drawGlint,
  drawGlow,
  drawOrnament,
  fillRound,
  GLINT,
  type Glass,
  glassOf,
  ornamentSize,
  type Sprite,
} from './sprites.ts'

const MOST_SNOW = 700
const MOST_THROWN = 1300
const FLAKES = [
  { size: 8, edge: 0.5 },
  { size: 16, edge: 0.3 },
  { size: 28, edge: 0.1 },
]
const GLINTS = ['#fff4d6', '#ffd98a', '#e9f4ff']

/** Two wires across the top, each from one point to another. */
const STRANDS = [
  { x0: -40, y0: 30, x1: 980, y1: 46, sag: 170 },
  { x0: 940, y0: 40, x1: 1960, y1: 24, sag: 150 },
]
const BULBS_ON_STRAND = 16
/** In units: bulbs hang below their wire, and their light begins in the glass. */
const BULB_DROP = 12
const GLOW_DROP = 14
const BLOOM = 46
const HALO = 18
const HOT = 34
/** Room for the lowest bulb and its widest light. */
const LIGHTS_HEIGHT = 240
/** Blooms swell in steps of so many pixels, and the pictures of one colour take at most so many bytes. */
const SWELL_STEP = 4
const SWOLLEN_BYTES = 3_000_000

const gold: Glass = ['#fff3cc', '#d2a74c', '#86621f', '#372607']
const ice: Glass = ['#e2f3fc', '#709fc0', '#2f5676', '#0e2031']
const red: Glass = ['#eb9a98', '#9c2433', '#570f1c', '#25050b']
const emerald: Glass = ['#9ad6b2', '#1d7150', '#0b3d2a', '#03180f']

const MOMENT_COLOURS = ['#ffc21f', '#ff2a3d', '#18d860', '#2ba8ff', '#ffd21f']
const GOLDEN = 4

/** In seconds. */
const SPANS: Readonly<Record<MomentProfile, number>> = { follow: 2.6, sub: 3, gift: 3.4, goal: 3.6, raid: 4.2 }
/** Lights come to rest for as long after a moment. */
const REST = 1.2
/** The end of a moment fades. */
const FADE = 0.6

/** The full colour of its hue: a bulb shines in what a design only hints at. */
export function vivid(colour: string | undefined, usual: string): string {
  if (!colour) return usual
  const [red = 0, green = 0, blue = 0] = (colourChannels(colour) ?? []).map((channel) => channel / 255)
  const most = Math.max(red, green, blue)
  const range = most - Math.min(red, green, blue)
  if (range < 0.02) return '#ffb21f'
  const turn =
    most === red
      ? ((green - blue) / range + 6) % 6
      : most === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4
  // Saturation 1 and lightness 0.55.
  const channel = (shift: number) => {
    const place = (shift + turn * 2) % 12
    return Math.round((0.55 - 0.45 * Math.max(-1, Math.min(place - 3, 9 - place, 1))) * 255)
  }
  return `#${[0, 8, 4].map((shift) => channel(shift).toString(16).padStart(2, '0')).join('')}`
}

interface Lamp {
  bloom: Sprite
  halo: Sprite
  hot: Sprite
  glass: Sprite
  /** The bloom in larger sizes, by steps. */
  swollen: (Sprite | undefined)[]
}

interface Bulb {
  x: number
  y: number
  lamp: number
  phase: number
  speed: number
  level: number
  period: number
  offset: number
}

interface Ornament {
  x: number
  thread: number
  radius: number
  glass: Glass
  phase: number
  element?: HTMLCanvasElement
  turned: string
}

const { random, sin, cos, round, min, max, exp, abs, floor, PI } = Math
const bell = (distance: number, width: number) => exp(-(distance * distance) / (width * width))

function hangBulbs(sparkles: boolean): Bulb[] {
  return STRANDS.flatMap(({ x0, y0, x1, y1, sag }, strand) =>
    Array.from({ length: BULBS_ON_STRAND }, (_, place) => {
      const along = place / (BULBS_ON_STRAND - 1)
      return {
        x: x0 + (x1 - x0) * along,
        y: y0 + (y1 - y0) * along + 2 * sag * along * (1 - along) + BULB_DROP,
        lamp: (strand * BULBS_ON_STRAND + place) % 6,
        phase: random() * 2 * PI,
        speed: 0.35 + 0.8 * random(),
        level: 0.62 + 0.38 * random(),
        period: sparkles ? 1.4 + 1.8 * random() : 4 + 6 * random(),
        offset: 20 * random(),
      }
    }),
  )
}

/** How many flakes an amount of snow from 0 to 100 asks for. */
export function snowflakes(snow: number): number {
  return round((snow / 100) ** 1.6 * MOST_SNOW)
}

/** Snow that falls behind lights and glass balls, and answers what happens on the stream. */
export function createWinterLights(stage: SceneStage): Scene {
  const { options, level } = stage
  const { controls, primary, secondary, twinkle } = options
  const snow = amount(controls, 'snow')
  const wind = amount(controls, 'wind')
  const burst = amount(controls, 'burst')
  const fall = 0.4 + (1.2 * amount(controls, 'speed', 50)) / 100
  const flakeSize = min(0.5 + amount(controls, 'flake', 50) / 100, level.largestFlake)
  const wanted = min(snowflakes(snow), level.mostSnow)

  const colours = [
    ...[vivid(secondary, '#ffb21f'), '#ff2a3d', '#18d860', vivid(primary, '#2b7bff'), '#ffd21f', '#ff3fc4'],
    ...MOMENT_COLOURS,
  ]
  const firstMomentColour = colours.length - MOMENT_COLOURS.length
  const bulbs = hangBulbs(twinkle === 'sparkle')
  const ornaments: Ornament[] = [
    { x: 150, thread: 150, radius: 46, glass: gold, phase: 0, turned: '' },
    { x: 290, thread: 95, radius: 34, glass: primary ? glassOf(primary) : ice, phase: 1.3, turned: '' },
    { x: 1770, thread: 160, radius: 48, glass: red, phase: 0.6, turned: '' },
    { x: 1640, thread: 100, radius: 32, glass: emerald, phase: 2.1, turned: '' },
  ]

  const falling = createParticles(MOST_SNOW)
  const thrown = createParticles(MOST_THROWN)
  const back = stage.addSheet()
  const lights = controls.lights === true ? stage.addSheet(LIGHTS_HEIGHT) : undefined
  const hung = controls.ornaments === true ? ornaments : []
  const front = stage.addSheet()

  let lamps: Lamp[] = []
  let flakes: Sprite[] = []
  let glints: Sprite[] = []
  let sweep: Sprite | undefined
  let swollenBytes = 0
  let drawnAt = Number.NEGATIVE_INFINITY

  const moment = { profile: 'follow' as MomentProfile, start: Number.NEGATIVE_INFINITY, size: 1, span: 0 }
  /** What a moment does to the bulb that is being drawn. */
  const lit = { boost: 0, dim: 1, lamp: -1 }

  function makeFlake(anywhere: boolean, flake = falling.add('snow', 0, 0)): boolean {
    if (!flake) return false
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

  function drawSnow(step: number, gust: number): void {
    back.begin(falling.count > 0)
    const { context } = back
    for (let place = falling.count - 1; place >= 0; place -= 1) {
      const flake = falling.at(place)
      if (step > 0) moveSnow(flake, step, gust)
      const { size } = flake
      context.globalAlpha = flake.alpha
      context.drawImage(flakes[flake.sprite]!, flake.x - size / 2, flake.y - size / 2, size, size)
    }
  }

  /** Answers whether it is still there. */
  function moveThrown(piece: Particle, step: number): boolean {
    if (piece.delay > 0) {
      piece.delay -= step
      return true
    }
    piece.life += step
    if (piece.life > piece.span || piece.x > ACROSS + 80) return false
    const left = damping(piece.drag, step)
    piece.vy = (piece.vy + piece.gravity * step) * left
    piece.vx *= left
    piece.x += piece.vx * step
    piece.y += piece.vy * step
    return true
  }

  function drawThrown(step: number): void {
    front.begin(thrown.count > 0)
    const { context } = front
    for (let place = thrown.count - 1; place >= 0; place -= 1) {
      const piece = thrown.at(place)
      if (!moveThrown(piece, step)) {
        thrown.remove(place)
        continue
      }
      if (piece.delay > 0) continue
      const { kind, life, span, phase, sprite } = piece
      const fade = max(0, min(1, (span - life) / 0.5, life / 0.12))
      const isGlint = kind === 'glint'
      const pulse = isGlint ? 0.55 + 0.45 * sin(14 * life + phase) : 0.8 + 0.2 * sin(9 * life + phase)
      const size = isGlint ? piece.size * (0.7 + 0.3 * pulse) : piece.size
      context.globalAlpha = fade * pulse * piece.alpha
      context.drawImage((isGlint ? glints : flakes)[sprite]!, piece.x - size / 2, piece.y - size / 2, size, size)
    }
  }

  /** Notes in `lit` what the moment, `age` seconds old, does to a bulb that is so far across, from 0 to 1. */
  function light(place: number, across: number, age: number): void {
    const { profile, size, span } = moment
    lit.boost = 0
    lit.dim = 1
    lit.lamp = -1
    if (age < 0 || age > span) return
    const strength = min(1, (span - age) / FADE, age / 0.08)
    if (profile === 'follow') {
      lit.boost = 1.65 * bell(across - (-0.15 + (1.3 * age) / 1.9), 0.16) + 0.25 * exp(-1.5 * age)
    } else if (profile === 'sub') {
      const out = abs(across - 0.5)
      lit.boost = 1.8 * bell(out - 0.6 * age, 0.11) + 1.3 * bell(out - 0.6 * (age - 0.65), 0.11) + 0.9 * exp(-1.6 * age)
    } else if (profile === 'gift') {
      lit.boost = 0.45 + 0.35 * sin(9 * age + 1.7 * place) + 0.2 * size
      lit.lamp = firstMomentColour + ((place + floor(4 * age)) % 4)
    } else if (profile === 'raid') {
      const behind = (((place - 24 * age) % 5) + 5) % 5
      lit.boost = behind < 2 ? 2.2 * (1 - 0.35 * behind) : 0
      lit.dim = 1 - 0.72 * min(1, age / 0.25)
    } else {
      const reached = -0.1 + (1.2 * age) / 1.6
      lit.boost = 1.3 * bell(across - reached, 0.08)
      if (across < reached) {
        lit.boost += 0.45
        lit.lamp = firstMomentColour + GOLDEN
      }
    }
    lit.boost *= strength
    lit.dim = 1 - (1 - lit.dim) * strength
  }

  function shineOf({ period, offset }: Bulb, time: number): number {
    if (twinkle === 'steady') return 1
    const wave = 0.5 + 0.5 * sin(((time + offset) / period) * 2 * PI)
    return twinkle === 'sparkle' ? 0.15 + 0.85 * wave * wave : 0.5 + 0.5 * wave
  }

  /** The bloom in this size, unless there are too many already. */
  function bloomAt(lamp: Lamp, scale: number): Sprite | undefined {
    const step = round((BLOOM * 2 * (scale - 1) * stage.pixels) / SWELL_STEP)
    if (step <= 0) return lamp.bloom
    const known = lamp.swollen[step]
    if (known) return known
    const width = lamp.bloom.width + step * SWELL_STEP
    if (swollenBytes + width * width * 4 > SWOLLEN_BYTES) return undefined
    swollenBytes += width * width * 4
    const grown = createSprite(width, width, 1, (context) => context.drawImage(lamp.bloom, 0, 0, width, width))
    lamp.swollen[step] = grown
    return grown
  }

  function drawLights({ context }: { context: CanvasRenderingContext2D }, time: number, age: number): void {
    const { pixels, moving } = stage
    if (moment.profile === 'goal' && age >= 0 && age < moment.span && sweep) {
      context.globalAlpha = min(1, (moment.span - age) / FADE)
      const x = (-0.1 + (age / 1.6) * 1.2) * ACROSS
      context.drawImage(sweep, x - 520, 64 - 166, 1040, 332)
    }
    // Whole pixels, copied as they are.
    context.setTransform(1, 0, 0, 1, 0, 0)
    for (let place = 0; place < bulbs.length; place += 1) {
      const bulb = bulbs[place]!
      if (moving) light(place, bulb.x / ACROSS, age)
      else Object.assign(lit, { boost: 0.5, dim: 1, lamp: -1 })
      const { boost } = lit
      const flicker = moving ? 0.8 + 0.2 * sin(time * bulb.speed + bulb.phase) : 1
      const on = bulb.level * flicker * lit.dim
      const shine = moving ? max(shineOf(bulb, time), min(1, 1.5 * boost)) : 1
      const lamp = lamps[lit.lamp < 0 ? bulb.lamp : lit.lamp]!
      const x = bulb.x * pixels
      const y = bulb.y * pixels
      const middle = y + GLOW_DROP * pixels
      if (level.glow || boost > 0.05) {
        const scale = 1 + 0.7 * boost
        const bloom = bloomAt(lamp, scale)
        const width = bloom?.width ?? BLOOM * 2 * scale * pixels
        context.globalAlpha = min(1, on + 0.4 * boost) * 0.95 * shine
        context.drawImage(bloom ?? lamp.bloom, round(x - width / 2), round(middle - width / 2), width, width)
      } else {
        context.globalAlpha = min(1, on) * 0.9 * shine
        context.drawImage(lamp.halo, round(x - lamp.halo.width / 2), round(middle - lamp.halo.height / 2))
      }
      context.globalAlpha = (0.55 + 0.45 * min(1, on + boost)) * (0.3 + 0.7 * shine)
      context.drawImage(lamp.glass, round(x - 10 * pixels), round(y - 6 * pixels))
      if (boost <= 0.05) continue
      context.globalCompositeOperation = 'lighter'
      context.globalAlpha = min(1, 0.7 * boost)
      context.drawImage(lamp.hot, round(x - HOT * pixels), round(y - 20 * pixels))
      context.globalCompositeOperation = 'source-over'
    }
    context.setTransform(pixels, 0, 0, pixels, 0, 0)
  }

  function swing(time: number, age: number): void {
    const playing = age >= 0 && age < moment.span
    const extra = playing ? 0.09 * moment.size * sin(age * 5) * exp(-0.9 * age) : 0
    for (const ornament of hung) {
      const angle = stage.moving ? 0.06 * sin(0.9 * time + ornament.phase) + extra : 0
      const turned = angle.toFixed(4)
      if (turned === ornament.turned) continue
      ornament.turned = turned
      ornament.element!.style.transform = `rotate(${turned}rad)`
    }
  }

  /** From the rim of an oval over the origin, outward. */
  function throwGlitter(
    kind: 'flake' | 'glint',
    count: number,
    each: (piece: Particle, angle: number, place: number) => void,
  ): void {
    const { x, y, w } = stage.origin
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
      throwGlitter('glint', round(46 * size * share), (piece, angle, place) => {
        fly(piece, angle, (90 + 340 * random()) * (0.8 + 0.2 * size), 0.62, 70)
        Object.assign(piece, { gravity: 110, drag: 0.972, span: 1.5 + 1.1 * random(), size: 20 + 26 * random() })
        piece.sprite = place % GLINTS.length
      })
    },
    goal: (share) => bursts.gift((share * 40) / 46, 1),
    raid(share) {
      const count = round(320 * share)
      for (let place = 0; place < count; place += 1) {
        const flake = thrown.add('flake', -40 - 420 * random(), random() * 0.95 * stage.height - 80)
        if (!flake) return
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

  function drawFrost(context: CanvasRenderingContext2D): void {
    for (const x of [0, ACROSS]) {
      for (const y of [0, stage.height]) {
        fillRound(context, x, y, 520, [
          [0, 'rgb(210 240 255 / 0.2)'],
          [0.55, 'rgb(170 215 255 / 0.06)'],
          [1, 'rgb(170 215 255 / 0)'],
        ])
      }
    }
  }

  function drawWires(context: CanvasRenderingContext2D): void {
    context.strokeStyle = 'rgb(14 19 15 / 0.9)'
    context.lineWidth = 2
    for (const { x0, y0, x1, y1, sag } of STRANDS) {
      context.beginPath()
      for (let part = 0; part <= 40; part += 1) {
        const along = part / 40
        context.lineTo(x0 + (x1 - x0) * along, y0 + (y1 - y0) * along + 2 * sag * along * (1 - along))
      }
      context.stroke()
    }
  }

  function drawDrift(context: CanvasRenderingContext2D): void {
    const { height } = stage
    const top = (x: number) => height - 16 - 9 * sin(0.0093 * x + 0.4) - 6 * sin(0.027 * x + 1) - 3 * sin(0.061 * x + 2)
    context.beginPath()
    context.moveTo(0, height)
    context.lineTo(0, top(0))
    for (let x = 16; x <= ACROSS + 16; x += 16) {
      context.quadraticCurveTo(x - 16, top(x - 16), x - 8, (top(x - 16) + top(x)) / 2)
    }
    context.lineTo(ACROSS, height)
    const bank = context.createLinearGradient(0, height - 40, 0, height)
    bank.addColorStop(0, 'rgb(252 254 255 / 0.96)')
    bank.addColorStop(0.45, 'rgb(234 242 250 / 0.95)')
    bank.addColorStop(1, 'rgb(190 208 228 / 0.95)')
    context.fillStyle = bank
    context.fill()
  }

  function hang(ornament: Ornament): void {
    const { unit, pixels } = stage
    const { x, radius, thread, glass } = ornament
    const { width, height } = ornamentSize(radius, thread)
    const drawn = drawCanvas(width, height, pixels, drawOrnament(radius, thread, glass))
    Object.assign(drawn.style, {
      left: `${(x - radius - 4) * unit}px`,
      width: `${width * unit}px`,
      height: `${height * unit}px`,
      transformOrigin: '50% 0',
      willChange: 'transform',
    })
    if (ornament.element) ornament.element.replaceWith(drawn)
    else stage.addPiece(drawn)
    ornament.element = drawn
    ornament.turned = ''
  }

  return {
    layout() {
      const { pixels } = stage
      flakes = FLAKES.map(({ size, edge }) => createSprite(size, size, max(1, pixels), drawFlake(size, edge)))
      glints = GLINTS.map((colour) => createSprite(GLINT, GLINT, pixels, drawGlint(colour)))
      swollenBytes = 0
      drawnAt = Number.NEGATIVE_INFINITY
      lamps = lights
        ? colours.map((colour) => ({
            bloom: createSprite(BLOOM * 2, BLOOM * 2, pixels, drawGlow(colour, BLOOM)),
            halo: createSprite(HALO * 2, HALO * 2, pixels, drawGlow(colour, HALO)),
            hot: createSprite(HOT * 2, HOT * 2, pixels, drawGlow(shade(colour, 0.35), HOT)),
            glass: createSprite(BULB.width, BULB.height, pixels, drawBulb(colour)),
            swollen: [],
          }))
        : []
      sweep = createSprite(1040, 332, 0.25, (context) => {
        context.scale(1, 332 / 1040)
        fillRound(context, 520, 520, 520, [
          [0, 'rgb(255 214 140 / 0.32)'],
          [0.6, 'rgb(255 214 140 / 0.12)'],
          [1, 'rgb(255 214 140 / 0)'],
        ])
      })
      for (const ornament of hung) hang(ornament)
      while (falling.count < wanted && makeFlake(true));
    },
    drawStill(context) {
      if (controls.frost === true) drawFrost(context)
      if (lights) drawWires(context)
      if (controls.drift === true) drawDrift(context)
    },
    react(time, profile, size) {
      Object.assign(moment, { profile, start: time, size, span: SPANS[profile] })
      bursts[profile]((burst / 50) * level.scale, size)
    },
    frame(time, step) {
      const age = time - moment.start
      const gust = moment.profile === 'raid' && age < moment.span ? sin((age / moment.span) * PI) : 0
      drawSnow(step, gust)
      drawThrown(step)
      const playing = age < moment.span + REST
      if (step > 0 && !playing && time - drawnAt < level.lights) return
      drawnAt = time
      if (lights) {
        lights.begin(true)
        drawLights(lights, time, age)
      }
      swing(time, age)
    },
  }
}
