/*
 * Drives the reaction controllers with direct pulses and with document events, under fake timers,
 * and counts the elements they leave on their surfaces and on the body. The stubs read the shared
 * flags hidden and calm at the moment of each call, so a test can flip them halfway through.
 * Controllers listen on the document, which outlives every test, so each one has to be destroyed
 * before the body is emptied.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { REACTION_EVENT, type ReactionSignal } from '../reaction-signal.ts'
import { createExtraLifeCueReceiver } from './community-cue-receiver.ts'
import { installExtraLifeReactions, setExtraLifeReactionAvailability } from './extra-life-reactions.ts'

const design = streamDesignForCollection('extra-life')!
let hidden = false
let calm = false

beforeEach(() => {
  vi.useFakeTimers()
  hidden = false
  calm = false
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)
  vi.stubGlobal('matchMedia', () => ({ matches: calm }))
  // With http, no query and a path outside /src/, isPrivatePage answers false, so tests start on a
  // page that is on stream.
  vi.stubGlobal('location', { protocol: 'http:', search: '', pathname: '/browser/foreground/live' })
})
afterEach(() => {
  // Installing without a design destroys a surface's controller and takes its listeners off the
  // document. After replaceChildren this query would no longer find the surfaces, and their
  // controllers would go on hearing the signals of later tests.
  for (const surface of document.querySelectorAll<HTMLElement>('body > *'))
    installExtraLifeReactions(surface, undefined)
  // The switches are written on the root element, which emptying the body doesn't reset.
  setExtraLifeReactionAvailability()
  document.body.replaceChildren()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Without a frame the surface is a charity panel: it reacts, but it gets no artwork.
 */
function createSurface(frame?: 'gameplay' | 'camera'): HTMLElement {
  const surface = document.createElement('section')
  if (frame) surface.dataset.streamFrame = frame
  else surface.className = 'charity'
  document.body.append(surface)
  return surface
}

/**
 * The id defaults to the kind, so two plain signals of one kind count as the same happening.
 */
const signal = (kind: string, id = kind, more: Partial<ReactionSignal> = {}): ReactionSignal => ({
  type: REACTION_EVENT,
  kind,
  id,
  at: Date.now(),
  ...more,
})
const tell = (detail: ReactionSignal) => document.dispatchEvent(new CustomEvent(REACTION_EVENT, { detail }))
const layers = () => document.querySelectorAll('body > .qivExtraLifeScreenCelebration')

test('a surface answers each happening once, while it is fresh', () => {
  const surface = createSurface()
  const controller = installExtraLifeReactions(surface, design)!
  // 11,000 ms is past the 10,000 ms for which a signal is fresh.
  expect(controller.pulse(signal('winner', 'old', { at: Date.now() - 11_000 }))).toBe(false)
  expect([controller.pulse(signal('winner')), controller.pulse(signal('winner'))]).toEqual([true, false])
  expect(surface.children).toHaveLength(1)
  vi.advanceTimersByTime(3000)
  expect([surface.children.length, surface.dataset.extraLifeReaction]).toEqual([0, undefined])

  // A signal refused on a hidden page still uses up its id, so it doesn't play late when the page
  // is seen again.
  hidden = true
  expect(controller.pulse(signal('winner', 'unseen'))).toBe(false)
  hidden = false
  expect(controller.pulse(signal('winner', 'unseen'))).toBe(false)
})

test('a milestone is a greater thing', () => {
  const surface = createSurface()
  installExtraLifeReactions(surface, design)!.pulse(signal('milestone', '1', { milestone: 100 }))
  expect(surface.firstElementChild!.children).toHaveLength(13)
  // A milestone lasts 4000 ms, so it must outlive the 3000 ms of the other kinds.
  vi.advanceTimersByTime(3000)
  expect(surface.children).toHaveLength(1)
  vi.advanceTimersByTime(1000)
  expect(surface.children).toHaveLength(0)
})

