/*
 * Checks that a keyed list builds rows only for new keys and changes the page no more than it
 * must.
 */
import { expect, test, vi } from 'vitest'
import { replaceKeyedChildren } from './keyed-children.ts'

function keyedList() {
  const container = document.createElement('ul')
  // Neither of these has a key, so the first `show` has to clear them away.
  container.append('stray text', document.createElement('li'))
  const build = vi.fn((name: string) => Object.assign(document.createElement('li'), { textContent: name }))
  const changes = new MutationObserver(() => {})
  // The callback stays empty, as `takeRecords` hands over the waiting changes at once and empties
  // the queue.
  changes.observe(container, { childList: true })
  return {
    build,
    changes: () => changes.takeRecords().length,
    rows: () => [...container.childNodes],
    names: () => [...container.childNodes].map((row) => row.textContent),
    show: (...names: string[]) => replaceKeyedChildren(container, names, (name) => name, build),
  }
}

test('keeps unchanged rows and builds only new ones', () => {
  const list = keyedList()
  list.show('a', 'b')
  expect(list.names()).toEqual(['a', 'b'])
  const [a] = list.rows()
  list.changes()
  list.show('a', 'b')
  expect(list.build).toHaveBeenCalledTimes(2)
  expect(list.changes()).toBe(0)
  list.show('c', 'a')
  // One removal for "b" and one insertion for "c" before "a", which itself never moves.
  expect(list.changes()).toBe(2)
  expect(list.names()).toEqual(['c', 'a'])
  expect(list.rows()[1]).toBe(a)
  expect(list.build).toHaveBeenCalledTimes(3)
  list.show()
  expect(list.rows()).toEqual([])
})

test('gives two items with one key a row each', () => {
  const list = keyedList()
  list.show('a')
  const [a] = list.rows()
  // The first "a" takes the old row, which can be used only once, so the second is built.
  list.show('a', 'a')
  expect(list.rows()[0]).toBe(a)
  expect(list.names()).toEqual(['a', 'a'])
})
