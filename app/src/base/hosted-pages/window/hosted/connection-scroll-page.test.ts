/*
 * Checks the page's side of the scroll bridge by dispatching real events and reading back the
 * lines it writes to the console. The spy on `console.debug` collects the lines, `said` decodes
 * and empties them, and `happens` tells whether the page's default action was left alone. Each
 * test has to install the bridge itself and drop the first height message if it isn't of interest.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { readScrollMessage } from '../../connection-scroll.ts'
import { installConnectionScroll } from './connection-scroll-page.ts'

const token = 'QIV_CONNECTION_SCROLL:1:'
let lines: string[] = []
/**
 * Empties the list while reading, so each call returns only what was said since the last one.
 */
const said = () => lines.splice(0).map((line) => readScrollMessage(line, token))

beforeEach(() => {
  lines = []
  vi.spyOn(console, 'debug').mockImplementation((line: string) => void lines.push(line))
  document.body.innerHTML = '<main><button>One</button><input><div id="list" style="overflow-y: auto"></div></main>'
  // The fraction shows the rounding: 899.2 has to be told as 900.
  vi.spyOn(document.body, 'getBoundingClientRect').mockReturnValue({ height: 899.2 } as DOMRect)
})
// An empty token only runs the stored cleanup, which keeps listeners on the window and document
// from reaching into the next test.
afterEach(() => installConnectionScroll(''))

const button = () => document.querySelector('button')!

/** Answers whether the page kept the event to itself. */
const happens = (target: Element, event: Event) => target.dispatchEvent(event)
/**
 * Must be cancelable, or `preventDefault` would do nothing and `happens` would always answer true.
 */
const press = (key: string, more = {}) =>
  new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })
/** The page of the tests makes wheel events without keys. */
const turn = (deltaY: number, keys = {}) =>
  Object.assign(new WheelEvent('wheel', { deltaY, bubbles: true, cancelable: true }), keys)

test('tells the page’s height and passes scrolling on', () => {
  installConnectionScroll(token)
  expect(happens(button(), turn(120))).toBe(false)
  expect(happens(button(), press('PageDown'))).toBe(false)
  expect(said()).toEqual([
    { type: 'height', value: 900 },
    { type: 'wheel', value: 120, mode: 0 },
    { type: 'key', value: 'PageDown' },
  ])
})

test('leaves the page what it can use itself', () => {
  installConnectionScroll(token)
  said()
  const list = document.getElementById('list')!
  // Moves 50 across and 1 down, so it counts as sideways although `deltaY` isn't zero.
  const sideways = new WheelEvent('wheel', { deltaX: 50, deltaY: 1, bubbles: true, cancelable: true })
  vi.spyOn(list, 'clientHeight', 'get').mockReturnValue(100)
  // With 300 of content in a box of 100 at the top, 300 - 100 - 0 - 1 = 199 is left downward and
  // nothing upward. So the list keeps the turn down, and the turn up goes to the window.
  vi.spyOn(list, 'scrollHeight', 'get').mockReturnValue(300)
  expect(happens(document.querySelector('input')!, press('ArrowDown'))).toBe(true)
  expect(happens(button(), press('End', { ctrlKey: true }))).toBe(true)
  expect(happens(button(), turn(120, { ctrlKey: true }))).toBe(true)
  expect(happens(button(), sideways)).toBe(true)
  expect(happens(list, turn(120))).toBe(true)
  expect(said()).toEqual([])
  expect(happens(list, turn(-120))).toBe(false)
})

test('gives up when it is switched off, or when the page is too tall', () => {
  installConnectionScroll(token)
  installConnectionScroll('')
  said()
  expect(happens(button(), turn(120))).toBe(true)
  // Only has to exceed `tallestPage`. The fallback is then the sole message, with no height before
  // it.
  vi.mocked(document.body.getBoundingClientRect).mockReturnValue({ height: 200_001 } as DOMRect)
  installConnectionScroll(token)
  expect(said()).toEqual([{ type: 'fallback' }])
  expect(happens(button(), turn(120))).toBe(true)
})
