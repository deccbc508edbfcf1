/*
 * Checks on fake desks which goals `GoalCounting` starts again by itself, and when it reports
 * resting ones.
 */
import { expect, test } from 'vitest'
import type { Sight } from '../../../stream/overlay-widgets/window/index.ts'
import type { CounterStanding } from '../../support-feed/counter-standing.ts'
import type { GoalSetDesk, SubscriptionDesk } from './desks.ts'
import { GoalCounting } from './goal-counting.ts'

test.each<[CounterStanding, string[]]>([
  ['stopped', ['start']],
  ['paused', []],
])('once the other goals have started, those that are %s: %j', async (standing, asked) => {
  const sent: string[] = []
  // The other desk is already counting in both cases, so anything sent comes from the subscription
  // goal.
  const desk = (now: CounterStanding) => ({
    status: { standing: now },
    change: async ({ action }: { action: string }) => void sent.push(action),
  })
  const counting = new GoalCounting({
    goals: desk('counting') as unknown as GoalSetDesk,
    subscriptions: desk(standing) as unknown as SubscriptionDesk,
    onStream: {} as never,
  })
  // A paused goal was put to rest by its creator, so going on must not wake it.
  await counting.goOn()
  expect(sent).toEqual(asked)
})

test('a goal that rests is told of while viewers see it', () => {
  // Read anew at each look, so the test can take the goal out of view in between. The empty
  // `goals` desk has no status and never counts as resting.
  let sight: Sight = 'seen'
  const counting = new GoalCounting({
    goals: {} as GoalSetDesk,
    subscriptions: { status: { standing: 'paused' } } as SubscriptionDesk,
    onStream: { look: () => sight },
  })
  expect(counting.trouble()?.action).toBe('Start counting')
  sight = 'no source'
  expect(counting.trouble()).toBeUndefined()
})
