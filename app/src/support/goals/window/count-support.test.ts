/*
 * Runs `countSupport` against a fake desk that records each control, for a count nobody has
 * touched and for one with a past.
 */
import { expect, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { projectLayout } from '../../../stream/overlay-projects/project-layout.ts'
import { newSubscriptionGoal } from '../subscription-goal.ts'
import { countSupport } from './count-support.ts'
import type { SubscriptionDesk } from './desks.ts'

test.each([
  ['goes on from what viewers see', {}, ['settings', 'correct', 'start']],
  ['keeps what its creator has counted before', { revision: 4, total: 30 }, ['start']],
])('a goal that is to count support %s', async (_, before, asked) => {
  const layout = {
    ...projectLayout(normalizeOverlayStudioConfig({}), 'live', 'landscape'),
    goalLabel: 'Cake',
    goalCurrent: 12,
    goalTarget: 50,
  }
  const sent: { action: string }[] = []
  // The answer is the same status each time, so the revision and `collecting` don't move on
  // between the controls.
  const desk = {
    status: { state: { ...newSubscriptionGoal(), ...before } },
    change: async (control: { action: string }) => {
      sent.push(control)
      return desk.status
    },
  }
  const change = vi.fn()
  await countSupport({ layout, change }, desk as unknown as SubscriptionDesk)
  expect(sent.map(({ action }) => action)).toEqual(asked)
  // Label and target go first, then the total of 12, then the start, which carries nothing to
  // compare.
  if (asked.length > 1) expect(sent).toMatchObject([{ label: 'Cake', target: 50 }, { total: 12 }, {}])
  // The layout is changed through a function, so the test applies it to see the metric.
  expect(change.mock.calls[0]![0](layout)).toMatchObject({ goalMetric: 'subscriptions' })
})
