/*
 * Plays a tour of two steps through the buttons that a creator would press, on a page with little
 * more than the controls it points at. The clock is fake, so waiting for a control takes no real
 * time: `press` clicks and lets promises settle, and `pass` moves the time on. What the card then
 * says, and which hooks ran, is what the tests look at.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { element } from './element.ts'
import { createGuidedTour, type TourHooks } from './guided-tour.ts'
import type { GuidedTour } from './tour.ts'

const tour: GuidedTour = {
  id: 'poll',
  title: 'Ask my viewers',
  steps: [
    { title: 'Question', text: 'Write it.', selector: '#question', route: 'polls' },
    { title: 'Start', text: 'Press it.', selector: '#start', unavailable: 'Polls are off.' },
  ],
}

beforeEach(() => {
  vi.useFakeTimers()
  // The test's page lays nothing out.
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(() => [{}] as unknown as DOMRectList)
  document.body.replaceChildren(element('input', { id: 'question' }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const words = (name: string) => document.querySelector(`.qivTour${name}`)!.textContent
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Hidden buttons are passed over, and a disabled one throws, so a test can prove that the way on
 * is closed by expecting a rejection.
 */
async function press(label: string): Promise<void> {
  const button = [...document.querySelectorAll<HTMLButtonElement>('.qivTour button')].find(
    ({ textContent, hidden }) => textContent === label && !hidden,
  )
  if (!button || button.disabled) throw new Error(`"${label}" can't be pressed.`)
  button.click()
  await pass()
}

async function begin(hooks: TourHooks = {}) {
  const guide = createGuidedTour(hooks)
  guide.start(tour)
  await pass()
  return guide
}

test('a control that comes late is shown, and one that never comes keeps the tour where it is', async () => {
  const onFinish = vi.fn()
  await begin({ onFinish })
  await press('Next')
  // The first look comes at once and thirty more follow, 100 ms apart, so the last one is at 3000
  // ms.
  await pass(3100)
  expect(words('Status')).toBe('Polls are off.')
  await expect(press('Review my checks')).rejects.toThrow()
  document.body.append(element('button', { id: 'start', disabled: true }))
  await press('Retry')
  expect(words('Status')).toContain('the tour does not unlock it')
  await press('Skip')
  expect(words('Status')).toMatch(/^1 step\(s\) were skipped/)
  await press('Close guide')
  expect(onFinish).toHaveBeenCalledWith(1)
})

test('a control that is locked for a moment after its press keeps the tour no longer than that', async () => {
  const start = element('button', { id: 'start' })
  document.body.append(start)
  await begin()
  await press('Next')
  // The guide notices this at its next look, within 100 ms, and locks Next until a later look
  // finds the control enabled again.
  start.disabled = true
  // The page moves, and the ring with it.
  dispatchEvent(new Event('transitionend'))
  await pass(100)
  await expect(press('Review my checks')).rejects.toThrow()
  start.disabled = false
  await pass(100)
  await press('Review my checks')
})

test('a step that was skipped first and done later counts as done', async () => {
  document.body.append(element('button', { id: 'start' }))
  await begin()
  await press('Skip')
  await press('Back')
  // Next takes step 0 out of the skipped ones, so the review counts none.
  await press('Next')
  await press('Review my checks')
  expect(words('Status')).toContain('You followed the instructions')
})

test('what isn’t ready yet keeps the creator on the step', async () => {
  await begin({ check: () => ({ ready: false, text: 'Connect first.' }) })
  await press('Next')
  expect([words('Status'), words('Progress')]).toEqual(['Connect first.', 'Ask my viewers · step 1 of 2'])
})

test('whatever was still on its way when the tour ended is dropped, and a pause keeps its place', async () => {
  let open = () => {}
  const hooks = { prepare: () => new Promise<void>((done) => (open = done)), onExit: vi.fn(), onPause: vi.fn() }
  const guide = await begin(hooks)
  // The step still waits for `prepare` here. Opening it afterwards must not bring the card back.
  guide.exit()
  open()
  await pass(100)
  expect([guide.active, document.querySelector<HTMLElement>('.qivTour')!.hidden]).toEqual([false, true])
  guide.start(tour)
  await press('Pause')
  // The one exit is the earlier one: a pause has its own hook and doesn't count as an exit.
  expect([hooks.onExit.mock.calls.length, hooks.onPause.mock.calls.length, guide.active]).toEqual([1, 1, false])
})
