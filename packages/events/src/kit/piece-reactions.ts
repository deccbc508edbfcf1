/*
 * Turns a reaction and a moment into browser animations on one drawn piece. `playReaction` works
 * out a power from the moment and its size, then takes one of three paths: a text moves by its
 * letters and ornaments, lights move bulb by bulb, and another kind moves as a whole. The paths
 * start their animations through one shared `play` callback, which gathers them for the caller. A
 * set of frames ends with the look it began with, so it can repeat without a jump.
 */
import type { PieceReaction } from './drawn-piece.ts'

/** The parts of a piece that can move by themselves. */
export interface ReactingPiece {
  /**
   * `text` and `lights` have paths of their own; a piece of another kind is moved as a whole.
   */
  kind: string
  /**
   * Read by `rainbow-chase`, which then turns the hue of each bulb by its place.
   */
  cartoon: boolean
  /** Moves up and down, and holds what turns. */
  box: HTMLElement
  /**
   * Its inline transform is the resting angle, which a sway carries into each of its frames.
   */
  turn: HTMLElement
  /** Light over a frame: a shadow of something as large as the picture would cost too much. */
  shine?: HTMLElement
}

/** What matters more moves more. */
const weights: Readonly<Record<string, number>> = {
  follow: 1,
  subscription: 1.25,
  gift: 1.35,
  bits: 1.2,
  raid: 1.8,
  reward: 0.9,
  winner: 1.7,
}
const MOST_POWER = 2.4

/**
 * The weight of the moment, or 1 for an unlisted one. Gifts and bits also grow with size: a gift
 * of size 3 gives 1.35 × (0.8 + 0.6) = 1.89, while at size 1 the factor is 1 and the plain weight
 * stays.
 */
function powerOf(moment: string, size: number): number {
  const grows = moment === 'gift' || moment === 'bits'
  return Math.min(MOST_POWER, (weights[moment] ?? 1) * (grows ? 0.8 + 0.2 * size : 1))
}

/**
 * `timing` receives an element's place within `parts`, not within the piece. Code that plays
 * elements one at a time gets 0 there and has to bring the real place along itself.
 */
type Play = (parts: readonly Element[], frames: Keyframe[], timing: (place: number) => KeyframeAnimationOptions) => void

/**
 * `more` puts further filter functions behind the brightness. Browsers blend two filters smoothly
 * when both list the same functions in the same order, so the frames of one animation have to
 * agree on that.
 */
const bright = (value: number, more = '') => `brightness(${value.toFixed(2)})${more}`
const still = { filter: 'brightness(1)', transform: 'scale(1)' }

type BulbReaction = (
  power: number,
  size: number,
  count: number,
  place: number,
  cartoon: boolean,
) => {
  frames: Keyframe[]
  timing: KeyframeAnimationOptions
}

/**
 * A reaction without an entry here goes to `playWhole`, even for lights. In `flow-wave` the delays
 * spread the bulbs over 1500 ms: of 10 bulbs, the last starts after 9 / 10 × 1500 = 1350 ms.
 */
