/*
 * Feeds goal counts to `celebrateMoments` through a bare listener set and counts the parties that
 * follow, with a variable in place of the goal switch.
 */
import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { newGoalSet, type TrackedGoal } from '../../../support/goals/goal-set.ts'
import { celebrateMoments } from './party-moments.ts'

test('a goal that is reached while goals are switched off starts no party, then or later', async () => {
  const goals = { set: new Listeners<object>(), subscription: new Listeners<object>() }
  let off = false
  let parties = 0
  celebrateMoments(
    { account: { creatorId: 'ann' } } as Core,
    {
      alerts: { polled: { moments: new Listeners() } },
      gifts: { completed: new Listeners() },
      goals,
      giveaways: { provideCrowd() {} },
      modules: { isSwitchedOff: () => off },
    } as never,
    () => {
      parties += 1
    },
  )
  // Waits for the listeners before it answers, and gives the total of parties so far, not those of
  // this one step.
  const counted = async (current: number) => {
    const goal = { id: 'cake', target: 10, current, repeat: false, completions: 0, resetAt: 0 } as TrackedGoal
    await goals.set.tell({ creatorId: 'ann', state: { ...newGoalSet(), goals: [goal] } })
    return parties
  }
  // Only the step from 9 to 10 crosses the target; falling back to 9 adds nothing.
  expect([await counted(9), await counted(10), await counted(9)]).toEqual([0, 1, 1])
  off = true
  expect(await counted(11)).toBe(1)
  off = false
  // The 11 counted while goals were off was still remembered, so 12 is no new crossing.
  expect(await counted(12)).toBe(1)
})
