/*
 * Checks order, limit, age and discarding of held deliveries, on a clock that starts at 0 so that
 * ages are easy to reckon.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStartupDeliveryHold } from './startup-delivery-hold.ts'

beforeEach(() => vi.useFakeTimers({ now: 0 }))
afterEach(() => vi.useRealTimers())

test('keeps deliveries in order until it is released, and is then out of the way', () => {
  const hold = createStartupDeliveryHold<number>()
  expect([hold.hold([1, 2]), hold.hold([3])]).toEqual([true, true])
  expect(hold.release()).toEqual([1, 2, 3])
  expect(hold.release()).toEqual([])
  // After the release nothing is kept, and `false` tells the caller to deliver the item itself.
  expect(hold.hold([4])).toBe(false)
  expect(hold.size).toBe(0)
})

test('keeps the newest when there are too many', () => {
  const hold = createStartupDeliveryHold<number>(3)
  hold.hold([1, 2])
  hold.hold([3, 4, 5])
  // The limit spans both calls: of 1 to 5 the last three stay.
  expect(hold.release()).toEqual([3, 4, 5])
})

test('drops what is older than the limit at release', () => {
  const hold = createStartupDeliveryHold<string>(20, 10_000)
  hold.hold(['a millisecond too old'])
  vi.setSystemTime(1)
  hold.hold(['just fresh'])
  vi.setSystemTime(10_001)
  // At 10,001 the first item is 10,001 ms old and drops out; the second is exactly 10,000, which
  // still counts as fresh.
  expect(hold.release()).toEqual(['just fresh'])
})

test('forgets what was called off', () => {
  const hold = createStartupDeliveryHold<{ id: number }>()
  hold.hold([{ id: 1 }, { id: 2 }, { id: 3 }])
  hold.discard(({ id }) => id <= 2)
  expect(hold.release()).toEqual([{ id: 3 }])
})
