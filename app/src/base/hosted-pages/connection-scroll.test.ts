/*
 * Checks which console lines count as scroll messages and where each message moves the panel.
 */
import { expect, test } from 'vitest'
import { readScrollMessage, type ScrollMessage, scrolledTo } from './connection-scroll.ts'

const token = 'QIV_CONNECTION_SCROLL:1:'

test.each([
  ['{"type":"height","value":1700}', { type: 'height', value: 1700 }],
  ['{"type":"height","value":250000}', undefined],
  ['{"type":"height","value":0}', undefined],
  ['{"type":"height","value":"1700"}', undefined],
  ['{"type":"fallback"}', { type: 'fallback' }],
  ['{"type":"focus","top":1}', undefined],
  ['{"type":"key","value":"Enter"}', undefined],
  ['{"type":"key","value":"End"}', { type: 'key', value: 'End' }],
  ['{"type":"constructor"}', undefined],
  ['{', undefined],
])('reads %s', (line, message) => {
  expect(readScrollMessage(token + line, token)).toEqual(message)
})

// The line itself is valid, so only the token decides. Every text starts with an empty token,
// which is why that case needs its own refusal.
test('lines of an earlier install, or without one, say nothing', () => {
  const line = `${token}{"type":"fallback"}`
  expect(readScrollMessage(line, 'QIV_CONNECTION_SCROLL:2:')).toBeUndefined()
  expect(readScrollMessage(line, '')).toBeUndefined()
})

test.each<[ScrollMessage, number]>([
  [{ type: 'wheel', value: 3, mode: 1 }, 160],
  [{ type: 'wheel', value: -30, mode: 0 }, 70],
  [{ type: 'wheel', value: 5, mode: 2 }, 700],
  [{ type: 'focus', top: 800, bottom: 840 }, 556],
  [{ type: 'focus', top: -250, bottom: -200 }, 34],
  [{ type: 'focus', top: 0, bottom: 40 }, 100],
  [{ type: 'key', value: 'PageDown' }, 610],
  [{ type: 'key', value: 'ArrowUp' }, 60],
  [{ type: 'key', value: 'End' }, 2000],
])('%j scrolls the panel to %i', (message, position) => {
  // Three wheel lines give 100 + 3 × 20 = 160, while five pages are capped at one: 100 + 600. The
  // element ending at 840 lies at 200 + 840 = 1040 in the panel, so 1040 − 600 + 16 = 456 is
  // added, giving 556.
  const panel = { scrollTop: 100, visibleHeight: 600, scrollHeight: 2000, pageOffset: 200 }
  expect(scrolledTo(message, panel)).toBe(position)
})
