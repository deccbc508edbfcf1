/*
 * Collects animation frames in a list instead of running them, so that a test decides when a frame
 * comes. The list's heights are made up too, and reads of `scrollHeight` are counted to show how
 * often the page is measured.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../core/wait.ts'
import { containHistory } from './history-pager.ts'

let frames: FrameRequestCallback[]

beforeEach(() => {
  frames = []
  vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame))
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => vi.unstubAllGlobals()
})

function history(scrollHeight: number) {
  const list = document.createElement('div')
  const size = { scrollHeight }
  const measured = vi.fn(() => size.scrollHeight)
  Object.defineProperties(list, { scrollHeight: { get: measured }, clientHeight: { value: 420 } })
  document.body.replaceChildren(list)
  containHistory(list, 'Unified chat history')
  const bar = list.previousElementSibling as HTMLElement
  return { list, bar, size, measured }
}

/**
 * Mutation observers report in a microtask, so they have run once this wait is over.
 */
const observed = () => wait(0)

test('shows its jump bar once the list is long, measured once a frame', async () => {
  const { list, bar, size, measured } = history(100)
  expect([bar.hidden, bar.style.display]).toEqual([true, 'none'])
  // `containHistory` has measured once by itself; only what follows should count.
  measured.mockClear()
  size.scrollHeight = 900
  for (let row = 0; row < 5; row++) {
    list.append(document.createElement('p'))
    await observed()
  }
  expect(measured).not.toHaveBeenCalled()
  expect(frames).toHaveLength(1)
  frames.pop()?.(0)
  expect([bar.hidden, bar.style.display]).toEqual([false, ''])
  list.append(document.createElement('p'))
  await observed()
  // The first frame was taken out of the list, so this one is new: running a frame allows the next
  // to be asked for.
  expect(frames).toHaveLength(1)
})

// With a height of 900, a reversed list has its top at -900 and its end at 0. No frame runs here,
// so each button writes the position once.
test.each([
  ['column', 0, 900],
  ['column-reverse', -900, 0],
])('jumps to the ends of a %s list', (flexDirection, top, end) => {
  const { list, bar } = history(900)
  list.style.cssText = `display: flex; flex-direction: ${flexDirection}`
  const scrolled = vi.spyOn(list, 'scrollTop', 'set')
  for (const button of bar.querySelectorAll('button')) button.click()
  expect(scrolled.mock.calls).toEqual([[top], [end]])
  expect(document.activeElement).toBe(list)
})

test('reaches the end also when more rows join there on the way', () => {
  const { list, bar, size } = history(900)
  const scrolled = vi.spyOn(list, 'scrollTop', 'set')
  bar.querySelectorAll('button')[1]!.click()
  // This frame finds 900 unchanged and asks for another. That one finds 5000 and jumps again, and
  // the loop then ends after four frames without growth.
  frames.pop()!(0)
  size.scrollHeight = 5000
  frames.pop()!(0)
  while (frames.length > 0) frames.pop()!(0)
  expect(scrolled.mock.calls).toEqual([[900], [5000]])
})

test('contains a list once', () => {
  const { list } = history(900)
  containHistory(list, 'Unified chat history')
  expect(document.querySelectorAll('.historyNavigation')).toHaveLength(1)
})
