/*
 * Runs the repeated look for a control on fake timers, counting the calls of querySelectorAll.
 */
import { expect, test, vi } from 'vitest'
import { focusFoundControl } from './found-control.ts'

test('waits for a control that is drawn late, but not for ever', () => {
  vi.useFakeTimers()
  const looks = vi.spyOn(document, 'querySelectorAll')
  focusFoundControl('#refreshTwitch')
  vi.advanceTimersByTime(200)
  document.body.innerHTML = '<button id="refreshTwitch"></button>'
  const button = document.querySelector('button')!
  button.getClientRects = () => [{}] as unknown as DOMRectList
  vi.advanceTimersByTime(80)
  // Looks at 0, 80 and 160 ms miss; the one at 240 ms finds the button.
  expect([document.activeElement, looks.mock.calls.length]).toEqual([button, 4])
  looks.mockClear()
  focusFoundControl('#neverDrawn')
  vi.advanceTimersByTime(60_000)
  // One look at once and twelve retries.
  expect(looks).toHaveBeenCalledTimes(13)
})
