import './survivor-show.css'
import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import { countText } from '../../../base/core/counted.ts'
import {
  createElimination,
  type Elimination,
  eliminationTimeline,
  type Slice,
  settle,
  type Timeline,
} from '../elimination.ts'
import { standingSpinSeconds } from '../giveaway-reveal.ts'
import { survivorColours, survivorGold } from '../wheel-colours.ts'
import { turned } from '../wheel-geometry.ts'
import { type Reveal, type RevealEvent, revealTimes } from './reveal-event.ts'
import { createRevealPanel, type RevealPanel } from './reveal-panel.ts'
import { createWheelDial } from './wheel-dial.ts'
import { onlyLabel, type WheelLabel, type WheelSlice } from './wheel-face.ts'

/** Names run between these two, so that they keep clear of the middle and the rim. */
const INNER = 30
const OUTER = 93
const LARGEST_NAMES = 9
/** Larger letters would leave a narrow slice no room for most names. */
const ENOUGH_ROOM = 50
/** A shorter spin has no time for three shuffles. */
const SHUFFLES_FROM = 4000
const LOCAL_PICTURE = /^\/studio-asset\/[\w.-]+$/
const EASING = 'cubic-bezier(.12,.72,.08,1)'

/** A name along the radius that can be read while the wheel rests at `angle`; `mid` is its slice's middle. */
export function sliceLabel(text: string, mid: number, angle: number, count: number): WheelLabel {
  /** How high letters may be for each unit from the middle. */
  const height = (0.92 * 2 * Math.PI) / count / 1.25
  const size = Math.min(LARGEST_NAMES, (OUTER - ENOUGH_ROOM) * height)
  const direction = turned(mid - 90 + angle)
  const flipped = direction > 90 && direction < 270
  return {
    text,
    size,
    room: Math.min(OUTER - INNER, OUTER - size / height),
    transform: `rotate(${(flipped ? mid + 90 : mid - 90).toFixed(2)})`,
    x: flipped ? -OUTER : OUTER,
    anchor: flipped ? 'start' : 'end',
  }
}

interface Step {
  /** Milliseconds from the beginning of the show. */
  at: number
  run(late: number): void
}

/**
 * A wheel that loses the slice on which it stops, until one is left. All that happens follows from the draw and the time,
 * so a page that loads hours later joins in where the others are.
 */
export class SurvivorShow implements Reveal {
  readonly #show: Elimination
  readonly #timeline: Timeline
  readonly #startedAt: number
  readonly #reduced = wantsLessMotion()
  /** The creator's picture in the middle. */
  readonly #centre: string
  readonly #dial = createWheelDial()
  /** A sentence from the left, also when an Arabic name begins it. */
  readonly #status = element('p', { class: 'standingStatus', text: 'The last name left wins' })
  readonly #panel: RevealPanel
  #alive: readonly Slice[]
  #angle = 0
  /** How far from a slice's middle the pointer stands, in slices. */
  #lean = 0
  #marked: readonly Slice[] = []
  #pointed: Slice | undefined
  #turning: Animation | undefined
  #frame = 0