test('the page celebrates a gift once, however many surfaces answer it, and never for who wants it calm', () => {
  const frames = [createSurface('gameplay'), createSurface('camera')]
  // The celebration hangs on extraLifeCelebrationMotion, not on motion, so it still plays here.
  // Without artwork, the reaction is a frame's only child.
  const still = { ...design, motion: false, extraLifeArtwork: false }
  for (const frame of frames) installExtraLifeReactions(frame, still)
  tell(signal('gift'))
  expect(frames.map(({ children }) => children.length)).toEqual([1, 1])
  // Of the 30 pieces, those at 0, 5, 10, 15, 20 and 25 are pictures, which makes 6.
  expect([layers().length, layers()[0]!.children.length, layers()[0]!.querySelectorAll('img').length]).toEqual([
    1, 30, 6,
  ])
  for (const frame of frames) installExtraLifeReactions(frame, undefined)
  expect(layers()).toHaveLength(0)

  // Less motion drops only the layer over the page; the surface itself still answers with true.
  calm = true
  const card = createSurface()
  expect(installExtraLifeReactions(card, design)!.pulse(signal('donation'))).toBe(true)
  expect(layers()).toHaveLength(0)
})

test('a feature that is switched off celebrates nothing', () => {
  const surface = createSurface()
  const controller = installExtraLifeReactions(surface, design)!
  // A gift hangs on the switch for alerts and a donation on the one for charity, so only the
  // donation plays.
  setExtraLifeReactionAvailability([{ id: 'alerts', enabled: false }])
  expect([controller.pulse(signal('gift')), controller.pulse(signal('donation'))]).toEqual([false, true])
  setExtraLifeReactionAvailability([{ id: 'charity', enabled: false }])
  // Switching off only writes to the root element; a reaction that is already running ends with
  // the next update.
  controller.update(design)
  expect([surface.children.length, layers().length]).toEqual([0, 0])
})

test('a preview plays samples alone, and a page on stream none', () => {
  const surface = createSurface()
  const controller = installExtraLifeReactions(surface, design)!
  const sample = (id: string) => signal('donation', id, { preview: true })
  expect(controller.pulse(sample('live'))).toBe(false)
  // The location is read anew with each pulse, so the same controller now behaves as a preview's.
  vi.stubGlobal('location', { protocol: 'http:', search: '?preview=1', pathname: '/' })
  expect([controller.pulse(signal('donation', 'real')), controller.pulse(sample('sample'))]).toEqual([false, true])
  // A sample survives a design whose reactions are off, since those settings hold for real signals
  // only.
  controller.update({ ...design, extraLifeReactions: false })
  expect(surface.children).toHaveLength(1)
})

test('artwork stands on frames for as long as they wear the design', () => {
  const [game, camera, card] = [createSurface('gameplay'), createSurface('camera'), createSurface()]
  for (const surface of [game, camera, card]) installExtraLifeReactions(surface, design)
  // Gameplay wears a logo and the dice, two images. The camera has only the pattern, which is a
  // background and not an image, and the card has nothing.
  expect([game, camera, card].map((surface) => surface.querySelectorAll('img').length)).toEqual([2, 0, 0])
  expect(camera.children).toHaveLength(1)
  installExtraLifeReactions(game, streamDesignForCollection('aurora'))
  expect(game.children).toHaveLength(0)
  tell(signal('gift'))
  expect(game.children).toHaveLength(0)
})

test('a community’s moment plays once on each page that is open by then', () => {
  const heard: unknown[] = []
  const hear = (event: Event) => heard.push((event as CustomEvent).detail)
  document.addEventListener(REACTION_EVENT, hear)
  const page = createExtraLifeCueReceiver()
  const cue = (id: string) => ({ id, at: Date.now() })
  // The first call only sets what counts as history, even without a cue, so "one" is news to this
  // page but not to the late one. "Two" arrives while the page is hidden and is remembered without
  // being played.
  page.receive(null)
  page.receive(cue('one'))
  page.receive(cue('one'))
  const late = createExtraLifeCueReceiver()
  late.receive(cue('one'))
  hidden = true
  page.receive(cue('two'))
  hidden = false
  page.receive(cue('two'))
  expect(heard).toEqual([expect.objectContaining({ kind: 'community', id: 'one' })])
  document.removeEventListener(REACTION_EVENT, hear)
})
