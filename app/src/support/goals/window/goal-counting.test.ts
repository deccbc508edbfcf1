import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { projectLayout } from '../../../stream/overlay-projects/project-layout.ts'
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
    onStream: {} as never,
  })
  await counting.goOn()
  expect(sent).toEqual(asked)
})

test('a goal that rests is told of while viewers see it, whichever project is open', () => {
  const seen = projectLayout(normalizeOverlayStudioConfig({}), 'live', 'landscape')
  let unseen = ''
  const counting = new GoalCounting({
    goals: {} as GoalSetDesk,
    subscriptions: { status: { standing: 'paused' } } as SubscriptionDesk,
    editing: {} as never,
    onStream: {
      editingFor: () => ({ layout: { ...seen, goalEnabled: true, goalMetric: 'subscriptions' }, change: () => true }),
      unseen: () => unseen,
    },
  })
  expect(counting.trouble()?.action).toBe('Start counting')
  unseen = 'Your streaming software doesn’t show it yet.'
  expect(counting.trouble()).toBeUndefined()
})
