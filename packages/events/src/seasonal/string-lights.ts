/*
 * Draws 32 bulbs on two wires and lets a stream moment run through them. `layout` must come first,
 * as it makes the pictures that `draw` looks up by colour number; `drawWires` needs none of them
 * and paints on the context it is given. For each bulb `draw` lets `light` fill the shared `lit`,
 * then lays a bloom or halo, the glass and sometimes a hot light over one another. While the scene
 * moves, an age outside the moment's span leaves the bulbs to their own twinkle.
 */
import { colourChannels } from '../colour-contrast.ts'
import { shade } from '../colour-mix.ts'
import type { MomentProfile } from '../stream-moment.ts'
import { ACROSS, type SceneStage } from './scene.ts'
import { BULB, createSprite, drawBulb, drawGlow, fillRound, type Sprite } from './sprites.ts'

/** Where both wires hang, out of the picture. */
const HOOK = [960, -8] as const
/** Two wires across the top, each from one point to another. */
const STRANDS = [
  { x0: -40, y0: 30, x1: 980, y1: 46, sag: 170 },
  { x0: 940, y0: 40, x1: 1960, y1: 24, sag: 150 },
]
const BULBS_ON_STRAND = 16
/** In units: bulbs hang below their wire, and their light begins in the glass. */
const BULB_DROP = 12
/**
 * Counted from a bulb's `y`. The glass picture begins 6 units above that, so the light's middle
 * lies 20 down in a picture of 34.
 */
const GLOW_DROP = 14
const BLOOM = 46
const HALO = 18
const HOT = 34
/** Room for the lowest bulb and its widest light. */
const LIGHTS_HEIGHT = 240
/** Blooms swell in steps of so many pixels, and the pictures of one colour take at most so many bytes. */
const SWELL_STEP = 4
const SWOLLEN_BYTES = 3_000_000

/**
 * A gift runs through the first four; the fifth is the one `GOLDEN` points to.
 */
const MOMENT_COLOURS = ['#ffc21f', '#ff2a3d', '#18d860', '#2ba8ff', '#ffd21f']
const GOLDEN = 4

/** The end of a moment fades. */
const FADE = 0.6

/** What happens on the stream, in seconds of the scene. */
export interface PlayedMoment {
  profile: MomentProfile
  start: number
  size: number
  span: number
}

