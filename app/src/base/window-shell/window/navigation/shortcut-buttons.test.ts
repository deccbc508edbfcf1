/*
 * Clicks one button for each combination of data attributes and checks which navigation method is
 * called with which place. The click starts on an element inside the button, so finding the
 * enclosing button is tested too.
 */
import { expect, test, vi } from 'vitest'
import { followShortcutButtons } from './shortcut-buttons.ts'

test.each([
  ['data-route="live" data-go="home"', 'openSidebarRoute', 'live'],
  ['data-go="stream" data-stream-section="giveaways"', 'showStreamSection', 'giveaways'],
  ['data-go="stream"', 'showArea', 'stream'],
  ['data-go="platforms" data-stream-section="alerts"', 'showArea', 'platforms'],
  ['data-stream-section="alerts"', 'showArea', 'home'],
] as const)('a button with %s leads there', (marks, operation, place) => {
  const navigation = { openSidebarRoute: vi.fn(), showArea: vi.fn(), showStreamSection: vi.fn() }
  const root = document.createElement('div')
  root.innerHTML = `<button ${marks}><b>Open</b></button>`
  followShortcutButtons(root, navigation)
  root.querySelector('b')!.click()
  // Collects the calls of all three mocks, so a second, unwanted call fails the test as well.
  const calls = Object.entries(navigation).flatMap(([name, called]) => called.mock.calls.map((call) => [name, ...call]))
  expect(calls).toEqual([[operation, place]])
})
