/*
 * Plays three kinds of reveal on the shared panel: a reel of names, a vault and a beating star.
 * Each takes its length and elapsed time from the event, builds its scenery and hands it to the
 * panel, which puts it on the page and times the ending. Motions are then started at the elapsed
 * time, so a page that loads midway joins in step. The last stretch of each show has a fixed
 * length, and what comes before it fills the rest.
 */
import { element } from '@qiv/events/element'
import { wantsLessMotion } from '@qiv/events/less-motion'
import { createNamesReel } from './names-reel.ts'
import { type Reveal, type RevealEvent, revealTimes } from './reveal-event.ts'
import { callNames, createRevealPanel } from './reveal-panel.ts'
import { svgElement } from './wheel-face.ts'

/** From the moment when the reel rests until the winner is named. */
const REST = 700
/** How long the vault's doors need. */
const OPENING = 1100

type Show = (event: RevealEvent, host: HTMLElement, seed: string) => Reveal

/** All names roll past, ever slower, until one is left in the window. */
export const playShuffle: Show = (event, host, seed) => {
  const { length, elapsed } = revealTimes(event)
  // The reel gets the length without its rest: of 6000 ms it turns for 5300. The minimum of 1
  // matters because the reel divides by its length.
  const reel = wantsLessMotion()
    ? undefined
    : createNamesReel({ ...event, seed, length: Math.max(1, length - REST), elapsed })
  const panel = createRevealPanel({
    event,
    host,
    label: 'Shuffling the names',
    room: [...(reel ? [reel.root] : []), element('div', { class: 'reelWindow' })],
    completed: () => reel?.stop(),
  })
  // Needs the panel, whose timers drive the names; completing the reveal clears them, so no name
  // follows the winner's.
  if (!reel) callNames(panel, event)
  return {
    cancel() {
      // The reel moves by animation frames, which the panel's own cancel doesn't reach.
      reel?.stop()
      panel.cancel()
    },
  }
}

/** Starts a motion of the show where it is by now. */
function move(target: Element, frames: Keyframe[], timing: KeyframeAnimationOptions, elapsed: number): void {
  // Filling both ways holds the first frame during a delay and the last one after the end.
  const motion = target.animate(frames, { fill: 'both', ...timing })
  // This time includes the delay: with a delay of 4900 and 5500 elapsed, the motion joins 600 ms
  // into its course.
  motion.currentTime = elapsed
}

/**
 * Each line runs through the centre, so three of them make six arms.
 */
const spokes = [0, 60, 120]

function drawHandle(): SVGSVGElement {
  return svgElement(
    'svg',
    { class: 'vaultHandle', viewBox: '-50 -50 100 100' },
    svgElement('circle', { class: 'ring', r: 34 }),
    ...spokes.map((turn) => svgElement('path', { d: 'M -46 0 H 46', transform: `rotate(${turn})` })),
    svgElement('circle', { class: 'knob', r: 11 }),
  )
}

/** The handle tries three positions, a lamp lights for each, and the doors slide open before the name. */
export const playVault: Show = (event, host) => {
  const { length, elapsed } = revealTimes(event)
  const handle = drawHandle()
  const doors = ['revealDoor left', 'revealDoor'].map((name) => element('div', { class: name }))
  doors[0]!.append(handle)
  // Each share lies just after the handle reaches a stop (0.26, 0.52 and 0.79 below), so the two
  // lists must change together.
  const lamps = [0.28, 0.54, 0.8].map((share) => ({ lamp: element('i', { class: 'vaultLamp' }), at: share }))
  // Runs after the panel has frozen all motions, and so has the last word on where the doors
  // stand. Where less motion is wanted, it alone opens them.
  const opened = () => {
    for (const [place, door] of doors.entries()) door.style.transform = `translateX(${place === 0 ? -105 : 105}%)`
  }
  const panel = createRevealPanel({
    event,
    host,
    label: 'Opening the prize vault',
    room: [
      element('div', { class: 'vaultLight' }),
      ...doors,
      element('div', { class: 'vaultLamps' }, ...lamps.map(({ lamp }) => lamp)),
    ],
    completed: opened,
  })

  const working = Math.max(1, length - OPENING)
  for (const { lamp, at } of lamps) {
    const light = () => lamp.classList.add('lit')
    // With a length of 6000, `working` is 4900 and the lamps are due at 1372, 2646 and 3920.
    // Whoever joins at 2000 sees the first one lit and waits 646 ms for the second.
    if (elapsed >= working * at) light()
    else panel.later(light, working * at - elapsed)
  }
  if (!wantsLessMotion()) {
    // Equal neighbours let the handle rest: at 250 degrees from 0.26 to 0.32, at 70 from 0.52 to
    // 0.58, and at 430 until the end.
    const stops = [0, 250, 250, 70, 70, 430, 430]
    const offsets = [0, 0.26, 0.32, 0.52, 0.58, 0.79, 1]
    const frames = stops.map((turn, place) => ({
      transform: `rotate(${turn}deg)`,
      offset: offsets[place]!,
      easing: 'cubic-bezier(0.5, 0, 0.2, 1.25)',
    }))
    move(handle, frames, { duration: working }, elapsed)
    move(handle, [{ opacity: 1 }, { opacity: 0 }], { delay: working + OPENING / 2, duration: OPENING / 4 }, elapsed)
    for (const [place, door] of doors.entries()) {
      const open = { transform: `translateX(${place === 0 ? -105 : 105}%)` }
      // Each door first gives 1.5% the wrong way, then slides out by more than its own width. The
      // easing covers the whole slide, so 0.12 is a share of eased progress, not of time.
      const slide = [
        { transform: 'none' },
        { transform: `translateX(${place === 0 ? 1.5 : -1.5}%)`, offset: 0.12 },
        open,
      ]
      move(door, slide, { delay: working, duration: OPENING, easing: 'cubic-bezier(0.6, 0, 0.25, 1)' }, elapsed)
    }
  }
  return panel
}