  constructor(event: RevealEvent, host: HTMLElement, seed: string) {
    const { length, elapsed } = revealTimes(event)
    this.#show = createElimination(event.entrants, event.winner, seed)
    this.#timeline = eliminationTimeline(this.#show.spins, standingSpinSeconds(event.standingSpinSeconds), length)
    this.#startedAt = performance.now() - elapsed
    this.#centre = LOCAL_PICTURE.test(event.centerImageUrl ?? '') ? event.centerImageUrl! : ''
    this.#dial.showCentre(this.#centre)
    this.#dial.root.prepend(element('div', { class: 'survivorRays' }))
    this.#alive = this.#show.slices
    this.#panel = createRevealPanel({
      event,
      host,
      label: 'Sole Survivor',
      picture: element('div', { class: 'standingStage' }, this.#dial.root, this.#status),
      colours: survivorColours,
      completed: () => this.#showSurvivor(),
    })
    this.#draw()
    const spin = this.#timeline.spinAt(elapsed)
    if (spin > 0) this.#catchUp(spin - 1)
    if (elapsed < length) this.#follow(Math.max(0, spin))
  }

  cancel(): void {
    cancelAnimationFrame(this.#frame)
    this.#panel.cancel()
  }

  /** The rotor's angle with the slice under the pointer. */
  #landingFor(slice: Slice): number {
    return turned(((this.#lean - this.#alive.indexOf(slice)) * 360) / this.#alive.length)
  }

  #underPointer(): Slice {
    const step = 360 / this.#alive.length
    return this.#alive[Math.floor(turned(step / 2 - this.#angle) / step) % this.#alive.length]!
  }

  #draw(): void {
    const count = this.#alive.length
    const labelOf = ({ n }: Slice, place: number) =>
      count === 1
        ? { ...onlyLabel(n, this.#angle, this.#centre !== ''), class: 'standingLastName' }
        : sliceLabel(n, (place * 360) / count, this.#angle, count)
    const slices = this.#alive.map(
      (slice, place): WheelSlice => ({
        colour: count === 1 ? survivorGold : slice.colour,
        label: labelOf(slice, place),
        marked: this.#marked.includes(slice) || (count > 1 && slice === this.#pointed),
      }),
    )
    this.#dial.draw(slices)
    this.#dial.lens.take(this.#alive.map(({ n, colour }) => ({ name: n, colour })))
    this.#magnify()
  }

  /** Follows the wheel for as long as the browser turns it. */
  #magnify(): void {
    const { lens, rotor } = this.#dial
    cancelAnimationFrame(this.#frame)
    const turning = this.#turning?.playState === 'running'
    const { a, b } = new DOMMatrix(turning ? getComputedStyle(rotor).transform : `rotate(${this.#angle}deg)`)
    lens.at((Math.atan2(b, a) * 180) / Math.PI)
    if (turning && lens.needed) this.#frame = requestAnimationFrame(() => this.#magnify())
  }

  #rest(): void {
    this.#turning?.cancel()
    this.#turning = undefined
    this.#dial.rotor.style.transform = `rotate(${this.#angle.toFixed(3)}deg)`
  }

  #spinTo(slice: Slice, ms: number, turns: number, late: number): void {
    const landing = this.#landingFor(slice)
    const from = this.#angle
    const end = from + 360 * turns + turned(landing - from)
    this.#angle = landing
    this.#rest()
    if (!this.#reduced) {
      const frames = [{ transform: `rotate(${from}deg)` }, { transform: `rotate(${end}deg)` }]
      const duration = Math.max(1, ms)
      this.#turning = this.#dial.rotor.animate(frames, { duration, easing: EASING, fill: 'forwards' })
      this.#turning.currentTime = late
    }
    this.#draw()
  }

  #arrange(spin: number, shuffle: number): void {
    this.#alive = this.#show.arrange(spin, shuffle)
    this.#marked = []
    this.#pointed = undefined
    this.#draw()
  }

  /** Names who is out, before they leave the wheel. */
  #check(slice: Slice): void {
    if (this.#underPointer() !== slice) this.#angle = this.#landingFor(slice)
    this.#rest()
    this.#pointed = slice
    this.#marked = [slice]
    this.#draw()
    const left = this.#alive.filter((other) => other !== slice && other.n === slice.n).length
    this.#status.textContent = left > 0 ? `${slice.n} loses an entry (${left} left)` : `${slice.n} is out`
  }

  #knockOut(slice: Slice): void {
    this.#alive = settle(this.#alive.filter((other) => other !== slice))
    this.#marked = []
    this.#pointed = undefined
    this.#draw()
    this.#panel.hint(`${countText(this.#alive.length)} left`)
  }

  /** At which shares of a spin its slices change places. */
  #shufflesOf(spin: number): readonly number[] {
    return !this.#reduced && this.#timeline.lengthOf(spin) >= SHUFFLES_FROM ? [0, 0.04, 0.08] : [0]
  }

  /** Each step of a spin, with the moment at which it is due. */
  #stepsOf(spin: number): Step[] {
    const start = this.#timeline.startOf(spin)
    const step = this.#timeline.lengthOf(spin)
    const slice = this.#show.out(spin)
    const shuffles = this.#shufflesOf(spin)
    const shuffling = shuffles.length > 1 ? 0.12 * step : 0
    const turns = this.#reduced ? 0 : Math.max(2, Math.round(step / 2500))
    const turn = (late: number) => {
      this.#lean = this.#show.lean(spin)
      this.#spinTo(slice, 0.8 * step - shuffling, turns, late)
    }
    return [
      ...shuffles.map((share, place) => ({ at: start + share * step, run: () => this.#arrange(spin, place) })),
      { at: start + shuffling, run: turn },
      { at: start + 0.82 * step, run: () => this.#check(slice) },
      { at: start + 0.95 * step, run: () => this.#knockOut(slice) },
    ]
  }

  /** One timer at a time: an elimination of four hours has tens of thousands of steps. */
  #follow(spin: number): void {
    if (spin >= this.#show.spins) return
    const steps = this.#stepsOf(spin)
    const next = (): void => {
      const now = performance.now() - this.#startedAt
      while (steps[0] && steps[0].at <= now) {
        const { at, run } = steps.shift()!
        run(now - at)
      }
      if (steps[0]) this.#panel.later(next, steps[0].at - now)
      else this.#follow(spin + 1)
    }
    next()
  }

  /** Brings the wheel to where this spin left it on the pages that were there. */
  #catchUp(spin: number): void {
    const slice = this.#show.out(spin)
    this.#alive = this.#show.arrange(spin, this.#shufflesOf(spin).length - 1)
    this.#lean = this.#show.lean(spin)
    this.#angle = this.#landingFor(slice)
    this.#rest()
    this.#knockOut(slice)
  }

  #showSurvivor(): void {
    const { survivor } = this.#show
    this.#alive = [survivor]
    this.#lean = 0
    this.#angle = this.#landingFor(survivor)
    this.#pointed = survivor
    this.#marked = []
    this.#rest()
    this.#draw()
    this.#status.textContent = 'Sole Survivor'
  }
}