const bulbReactions: Partial<Record<PieceReaction, BulbReaction>> = {
  'flow-wave': (power, _, count, place) => ({
    frames: [still, { offset: 0.35, filter: bright(1.6 + power), transform: `scale(${1 + 0.22 * power})` }, still],
    timing: { duration: 900, delay: (place / count) * 1500, easing: 'ease-out' },
  }),
  // Opens from the middle: with 5 bulbs, place 2 starts at once, and places 0 and 4 after 2 / 2.5
  // × 520 = 416 ms.
  flash: (power, _, count, place) => ({
    frames: [
      { filter: 'brightness(1) saturate(1)', transform: 'scale(1)' },
      { offset: 0.3, filter: bright(1.9 + power, ' saturate(0.75)'), transform: `scale(${1 + 0.25 * power})` },
      { filter: 'brightness(1) saturate(1)', transform: 'scale(1)' },
    ],
    timing: {
      duration: 760,
      delay: (Math.abs(place - (count - 1) / 2) / (count / 2)) * 520,
      iterations: 2,
      easing: 'ease-out',
    },
  }),
  'color-burst': (power, size, _, place) => ({
    frames: [
      { filter: 'hue-rotate(0deg) saturate(1) brightness(1)' },
      { offset: 0.22, filter: `hue-rotate(${100 + 37 * place}deg) saturate(1.7) ${bright(1.5 + 0.4 * power)}` },
      { offset: 0.65, filter: `hue-rotate(${220 + 37 * place}deg) saturate(1.7) ${bright(1.4 + 0.4 * power)}` },
      { filter: 'hue-rotate(360deg) saturate(1) brightness(1)' },
    ],
    timing: { duration: 2200 + 400 * size, easing: 'ease-in-out' },
  }),
  'rainbow-chase': (power, _, count, place, cartoon) => {
    const dim = { opacity: 0.45, filter: 'brightness(0.6) hue-rotate(0deg)', transform: 'scale(1)' }
    const hue = ` hue-rotate(${cartoon ? 30 * place : 0}deg)`
    // Neighbours are `step` ms apart within a cycle of 420 ms. With 20 bulbs a step is 84 ms, so
    // bulbs five apart shine together. The delay below is negative, which starts a bulb part-way
    // through its cycle instead of making it wait.
    const step = Math.max(30, Math.round(1680 / count))
    return {
      frames: [
        dim,
        { offset: 0.14, opacity: 1, filter: bright(2.2 + 0.5 * power, hue), transform: `scale(${1 + 0.2 * power})` },
        dim,
      ],
      timing: {
        duration: 420,
        delay: -((place * step) % 420),
        iterations: Math.round(2.2 + 2.6 * power),
        easing: 'ease-out',
      },
    }
  },
  // 7919 leaves 2 when divided by 13, so places 0, 1, 2 and 7 wait 0, 140, 280 and 70 ms. Thirteen
  // neighbours get thirteen different delays, which look random but are the same each time.
  sparkle: (power, _, __, place) => ({
    frames: [still, { filter: bright(2.4 + 0.6 * power), transform: 'scale(1.3)' }, still],
    timing: { duration: 260, delay: ((place * 7919) % 13) * 70, iterations: Math.round(4 + 2 * power) },
  }),
}

const lift = (...heights: string[]): Keyframe[] => heights.map((height) => ({ transform: `translateY(${height})` }))

/**
 * A reaction that fits none of the branches plays nothing, and `playReaction` then answers an
 * empty list.
 */
function playWhole({ kind, box, turn, shine }: ReactingPiece, reaction: PieceReaction, power: number, play: Play) {
  if (reaction === 'sway') {
    // Swings that die away: at power 1 they are 0, -6, 5.1, -3, 1.5 and 0 degrees. An animation
    // overrides the inline transform while it runs, so the frames have to repeat it.
    const angles = [0, -1, 0.85, -0.5, 0.25, 0]
    // From how the creator has turned it.
    const frames = angles.map((share) => ({ transform: `${turn.style.transform} rotate(${share * 6 * power}deg)` }))
    play([turn], frames, () => ({ duration: 2400, easing: 'ease-in-out' }))
  } else if (reaction === 'bounce') {
    // In per cent of the box's own height, as `translateY` counts: a raid with power 1.8 lifts it
    // by 9 %, then by 4.5 %.
    const height = 5 * power
    play([box], lift('0', `-${height}%`, '0', `-${height / 2}%`, '0'), () => ({ duration: 1100, easing: 'ease-out' }))
  } else if (reaction === 'glow-pulse' || (reaction === 'sparkle' && kind !== 'lights')) {
    const timing = () => ({ duration: 1300, iterations: 2, easing: 'ease-in-out' })
    if (shine)
      return play([shine], [{ opacity: 0 }, { opacity: Math.min(1, 0.45 + 0.25 * power) }, { opacity: 0 }], timing)
    // The shadow is transparent rather than left out, so that this filter lists the same functions
    // as the peak and can blend into it.
    const none = { filter: 'drop-shadow(0 0 0 rgb(255 236 180 / 0)) brightness(1)' }
    const glow = `drop-shadow(0 0 ${Math.round(18 + 10 * power)}px rgb(255 236 180 / 0.95))`
    play([box], [none, { filter: `${glow} ${bright(1 + 0.15 * power)}` }, none], timing)
  }
}

