/*
 * Checks that typography reaches a page and a frame whose document only becomes available later,
 * and that it can be taken off both again.
 */
import { expect, test } from 'vitest'
import { applyProjectTypography } from './project-typography.ts'

test('a frame that loads late gets the latest typeface', () => {
  const inside = document.implementation.createHTMLDocument()
  const frame = document.createElement('iframe')
  let loaded: Document | null = null
  // Null until the test sets it, so both calls find no document to write to. The load listener
  // then reads the latest choice, which is why Georgia arrives and not mono.
  Object.defineProperty(frame, 'contentDocument', { get: () => loaded })
  const root = document.documentElement
  const page = { documentElement: root, querySelectorAll: () => [frame] } as unknown as Document
  applyProjectTypography({ font: 'mono' }, page)
  applyProjectTypography({ font: 'georgia', textColor: '#abcdef' }, page)
  loaded = inside
  frame.dispatchEvent(new Event('load'))
  const fontOf = ({ style }: HTMLElement) => style.getPropertyValue('--qiv-project-font')
  expect([root, inside.documentElement].map(fontOf)).toEqual(['Georgia, serif', 'Georgia, serif'])
  applyProjectTypography(undefined, page)
  expect([root, inside.documentElement].map(fontOf)).toEqual(['', ''])
  expect(root.hasAttribute('data-qiv-project-font')).toBe(false)
})
