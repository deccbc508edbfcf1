/*
 * Checks that markStatusRegion leaves the matching role alone, replaces aria-live, adds
 * aria-atomic, and writes nothing on the second call.
 */
import { expect, test, vi } from 'vitest'
import { markStatusRegion } from './status-region.ts'

test('writes only what differs', () => {
  const element = document.createElement('p')
  element.setAttribute('role', 'status')
  element.setAttribute('aria-live', 'assertive')
  const write = vi.spyOn(element, 'setAttribute')
  markStatusRegion(element)
  markStatusRegion(element)
  expect(write.mock.calls).toEqual([
    ['aria-live', 'polite'],
    ['aria-atomic', 'true'],
  ])
})
