import { expect, test } from 'vitest'
import type { CounterStanding } from '../../support-feed/counter-standing.ts'
import type { GoalSetDesk, SubscriptionDesk } from './desks.ts'
import { GoalCounting } from './goal-counting.ts'

test.each<[CounterStanding, string[]]>([
  ['stopped', ['start']],
  ['paused', []],
])('once the other goals have started, those that are %s: %j', async (standing, asked) => {
  const sent: string[] = []
  const desk = (now: CounterStanding) => ({
    status: { standing: now },
    change: async ({ action }: { action: string }) => void sent.push(action),
  })
  const counting = new GoalCounting({
    goals: desk('counting') as unknown as GoalSetDesk,
    subscriptions: desk(standing) as unknown as SubscriptionDesk,
    editing: {} as never,
  })
  await counting.goOn()
  expect(sent).toEqual(asked)
})
