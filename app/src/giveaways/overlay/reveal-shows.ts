/*
 * Plays three ways of revealing a winner: a reel of names, a vault and a star. Each takes its
 * length and the time already elapsed from the event, builds its drawing into a reveal panel, and
 * returns something that can be cancelled. Motions are set to the elapsed time and not started
 * from zero, so a show that is joined late still ends on time. Viewers who want less motion get a
 * calmer variant.
 */
import { element } from '@qiv/events/element'
import { createNamesReel } from './names-reel.ts'
import { type Reveal, type RevealEvent, revealTimes, wantsLessMotion } from './reveal-event.ts'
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
  // The reel stops before the show does: of 6000 ms it rolls for 5300 and rests for 700. The lower
  // limit of 1 keeps the duration positive when the show is shorter than the rest.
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
  // Without a reel the window would stay empty, so the names are called on the panel instead.
  if (!reel) callNames(panel, event)
  return {
    cancel() {
      // The reel runs apart from the panel, so cancelling has to end both.
      reel?.stop()
      panel.cancel()
    },
  }
}

/** Starts a motion of the show where it is by now. */
function move(target: Element, frames: Keyframe[], timing: KeyframeAnimationOptions, elapsed: number): void {
  // Filling both ways holds the first frame during a delay and the last one after the end;
  // otherwise the opened doors would jump shut again.
  const motion = target.animate(frames, { fill: 'both', ...timing })
  // The delay counts as part of this time. With a delay of 4900 and 2000 elapsed, the motion
  // begins 2900 ms from now.
  motion.currentTime = elapsed
}

/**
 * Each spoke is a line through the centre, so three of them, 60 degrees apart, give six arms.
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
  const lamps = [0.28, 0.54, 0.8].map((share) => ({ lamp: element('i', { class: 'vaultLamp' }), at: share }))
  // Puts the doors where the slide below also ends. With less motion there is no slide, and this
  // is what opens them.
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

  // The doors take the last 1100 ms. A show of 6000 leaves 4900 for the handle, and the lamps
  // light at 1372, 2646 and 3920.
  const working = Math.max(1, length - OPENING)
  for (const { lamp, at } of lamps) {
    const light = () => lamp.classList.add('lit')
    // A lamp whose time has passed lights at once; the others wait for the remainder. At 2000
    // elapsed, the first is lit and the second follows after 646 ms.
    if (elapsed >= working * at) light()
    else panel.later(light, working * at - elapsed)
  }
  if (!wantsLessMotion()) {
    // Equal neighbours are pauses: the handle rests at 250, 70 and 430 degrees. Each lamp's share
    // of the time falls just after such a rest begins. Both lists must stay equally long.
    const stops = [0, 250, 250, 70, 70, 430, 430]
    const offsets = [0, 0.26, 0.32, 0.52, 0.58, 0.79, 1]
    const frames = stops.map((turn, place) => ({
      transform: `rotate(${turn}deg)`,
      offset: offsets[place]!,
      easing: 'cubic-bezier(0.5, 0, 0.2, 1.25)',
    }))
    move(handle, frames, { duration: working }, elapsed)
    // Fades the handle while its door is already sliding: in a show of 6000, from 5450 to 5725.
    move(handle, [{ opacity: 1 }, { opacity: 0 }], { delay: working + OPENING / 2, duration: OPENING / 4 }, elapsed)
    for (const [place, door] of doors.entries()) {
      const open = { transform: `translateX(${place === 0 ? -105 : 105}%)` }
      // Before it opens, each door first gives a little in the other direction, as if a lock were
      // released.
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

/** A ring closes around a star; then the star makes room for the name. */
export const playSimple: Show = (event, host) => {
  const { length, elapsed } = revealTimes(event)
  // With a path length of 1, the dash offset counts in whole rings whatever the radius. The
  // rotation moves the start from the right-hand side to the top.
  const ring = svgElement('circle', { class: 'simpleRing', r: 44, pathLength: '1', transform: 'rotate(-90)' })
  const drawing = svgElement(
    'svg',
    { class: 'simpleStar', viewBox: '-50 -50 100 100' },
    svgElement('circle', { class: 'simpleTrack', r: 44 }),
    ring,
    svgElement('path', { d: STAR }),
  )
  const panel = createRevealPanel({ event, host, label: 'And the winner is', room: [drawing] })
  const still = wantsLessMotion()
  // Without motion, the ring takes a step for each tenth.
  const easing = still ? 'steps(10)' : 'linear'
  move(ring, [{ strokeDashoffset: 1 }, { strokeDashoffset: 0 }], { duration: Math.max(1, length), easing }, elapsed)
  if (!still) {
    // The star swells until 160 ms, is back at 600 and rests for the remainder of the second.
    // Being endless, it can be joined at any elapsed time.
    const beat = [{ transform: 'none' }, { transform: 'scale(1.14)', offset: 0.16 }, { transform: 'none', offset: 0.6 }]
    move(drawing.lastElementChild!, [...beat, { transform: 'none' }], { duration: 1000, iterations: Infinity }, elapsed)
  }
  return panel
}
