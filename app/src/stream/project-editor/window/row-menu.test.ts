/*
 * Checks that an open row menu closes on scrolling only if its button has moved, using a button
 * whose place the test sets.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { element } from '../../../base/page-tools/window/index.ts'
import { createRowMenu } from './row-menu.ts'

const button = element('button')
/**
 * The mocked rectangle reads this at each call, so changing it moves the button.
 */
let top = 100

beforeEach(() => {
  top = 100
  vi.spyOn(button, 'getBoundingClientRect').mockImplementation(() => new DOMRect(40, top, 20, 20))
  // Filled in only where the test's DOM lacks popovers.
  for (const name of ['showPopover', 'hidePopover'] as const) HTMLElement.prototype[name] ??= () => {}
})

test('a menu stays while something else scrolls, and closes once its own button has moved', () => {
  const menu = createRowMenu()
  document.body.append(button, menu.root)
  menu.toggle(button, 'Actions for Live chat', [{ label: 'Remove', choose() {} }])
  const isOpen = () => button.getAttribute('aria-expanded')
  for (const type of ['scroll', 'resize']) dispatchEvent(new Event(type))
  expect(isOpen()).toBe('true')
  top = 60
  // The button has moved 40 pixels, well over the 1 allowed. The event does not bubble, so only a
  // capturing listener on the window hears it.
  document.body.dispatchEvent(new Event('scroll'))
  expect(isOpen()).toBe('false')
})
