/*
 * Checks which stream events and goal changes make the crowd celebrate. The clock is handed in as
 * a number and goals are compared as a before and an after, so no case has to wait or keep state.
 */
import { expect, test } from 'vitest'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { alertPartyMoment, communityGoalReached, goalNewlyReached, goalReachedCounts } from './tavrin-party.ts'

test.each<[AlertEvent, string | undefined]>([
  [{ eventType: 'Raid' }, 'raid'],
  [{ eventType: 'Incoming Raid' }, 'raid'],
  [{ eventType: 'Host', giftQuantity: 0 }, 'raid'],
  [{ eventType: 'Raid', createdAt: new Date(0).toISOString() }, undefined],
  [{ eventType: 'Raid', createdAt: 'not a time' }, undefined],
  [{ eventType: 'Gifted subscriptions', giftQuantity: 5 }, 'gifted-subs'],
  [{ eventType: 'Gifted subscriptions', giftQuantity: 4 }, undefined],
  [{ eventType: 'Gift', giftName: 'Gifted Subscription', giftQuantity: 5 }, 'gifted-subs'],
  [{ eventType: 'Membership', giftName: 'YouTube Membership', giftQuantity: 20 }, 'gifted-subs'],
  [{ eventType: 'Membership', giftQuantity: 20 }, undefined],
  [{ eventType: 'Gift', giftName: 'Kicks', giftQuantity: 500 }, undefined],
  [{ eventType: 'Follow', giftQuantity: 99 }, undefined],
])('%o is a moment to celebrate: %s', (event, moment) => {
  const now = 1_000_000
  // The event is spread last, so a row's own time wins over the fresh one. Time 0 is then
  // 1,000,000 ms old, past the limit of 120,000, and an unreadable time gives NaN, which fails the
  // same comparison.
  expect(alertPartyMoment({ createdAt: new Date(now - 1000).toISOString(), ...event }, now)).toBe(moment)
})

test('a goal is celebrated when it is reached, not when it is changed', () => {
  const goal = { id: 'a', target: 10, current: 9, repeat: false, completions: 0, resetAt: 1 }
  // An undefined `before` is a goal nobody knew yet; an empty object is the goal at 9 of 10.
  const reached = (before: object | undefined, after: object) =>
    goalNewlyReached(before && goalReachedCounts([{ ...goal, ...before }]), goalReachedCounts([{ ...goal, ...after }]))
  expect(reached(undefined, { current: 10 })).toBe(false)
  expect(reached({}, { current: 10 })).toBe(true)
  expect(reached({ current: 10 }, { current: 12 })).toBe(false)
  // The count rises from 0 to 1, but a new `resetAt` makes the two counts incomparable.
  expect(reached({}, { current: 10, resetAt: 2 })).toBe(false)
  // A repeating goal goes by its completions, 2 to 3, while `current` stays at 9.
  expect(reached({ repeat: true, completions: 2 }, { repeat: true, completions: 3 })).toBe(true)

  expect(communityGoalReached({ total: 9, target: 10 }, { total: 10, target: 10 })).toBe(true)
  expect(communityGoalReached({ total: 10, target: 10 }, { total: 11, target: 10 })).toBe(false)
  // 12 passes the new target only because that was lowered from 20.
  expect(communityGoalReached({ total: 9, target: 20 }, { total: 12, target: 10 })).toBe(false)
  expect(communityGoalReached({ total: 0, target: 0 }, { total: 1, target: 0 })).toBe(false)
})