const STAR = 'M0 -30 L8.8 -10.5 L30 -8.3 L14 6 L18.6 27 L0 16.2 L-18.6 27 L-14 6 L-30 -8.3 L-8.8 -10.5 Z'

const LAMPS = 12
/** The star holds its breath for so long before it bursts. */
const BREATH = 700

/** A heart that beats faster and harder until it holds its breath. */
function heartbeat(beating: number): Keyframe[] {
  const whole = beating + BREATH
  const frames: Keyframe[] = []
  for (let at = 0; at < beating; ) {
    // A beat takes a quarter of the time left, between 320 and 1000 ms: from 5300 the first ones
    // are 1000, 1000 and 825. The lower bound lets the loop arrive at the end, and the outer
    // minimum keeps the last beat from passing it, as offsets may not run backwards.
    const beat = Math.min(beating - at, Math.max(320, Math.min(1000, (beating - at) * 0.25)))
    const size = 1.1 + (at / beating) * 0.25
    frames.push({ transform: 'scale(1)', offset: at / whole })
    frames.push({ transform: `scale(${size})`, offset: (at + beat * 0.25) / whole })
    at += beat
  }
  return [...frames, { transform: 'scale(1)', offset: beating / whole }, { transform: 'scale(0.45)', offset: 1 }]
}

/** Lamps light up around a star whose heart beats ever faster; they close in on it, and it bursts into the name. */
export const playSimple: Show = (event, host) => {
  const { length, elapsed } = revealTimes(event)
  const star = svgElement('svg', { class: 'simpleStar', viewBox: '-50 -50 100 100' }, svgElement('path', { d: STAR }))
  const glow = element('div', { class: 'simpleGlow' })
  const lamps = Array.from({ length: LAMPS }, () => element('i', { class: 'simpleLamp' }))
  for (const [place, lamp] of lamps.entries()) {
    // Turning comes before moving, so the lamps stand in a circle, 30 degrees apart. Their motion
    // changes opacity alone and leaves this in place.
    lamp.style.transform = `rotate(${(place * 360) / LAMPS}deg) translateY(-3.5em)`
  }
  const ring = element('div', { class: 'simpleRing' }, ...lamps)
  const show = element('div', { class: 'simpleShow' }, glow, ring, star)
  const panel = createRevealPanel({ event, host, label: 'And the winner is', room: [show] })

  const beating = Math.max(1, length - BREATH)
  for (const [place, lamp] of lamps.entries()) {
    // Counting from one puts the last lamp exactly at the end of the beating. These short fades
    // also run where less motion is wanted.
    const delay = (beating * (place + 1)) / LAMPS
    move(lamp, [{ opacity: 0.2 }, { opacity: 1 }], { delay, duration: 120 }, elapsed)
  }
  if (!wantsLessMotion()) {
    const duration = beating + BREATH
    const closing = [
      { transform: 'rotate(0deg)', easing: 'cubic-bezier(0.5, 0, 0.9, 0.6)' },
      { transform: 'rotate(300deg)', offset: beating / duration, easing: 'cubic-bezier(0.5, 0, 0.8, 0.4)' },
      { transform: 'rotate(480deg) scale(0.3)' },
    ]
    move(ring, closing, { duration }, elapsed)
    move(star, heartbeat(beating), { duration }, elapsed)
    move(glow, [{ opacity: 0 }, { opacity: 1 }], { duration, easing: 'ease-in' }, elapsed)
  }
  return panel
}
