/*
 * Checks which zIndex values `passed` hands out when a layer moves past the nearest one it
 * overlaps, in both directions and at the limits 1 and 100.
 */
import { expect, test } from 'vitest'
import { passed } from './layer-order.ts'

const at = (id: string, zIndex: number) => ({ id, zIndex })

// In the shared front, own and top both have 100, so top drops to 99 for the order to change.
test.each([
  ['the next one in front', at('own', 10), [at('far', 40), at('near', 10)], true, { own: 11 }],
  ['the next one behind', at('own', 10), [at('far', 2), at('near', 7)], false, { own: 6 }],
  ['one at the very front, by trading places', at('own', 60), [at('top', 100)], true, { top: 60, own: 100 }],
  ['one that shares the front', at('own', 100), [at('top', 100)], true, { top: 99, own: 100 }],
  ['one at the very back', at('own', 5), [at('last', 1)], false, { last: 5, own: 1 }],
])('a picture passes %s', (_, own, others, forward, order) => {
  expect(Object.fromEntries(passed(own, others, forward)!.order)).toEqual(order)
})

test('one that is in front already stays', () => {
  expect(passed(at('own', 10), [at('behind', 3)], true)).toBeUndefined()
})