function playText({ box }: ReactingPiece, reaction: PieceReaction, size: number, play: Play): void {
  const parts = (selector: string) => [...box.querySelectorAll(selector)]
  const glow = () => {
    const none = { filter: 'drop-shadow(0 0 0 rgb(255 240 190 / 0))' }
    play([box], [none, { filter: 'drop-shadow(0 0 22px rgb(255 240 190 / 0.95))' }, none], () => ({ duration: 1200 }))
  }
  /** On what a text only has when the creator put it there. */
  const each = (selector: string, frames: (place: number) => Keyframe[], timing: Parameters<Play>[2]) => {
    // Elements are played singly because their frames may depend on the place too. If nothing
    // matches, the whole box glows, so the moment still shows.
    const found = parts(selector)
    for (const [place, part] of found.entries()) play([part], frames(place), () => timing(place))
    if (found.length === 0) glow()
  }
  const shining = (value: number, more = '') => [
    { filter: 'brightness(1) hue-rotate(0deg)' },
    { filter: `brightness(${value}) hue-rotate(${more || '0deg'})` },
    { filter: 'brightness(1) hue-rotate(0deg)' },
  ]
  if (reaction === 'letter-bounce') {
    // Letters are counted anew in each layer, so the same letter has the same delay in all of them
    // and the layers stay together.
    const layers = parts('.kitLayer').map((layer) => [...layer.querySelectorAll('.kitLetter')])
    for (const letters of layers) {
      play(letters, lift('0', '-0.28em', '0'), (place) => ({
        duration: 520,
        delay: place * 45,
        easing: 'cubic-bezier(0.3, 1.6, 0.5, 1)',
      }))
    }
    if (!layers[0]?.length) glow()
  } else if (reaction === 'snow-puff') {
    const rest = { transform: 'none', opacity: 1 }
    // Odd places drift right, even ones left. In the third frame the snow is back in its place but
    // still invisible, so its way back is not seen.
    const puff = (place: number) => [
      rest,
      { transform: `translate(${place % 2 ? 0.15 : -0.15}em, -0.55em) scale(1.3)`, opacity: 0 },
      { transform: 'none', opacity: 0 },
      rest,
    ]
    each('.kitSnow', puff, (place) => ({ duration: 1600, delay: place * 30, easing: 'ease-out' }))
  } else if (reaction === 'lights-flash') {
    // Without a delay the bulbs flash together: 4 times at size 1, 8 times at size 3.
    each(
      '.kitBulb',
      () => shining(2.8),
      () => ({ duration: 240, iterations: Math.round(2 + 2 * size) }),
    )
  } else if (reaction === 'lights-chase') {
    each(
      '.kitBulb',
      () => shining(3, '40deg'),
      (place) => ({ duration: 360, delay: place * 50, iterations: 2 }),
    )
  } else if (reaction === 'icicle-shimmer') {
    each(
      '.kitIcicle',
      () => shining(1.9),
      (place) => ({ duration: 500, delay: place * 35 }),
    )
  } else if (reaction === 'bounce') {
    play([box], lift('0', '-6%', '0'), () => ({ duration: 700, easing: 'ease-out' }))
  } else {
    // Reactions that no branch above takes end here too and just glow; a burst adds its sparks and
    // gold first.
    if (reaction === 'sparkle-burst') {
      const spin = [
        { transform: 'scale(1)', opacity: 1 },
        { transform: 'scale(2.6) rotate(45deg)', opacity: 1 },
      ]
      play(parts('.kitSpark'), [...spin, spin[0]!], (place) => ({ duration: 700, delay: place * 40 }))
      const plain = 'sepia(0) saturate(1) hue-rotate(0deg) brightness(1)'
      const gold = 'sepia(1) saturate(3.2) hue-rotate(-12deg) brightness(1.15)'
      const frames = [
        { filter: plain },
        { offset: 0.25, filter: gold },
        { offset: 0.8, filter: gold },
        { filter: plain },
      ]
      // The front layer holds its gold from 25 % to 80 % of the time, which is 2400 ms at size 1
      // and stops growing at 3600 ms.
      play(parts('.kitLayer.front'), frames, () => ({ duration: 2400 * Math.min(1.5, size) }))
    }
    glow()
  }
}

/** Plays a reaction once and answers its animations. Sizes go from 1 to 3. */
export function playReaction(piece: ReactingPiece, reaction: PieceReaction, moment: string, size: number): Animation[] {
  const played: Animation[] = []
  const play: Play = (parts, frames, timing) => {
    for (const [place, part] of parts.entries()) played.push(part.animate(frames, timing(place)))
  }
  const power = powerOf(moment, size)
  const bulbReaction = bulbReactions[reaction]
  if (piece.kind === 'text') playText(piece, reaction, size, play)
  else if (piece.kind === 'lights' && bulbReaction) {
    const bulbs = [...piece.box.querySelectorAll('.kitBulb')]
    for (const [place, bulb] of bulbs.entries()) {
      const { frames, timing } = bulbReaction(power, size, bulbs.length, place, piece.cartoon)
      play([bulb], frames, () => timing)
    }
  } else playWhole(piece, reaction, power, play)
  return played
}
