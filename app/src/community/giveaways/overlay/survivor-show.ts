import './survivor-show.css'
import { element } from '@qiv/events/element'
import { createElimination, eliminationTimeline, type Slice, settle } from '../elimination.ts'
import { standingSpinSeconds } from '../giveaway-reveal.ts'
import { survivorColours } from '../wheel-colours.ts'
import { turned } from '../wheel-geometry.ts'
import { type Reveal, type RevealEvent, revealTimes, wantsLessMotion } from './reveal-event.ts'
import { createRevealPanel } from './reveal-panel.ts'
import { createWheelDial } from './wheel-dial.ts'
import { RADIUS, type WheelLabel, type WheelSlice } from './wheel-face.ts'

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

/** The last name, level in the middle or below the creator's picture. */
export function lastLabel(text: string, angle: number, pictured: boolean): WheelLabel {
  const transform = `rotate(${(-angle).toFixed(2)}) translate(0 ${pictured ? 40 : 0})`
  return { text, transform, size: 17, room: 1.7 * RADIUS, class: 'standingLastName' }
}

/**
 * A wheel that loses the slice on which it stops, until one is left. All that happens follows from the draw and the time,
 * so a page that loads hours later joins in where the others are.
 */
export function playSurvivor(event: RevealEvent, host: HTMLElement, seed: string): Reveal {
  const { entrants, winner } = event
  const { length, elapsed } = revealTimes(event)
  const show = createElimination(entrants, winner, seed)
  const { survivor, spins } = show
  const { startOf, lengthOf, spinAt } = eliminationTimeline(
    spins,
    standingSpinSeconds(event.standingSpinSeconds),
    length,
  )
  const startedAt = performance.now() - elapsed
  const reduced = wantsLessMotion()
  const centre = LOCAL_PICTURE.test(event.centerImageUrl ?? '') ? event.centerImageUrl! : ''
  const dial = createWheelDial()
  dial.showCentre(centre)
  const status = element('p', { class: 'standingStatus', text: 'The last name left wins', dir: 'auto' })

  let alive: readonly Slice[] = show.slices
  let angle = 0
  let lean = 0
  let marked: readonly Slice[] = []
  let pointed: Slice | undefined
  let running: Animation | undefined
  let frame = 0

  /** The rotor's angle with the slice under the pointer. */
  const landingFor = (slice: Slice) => turned(((lean - alive.indexOf(slice)) * 360) / alive.length)
  function underPointer(): Slice {
    const step = 360 / alive.length
    return alive[Math.floor(turned(step / 2 - angle) / step) % alive.length]!
  }

  function draw(): void {
    const count = alive.length
    const slices = alive.map((slice, place): WheelSlice => {
      const label =
        count === 1
          ? lastLabel(slice.n, angle, centre !== '')
          : sliceLabel(slice.n, (place * 360) / count, angle, count)
      return { colour: slice.colour, label, marked: marked.includes(slice) || (count > 1 && slice === pointed) }
    })
    dial.draw(slices)
    dial.lens.take(alive.map(({ n, colour }) => ({ name: n, colour })))
    magnify()
    dial.root.classList.toggle('lastStanding', count === 1)
  }

  /** Follows the wheel for as long as the browser turns it. */
  function magnify(): void {
    cancelAnimationFrame(frame)
    const turning = running?.playState === 'running'
    const { a, b } = new DOMMatrix(turning ? getComputedStyle(dial.rotor).transform : `rotate(${angle}deg)`)
    dial.lens.at((Math.atan2(b, a) * 180) / Math.PI)
    if (turning && dial.lens.needed) frame = requestAnimationFrame(magnify)
  }

  function rest(): void {
    running?.cancel()
    running = undefined
    dial.rotor.style.transform = `rotate(${angle.toFixed(3)}deg)`
  }

  function spinTo(slice: Slice, ms: number, turns: number, late: number): void {
    const landing = landingFor(slice)
    const from = angle
    const end = from + 360 * turns + turned(landing - from)
    angle = landing
    rest()
    if (!reduced) {
      const frames = [{ transform: `rotate(${from}deg)` }, { transform: `rotate(${end}deg)` }]
      running = dial.rotor.animate(frames, { duration: Math.max(1, ms), easing: EASING, fill: 'forwards' })
      running.currentTime = late
    }
    draw()
  }

  function arrange(spin: number, shuffle: number): void {
    alive = show.arrange(spin, shuffle)
    marked = []
    pointed = undefined
    draw()
  }

  function check(slice: Slice): void {
    if (underPointer() !== slice) angle = landingFor(slice)
    rest()
    pointed = slice
    marked = [slice]
    draw()
    const left = alive.filter((other) => other !== slice && other.n === slice.n).length
    status.textContent = left > 0 ? `${slice.n} loses an entry (${left} left)` : `${slice.n} is out`
  }

  function knockOut(slice: Slice): void {
    alive = settle(alive.filter((other) => other !== slice))
    marked = []
    pointed = undefined
    draw()
    panel.hint(`${alive.length.toLocaleString('en-US')} left`)
  }

  const shufflesOf = (spin: number) => (!reduced && lengthOf(spin) >= SHUFFLES_FROM ? [0, 0.04, 0.08] : [0])

  /** Each step of a spin, with the moment at which it is due. */
  function stepsOf(spin: number): { at: number; run(late: number): void }[] {
    const start = startOf(spin)
    const step = lengthOf(spin)
    const slice = show.out(spin)
    const shuffles = shufflesOf(spin)
    const shuffling = shuffles.length > 1 ? 0.12 * step : 0
    const turns = reduced ? 0 : Math.max(2, Math.round(step / 2500))
    return [
      ...shuffles.map((share, place) => ({ at: start + share * step, run: () => arrange(spin, place) })),
      {
        at: start + shuffling,
        run(late) {
          lean = show.lean(spin)
          spinTo(slice, 0.8 * step - shuffling, turns, late)
        },
      },
      { at: start + 0.82 * step, run: () => check(slice) },
      { at: start + 0.95 * step, run: () => knockOut(slice) },
    ]
  }

  /** One timer at a time: an elimination of four hours has tens of thousands of steps. */
  function follow(spin: number): void {
    if (spin >= spins) return
    const steps = stepsOf(spin)
    function next(): void {
      const now = performance.now() - startedAt
      while (steps[0] && steps[0].at <= now) {
        const { at, run } = steps.shift()!
        run(now - at)
      }
      if (steps[0]) panel.later(next, steps[0].at - now)
      else follow(spin + 1)
    }
    next()
  }

  /** Brings the wheel to where this spin left it on the pages that were there. */
  function catchUp(spin: number): void {
    const slice = show.out(spin)
    alive = show.arrange(spin, shufflesOf(spin).length - 1)
    lean = show.lean(spin)
    angle = landingFor(slice)
    rest()
    knockOut(slice)
  }

  function standingFinal(): void {
    alive = [survivor]
    lean = 0
    angle = landingFor(survivor)
    pointed = survivor
    marked = []
    rest()
    draw()
    status.textContent = 'Sole Survivor'
  }

  const panel = createRevealPanel({
    event,
    host,
    label: 'Sole Survivor',
    picture: element('div', { class: 'standingStage' }, dial.root, status),
    colours: survivorColours,
    completed: standingFinal,
  })
  draw()
  const spin = spinAt(elapsed)
  if (spin > 0) catchUp(spin - 1)
  if (elapsed < length) follow(Math.max(0, spin))
  return {
    cancel() {
      cancelAnimationFrame(frame)
      panel.cancel()
    },
  }
}