/** The full colour of its hue: a bulb shines in what a design only hints at. */
export function vivid(colour: string | undefined, usual: string): string {
  if (!colour) return usual
  // A colour that cannot be read counts as black here, and so ends up with the greys below.
  const [red = 0, green = 0, blue = 0] = (colourChannels(colour) ?? []).map((channel) => channel / 255)
  const most = Math.max(red, green, blue)
  const range = most - Math.min(red, green, blue)
  // Near grey there is no hue to bring out, and a range of 0 would divide by zero below.
  if (range < 0.02) return '#ffb21f'
  // The hue in sixths of a circle. For '#336699' blue is the most, so it is (0.2 - 0.4) / 0.4 + 4
  // = 3.5, and the result has channels near 26, 140 and 255.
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

/**
 * `lamp` is a place in `lamps`. `phase` and `speed` drive the slow flicker, `period` and `offset`,
 * both in seconds, the twinkle.
 */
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

const { random, sin, round, min, max, exp, abs, floor, PI } = Math
/**
 * 1 in the middle, and about 0.37 at a distance of `width`.
 */
const bell = (distance: number, width: number) => exp(-(distance * distance) / (width * width))

function hangBulbs(sparkles: boolean): Bulb[] {
  return STRANDS.flatMap(({ x0, y0, x1, y1, sag }, strand) =>
    Array.from({ length: BULBS_ON_STRAND }, (_, place) => {
      // The wire hangs lowest by half its `sag`: 2 * 170 * 0.5 * 0.5 = 85. `drawWires` repeats
      // this curve, so change both or the bulbs leave their wire.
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

export interface StringLights {
  layout(): void
  drawWires(context: CanvasRenderingContext2D): void
  /** `age`: of the moment, in seconds. */
  draw(time: number, age: number): void
}

/** Bulbs on two wires across the top, which answer what happens on the stream. */
export function createStringLights(stage: SceneStage, moment: Readonly<PlayedMoment>): StringLights {
  const { level } = stage
  const { primary, secondary, twinkle } = stage.options
  // The first six are for bulbs at rest and match the `% 6` in `hangBulbs`. The moment colours
  // must stay last, as `firstMomentColour` is counted from the end.
  const colours = [
    ...[vivid(secondary, '#ffb21f'), '#ff2a3d', '#18d860', vivid(primary, '#2b7bff'), '#ffd21f', '#ff3fc4'],
    ...MOMENT_COLOURS,
  ]
  const firstMomentColour = colours.length - MOMENT_COLOURS.length
  const bulbs = hangBulbs(twinkle === 'sparkle')
  const sheet = stage.addSheet(LIGHTS_HEIGHT)
  let lamps: Lamp[] = []
  let sweep: Sprite | undefined
  let swollenBytes = 0
  /** What a moment does to the bulb that is being drawn. */
  const lit = { boost: 0, dim: 1, lamp: -1 }

  /** Notes in `lit` what the moment, `age` seconds old, does to a bulb that is so far across, from 0 to 1. */
  function light(place: number, across: number, age: number): void {
    const { profile, size, span } = moment
    lit.boost = 0
    lit.dim = 1
    lit.lamp = -1
    if (age < 0 || age > span) return
    // Comes up within 0.08 seconds and goes during the last 0.6: with a span of 3, an age of 2.7
    // gives 0.5.
    const strength = min(1, (span - age) / FADE, age / 0.08)
    if (profile === 'follow') {
      // One swell crosses the whole width in 1.9 seconds, over a flash that fades everywhere at
      // once.
      lit.boost = 1.65 * bell(across - (-0.15 + (1.3 * age) / 1.9), 0.16) + 0.25 * exp(-1.5 * age)
    } else if (profile === 'sub') {
      const out = abs(across - 0.5)
      // Two rings leave the middle 0.65 seconds apart, and each needs about 0.83 seconds to the
      // ends.
      lit.boost = 1.8 * bell(out - 0.6 * age, 0.11) + 1.3 * bell(out - 0.6 * (age - 0.65), 0.11) + 0.9 * exp(-1.6 * age)
    } else if (profile === 'gift') {
      lit.boost = 0.45 + 0.35 * sin(9 * age + 1.7 * place) + 0.2 * size
      // The colours move on by one bulb four times a second.
      lit.lamp = firstMomentColour + ((place + floor(4 * age)) % 4)
    } else if (profile === 'raid') {
      // `%` keeps a minus sign, hence the second round: place 0 at age 0.1 gives -2.4, which
      // becomes 2.6. Lit pairs, one in every five bulbs, run right at 24 bulbs a second.
      const behind = (((place - 24 * age) % 5) + 5) % 5
      lit.boost = behind < 2 ? 2.2 * (1 - 0.35 * behind) : 0
      lit.dim = 1 - 0.72 * min(1, age / 0.25)
    } else {
      // Any profile not named above lands here. `draw` moves `sweep` by the same formula, so the
      // two must change together.
      const reached = -0.1 + (1.2 * age) / 1.6
      lit.boost = 1.3 * bell(across - reached, 0.08)
      if (across < reached) {
        lit.boost += 0.45
        lit.lamp = firstMomentColour + GOLDEN
      }
    }
    lit.boost *= strength
    // Lets the dimming fade as well: 0.28 at half strength becomes 0.64.
    lit.dim = 1 - (1 - lit.dim) * strength
  }

  function shineOf({ period, offset }: Bulb, time: number): number {
    if (twinkle === 'steady') return 1
    const wave = 0.5 + 0.5 * sin(((time + offset) / period) * 2 * PI)
    // The square keeps a sparkling bulb dark for longer between its peaks: a wave of 0.5 gives
    // 0.36 there, but 0.75 for the gentle one.
    return twinkle === 'sparkle' ? 0.15 + 0.85 * wave * wave : 0.5 + 0.5 * wave
  }

  /** The bloom in this size, unless there are too many already. */
  function bloomAt(lamp: Lamp, scale: number): Sprite | undefined {
    // At 1 pixel for each unit, a boost of 1 means a scale of 1.7: 92 * 0.7 / 4 rounds to 16
    // steps, a picture 92 + 64 = 156 wide.
    const step = round((BLOOM * 2 * (scale - 1) * stage.pixels) / SWELL_STEP)
    if (step <= 0) return lamp.bloom
    const known = lamp.swollen[step]
    if (known) return known
    const width = lamp.bloom.width + step * SWELL_STEP
    // The count is shared by all colours. Once it is full, `draw` stretches the plain bloom
    // instead.
    if (swollenBytes + width * width * 4 > SWOLLEN_BYTES) return undefined
    swollenBytes += width * width * 4
    const grown = createSprite(width, width, 1, (context) => context.drawImage(lamp.bloom, 0, 0, width, width))
    lamp.swollen[step] = grown
    return grown
  }

  function draw(time: number, age: number): void {
    const { pixels, moving } = stage
    const { context } = sheet
    sheet.begin(true)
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
      // A boost overrides the twinkle: from about 0.67 on, the bulb shines fully even in its dark
      // phase.
      const shine = moving ? max(shineOf(bulb, time), min(1, 1.5 * boost)) : 1
      const lamp = lamps[lit.lamp < 0 ? bulb.lamp : lit.lamp]!
      const x = bulb.x * pixels
      const y = bulb.y * pixels
      const middle = y + GLOW_DROP * pixels
      if (level.glow || boost > 0.05) {
        const scale = 1 + 0.7 * boost
        const bloom = bloomAt(lamp, scale)
        // A kept picture is drawn at its own width, so that its pixels are copied one to one.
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
      // Adds its light to what lies below. It must be set back afterwards, or the next bulb's
      // glass would be added too.
      context.globalCompositeOperation = 'lighter'
      context.globalAlpha = min(1, 0.7 * boost)
      context.drawImage(lamp.hot, round(x - HOT * pixels), round(y - 20 * pixels))
      context.globalCompositeOperation = 'source-over'
    }
    // Back to units, in which the next frame draws `sweep`.
    context.setTransform(pixels, 0, 0, pixels, 0, 0)
  }

  function drawWires(context: CanvasRenderingContext2D): void {
    context.strokeStyle = 'rgb(14 19 15 / 0.9)'
    context.lineWidth = 2
    for (const { x0, y0, x1, y1, sag } of STRANDS) {
      context.beginPath()
      // The first `lineTo` of an empty path only sets its start. The second wire begins inside the
      // picture and so comes from the hook, while the first one ends there.
      if (x0 > 0) context.lineTo(...HOOK)
      for (let part = 0; part <= 40; part += 1) {
        const along = part / 40
        context.lineTo(x0 + (x1 - x0) * along, y0 + (y1 - y0) * along + 2 * sag * along * (1 - along))
      }
      if (x1 < ACROSS) context.lineTo(...HOOK)
      context.stroke()
    }
  }

  return {
    draw,
    drawWires,
    layout() {
      const { pixels } = stage
      // The new lamps start without swollen pictures, so the old count no longer holds.
      swollenBytes = 0
      lamps = colours.map((colour) => ({
        bloom: createSprite(BLOOM * 2, BLOOM * 2, pixels, drawGlow(colour, BLOOM)),
        halo: createSprite(HALO * 2, HALO * 2, pixels, drawGlow(colour, HALO)),
        hot: createSprite(HOT * 2, HOT * 2, pixels, drawGlow(shade(colour, 0.35), HOT)),
        glass: createSprite(BULB.width, BULB.height, pixels, drawBulb(colour)),
        swollen: [],
      }))
      // So soft a light needs few pixels: a quarter for each unit makes it 260 by 83.
      sweep = createSprite(1040, 332, 0.25, (context) => {
        context.scale(1, 332 / 1040)
        fillRound(context, 520, 520, 520, [
          [0, 'rgb(255 214 140 / 0.32)'],
          [0.6, 'rgb(255 214 140 / 0.12)'],
          [1, 'rgb(255 214 140 / 0)'],
        ])
      })
    },
  }
}
