/*
 * Drives the goal list card through a desk whose bridge is faked: the test presses the card's own
 * button and pushes statuses into the desk. It follows one path from a refused start to a
 * successful one, then to a stop that arrives without any press.
 */
import { expect, test, vi } from 'vitest'
import type { GoalSetStatus } from '../bridge.ts'
import { goalFromInput } from '../goal-form.ts'
import { newGoalSet } from '../goal-set.ts'
import { createGoalSetDesk } from './desks.ts'
import { createGoalListCard } from './goal-list-card.ts'

test('says that counting has started only once it has, and only until it is stopped elsewhere', async () => {
  const pie = goalFromInput({ label: 'Pie', metric: 'subs', reset: 'never', target: 10 }, undefined, '2026-11')
  const status = (collecting: boolean): GoalSetStatus => ({
    creatorId: 'ada',
    state: { ...newGoalSet(), goals: [pie], collecting },
    moduleEnabled: true,
    maxGoals: 8,
    maxTickerLines: 12,
    standing: collecting ? 'counting' : 'stopped',
    health: '',
  })
  const started = vi.fn()
  // The first call fails and each later one answers with a counting status, so the same button
  // shows both outcomes.
  const goalSetControl = vi.fn(async () => status(true)).mockRejectedValueOnce(new Error('The service is away.'))
  const bridge = { goalSetControl, onGoalSetChanged: () => () => {} }
  const desk = createGoalSetDesk(bridge as unknown as Parameters<typeof createGoalSetDesk>[0], () => 'ada')
  const { root } = createGoalListCard({
    used: () => [],
    shell: { frame: {} } as never,
    desk,
    edit() {},
    give() {},
    giveLabel: () => '',
    onStream: document.createElement('p'),
    started,
  })
  desk.take(status(false))
  const buttons = [...root.querySelectorAll('button')]
  const start = buttons.find(({ textContent }) => textContent === 'Start counting')!
  start.click()
  await expect.poll(() => root.textContent).toContain('The service is away.')
  expect(started).not.toHaveBeenCalled()
  start.click()
  await expect.poll(() => root.textContent).toContain('Counting has started.')
  expect(started).toHaveBeenCalledOnce()
  // The start has set the card's memory of counting, so this stopped status is a change from
  // counting to not counting, which is what empties the line.
  desk.take(status(false))
  expect(root.textContent).not.toContain('Counting has started.')
})
