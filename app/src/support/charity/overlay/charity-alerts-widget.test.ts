import { expect, test } from 'vitest'
import { CharityCursor } from './charity-alerts-widget.ts'

test('a page plays what is new in the feed that it knows, and never history', () => {
  const cursor = new CharityCursor()
  const hear = (feed: string, last: number) =>
    cursor.take({ feed, cursor: last, events: Array.from({ length: last }, (_, index) => ({ cursor: index + 1 })) })
  const nothing = { feed: '', cursor: 0, events: [] }
  expect(hear('one', 3)).toEqual([])
  expect(hear('one', 5)).toEqual([{ cursor: 4 }, { cursor: 5 }])
  expect(hear('one', 5)).toEqual([])
  // Off air, a page is told that nothing happened. What another scene has celebrated meanwhile is history.
  cursor.rest()
  cursor.take({ events: [], providerRead: false })
  expect([hear('one', 6), hear('one', 7)]).toEqual([[], [{ cursor: 7 }]])
  // Switched off and on, another campaign, another run of the app: all begin anew.
  expect([cursor.take(nothing), hear('one', 8), hear('two', 9)]).toEqual([[], [], []])
  expect(hear('two', 10)).toEqual([{ cursor: 10 }])
})

test('what is confirmed before a page has asked for the first time is news to it', () => {
  const opened = Date.now()
  expect(Number(new CharityCursor().query.at)).toBeGreaterThanOrEqual(opened)
})
