/*
 * Feeds a row of readings to one new tracker and compares its answers one by one, so an answer
 * depends on the readings before it in the same row. A bare number stands for the current total;
 * an object replaces any other part of the usual reading.
 */
import { expect, test } from 'vitest'
import { createGoalMilestoneTracker, type GoalReading } from './milestone-tracker.ts'

const none = undefined

test.each<[string, (number | Partial<GoalReading>)[], unknown[]]>([
  ['each quarter once', [24, 25, 25, 50, 75, 100, 140], [none, 25, none, 50, 75, 100, none]],
  ['the highest of a jump', [0, 80, 81], [none, 75, none]],
  [
    'each way of one that begins anew',
    [90, { current: 5, laps: 1 }, { current: 30, laps: 1 }, { current: 10, laps: 4 }, { current: 10, laps: 4 }],
    [none, 100, 25, 100, none],
  ],
  ['nothing twice after a correction', [0, 50, 20, 50, 75], [none, 50, none, none, 75]],
  ['nothing that nobody saw', [0, { current: 75, seen: false }, 75, 100], [none, none, none, 100]],
  [
    'nothing late, once its total can be read again',
    [0, { current: 0, fresh: false }, 75, 100],
    [none, none, none, 100],
  ],
  ['nothing of another goal or target', [0, { current: 80, key: 'b' }, 80, { target: 90 }], [none, none, none, none]],
  ['nothing of a reading that says nothing', [0, { target: 0 }, { current: Number.NaN }, 50], [none, none, none, none]],
])('a goal celebrates %s', (_, readings, celebrated) => {
  const track = createGoalMilestoneTracker()
  // A reading without its own current gets 80. So { target: 90 } is 80 of 90, beyond three
  // quarters, and still gives nothing, because a new target makes a new identity.
  const usual = { key: 'a', current: 80, target: 100, seen: true }
  const all = readings.map((reading) => (typeof reading === 'number' ? { current: reading } : reading))
  expect(all.map((reading) => track({ ...usual, ...reading }))).toEqual(celebrated)
})
