/*
 * Pins the arithmetic of the reconnect budget and of the shared encoder plan. The budget tests
 * move a clock by hand, so minutes of dropping and returning pass without waiting. The plan tests
 * feed in routes and compare upload totals, grouping and refusals.
 */
import { expect, test } from 'vitest'
import { defaultBroadcastVideoSettings } from '../encoding/video-settings.ts'
import {
  BroadcastReconnectBudget,
  type BroadcastReconnectPolicy,
  defaultBroadcastReconnectPolicy,
} from './reconnect.ts'
import { broadcastSharedPlan, type PlannedRoute } from './shared-plan.ts'

function stream(policy?: BroadcastReconnectPolicy) {
  const clock = { now: 0 }
  const budget = new BroadcastReconnectBudget(policy, () => clock.now)
  // Nothing has dropped yet, so this first call counts no success.
  budget.live()
  return { clock, budget }
}

test('a connection that stays away is tried four times, ever later, and then given up', () => {
  const { clock, budget } = stream()
  const waits = Array.from({ length: 6 }, () => {
    const wait = budget.dropped()
    clock.now += wait ?? 0
    return wait
  })
  // Drops fall at 0, 2000, 7000, 17,000 and 37,000 ms; the fifth finds no delay left, and refusals
  // add nothing to the total.
  expect(waits).toEqual([2000, 5000, 10_000, 20_000, null, null])
  expect([budget.total, budget.succeeded]).toEqual([4, 0])
})

// The stable time is inclusive: at 60,000 ms the attempts start over, 1 ms earlier the second
// delay follows.
test.each([
  [59_999, 5000],
  [60_000, 2000],
])('a drop %i ms after it came back waits %i ms', (steady, wait) => {
  const { clock, budget } = stream()
  budget.dropped()
  budget.live()
  clock.now += steady
  expect([budget.dropped(), budget.succeeded]).toEqual([wait, 1])
})

test('an incident ends with its window, and a whole stream with its last attempt', () => {
  const { clock, budget } = stream()
  budget.dropped()
  budget.dropped()
  clock.now = 100_000
  expect(budget.dropped()).toBe(10_000)
  // 101,000 + 20,000 passes the window of 120,000; the drop before reached just 110,000.
  clock.now = 101_000
  expect(budget.dropped()).toBeNull()

  const flapping = stream()
  for (let incident = 0; incident < 20; incident++) {
    expect(flapping.budget.dropped()).toBe(2000)
    flapping.budget.live()
    flapping.clock.now += 60_000
  }
  // A fresh incident would allow 2000 again, but twenty attempts are spent.
  expect(flapping.budget.dropped()).toBeNull()
})

test('a policy that could try forever is refused', () => {
  const broken: Partial<BroadcastReconnectPolicy>[] = [
    { delaysMs: [] },
    { delaysMs: [0] },
    { delaysMs: Array(11).fill(1) },
    { sessionLimit: 101 },
    { windowMs: 1.5 },
  ]
  for (const change of broken) {
    expect(() => new BroadcastReconnectBudget({ ...defaultBroadcastReconnectPolicy, ...change })).toThrow('Invalid')
  }
})

test('one encoder for each canvas, and a copy of the stream for each output', () => {
  const settings = { ...defaultBroadcastVideoSettings(), portraitKbps: 3000 }
  const plan = (...routes: PlannedRoute[]) => broadcastSharedPlan(routes, settings)
  const landscape = (id: string): PlannedRoute => ({ id, canvas: 'landscape' })
  const six = ['1', '2', '3', '4', '5', '6'].map(landscape)
  // One output carries 6160 kbps. Rounding comes once, after the sum: six give 39,917, not 6 ×
  // 6653 = 39,918.
  expect([1, 3, 6].map((count) => plan(...six.slice(0, count)).estimatedUploadKbps)).toEqual([6653, 19_959, 39_917])

  // The switched-off route repeats an id without harm, because it is filtered out before ids are
  // compared.
  const both = plan({ id: 'p', canvas: 'portrait' }, landscape('1'), landscape('2'), {
    ...landscape('1'),
    enabled: false,
  })
  expect(both.groups.map(({ canvas, routeIds }) => [canvas, routeIds])).toEqual([
    ['portrait', ['p']],
    ['landscape', ['1', '2']],
  ])
  for (const wrong of [[], [...six, landscape('7')], [landscape('1'), landscape('1')]]) {
    expect(() => plan(...wrong)).toThrow('Choose up to six distinct output canvases.')
  }
})
