/*
 * Drives the giveaway notice and the goal list together on one desk, in a real document with fake
 * timers. `window()` wires them up; `show` hands the desk a status as if it had just arrived, and
 * the tests then press the buttons that were drawn. `given` holds each attempt to record a
 * giveaway, failed ones too, and `said` what the creator was told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { GoalSetStatus } from '../bridge.ts'
import { addToGoal } from '../goal-counting.ts'
import { goalFromInput } from '../goal-form.ts'
import { newGoalSet, type TrackedGoal } from '../goal-set.ts'
import { createGoalSetDesk } from './desks.ts'
import { createEarnedNotice } from './earned-notice.ts'
import { createGoalListCard } from './goal-list-card.ts'

// The pauses between tries last seconds, so the tests move the clock themselves.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  document.body.replaceChildren()
})

/**
 * The target of 10 repeats: 23 subs reach it twice, 11 once and 4 not at all. The id is the label
 * in lower case, hence `ada pie` below.
 */
const goalOf = (label: string, counted: number) => {
  const input = { label, metric: 'subs', reset: 'never', target: 10, repeat: true, giveaway: true }
  return { ...addToGoal(goalFromInput(input, undefined, '2026-11'), counted), id: label.toLowerCase() }
}

function window() {
  const creator = { id: 'ada' }
  const given: string[] = []
  const said: string[] = []
  let failures = 0
  const status = (goals: TrackedGoal[]): GoalSetStatus => ({
    creatorId: creator.id,
    state: { ...newGoalSet(), goals },
    moduleEnabled: true,
    maxGoals: 8,
    maxTickerLines: 12,
    standing: 'counting',
    health: '',
  })
  // Never settles, so no load can replace the status that `show` sets.
  const unused = async (): Promise<never> => new Promise(() => {})
  const bridge = {
    subscriptionGoalStatus: unused,
    subscriptionGoalControl: unused,
    goalSetStatus: unused,
    goalSetControl: unused,
    onGoalSetChanged: () => () => {},
    onSubscriptionGoalChanged: () => () => {},
  }
  const desk = createGoalSetDesk(bridge, () => creator.id)
  const notice = createEarnedNotice({
    desk,
    // The attempt is noted before it can fail. After `fail(2)` the counter goes to 1 and 0, which
    // throw, and then to -1, which passes.
    async send(creatorId, { id }) {
      given.push(`${creatorId} ${id}`)
      failures -= 1
      if (failures >= 0) throw new Error('The disk is full.')
    },
    say: (words) => void said.push(words),
  })
  const list = createGoalListCard({
    used: () => [],
    shell: { frame: { confirmInApp: async () => true } } as never,
    desk,
    edit() {},
    give: notice.give,
    giveLabel: notice.giveLabel,
    onStream: document.createElement('p'),
    started() {},
  })
  document.body.append(notice.root, list.root)
  return {
    creator,
    desk,
    notice,
    given,
    said,
    // `status` reads `creator.id` at the time of the call; the desk ignores a status of any other
    // creator.
    show: (...goals: TrackedGoal[]) => desk.take(status(goals)),
    fail: (times: number) => {
      failures = times
    },
    // Looks at row buttons alone, which leaves out Later.
    buttons: (root = notice.root) => [...root.querySelectorAll<HTMLButtonElement>('li button:not([hidden])')],
    list,
  }
}

test('a giveaway counts as given once viewers can enter it, also when saving that fails at first', async () => {
  const { show, notice, buttons, given, said, fail } = window()
  const opened: (() => void)[] = []
  notice.provideGiveaway((_goal, givenNow) => void opened.push(givenNow))
  show(goalOf('Pie', 23), goalOf('Cake', 4))
  expect(notice.root.textContent).toContain('Pie reached every 10 subs. 2 giveaways to give.')
  expect(buttons().map((button) => button.textContent)).toEqual(['Start giveaway'])
  show(goalOf('Pie', 23), goalOf('Cake', 11))
  expect(buttons().map((button) => button.textContent)).toEqual(['Start giveaway: Pie', 'Start giveaway: Cake'])

  buttons()[0]!.click()
  await vi.advanceTimersByTimeAsync(1000)
  // The press has put Pie aside, but nothing is recorded until the giveaway calls back.
  expect([given, buttons().length]).toEqual([[], 1])
  fail(2)
  opened[0]!()
  // Two failures wait 2 and 4 seconds, so the third try falls within these six.
  await vi.advanceTimersByTimeAsync(6_000)
  expect(given).toEqual(['ada pie', 'ada pie', 'ada pie'])
  expect(said).toEqual(['Giveaway counted as given for Pie.'])

  buttons()[0]!.click()
  fail(9)
  opened[1]!()
  await vi.advanceTimersByTimeAsync(60_000)
  // Three tries for Pie and four for Cake, after which it gives up and says so.
  expect(given).toHaveLength(7)
  expect(said.at(-1)).toContain('Cake could not be marked as given')
})

test('what the creator leaves for later is told again once there is more to give', () => {
  const { show, notice } = window()
  notice.provideGiveaway(() => {})
  show(goalOf('Pie', 23), goalOf('Cake', 11))
  notice.root.querySelector('button')!.click()
  expect(notice.root.hidden).toBe(true)
  // 24 subs still make two giveaways, so the notice stays away; 31 make a third and bring Pie
  // back, while Cake, unchanged, stays aside.
  show(goalOf('Pie', 24), goalOf('Cake', 11))
  expect(notice.root.hidden).toBe(true)
  show(goalOf('Pie', 31), goalOf('Cake', 11))
  expect(notice.root.textContent).toContain('Pie reached every 10 subs. 3 giveaways to give.')
  expect(notice.root.textContent).not.toContain('Cake')
})

test('nothing of a creator’s giveaways reaches the next one', () => {
  const { show, creator, desk, notice, given, buttons } = window()
  const opened: (() => void)[] = []
  notice.provideGiveaway((_goal, givenNow) => void opened.push(givenNow))
  show(goalOf('Pie', 23))
  const [start] = buttons()
  creator.id = 'ben'
  desk.creatorChanged()
  expect(notice.root.hidden).toBe(true)
  // The button was taken from the page before the change and still has its handler, but `give` no
  // longer finds the goal.
  start!.click()
  expect([opened, given]).toEqual([[], []])
})

test('a press is not lost to a sub that comes in the same moment', () => {
  const { show, list, buttons } = window()
  show(goalOf('Pie', 3))
  const before = buttons(list.root)
  show(goalOf('Pie', 4))
  expect(list.root.textContent).toContain('4 / 10')
  // The same elements must remain, because a button replaced between pointer down and up gets no
  // click.
  expect(buttons(list.root)).toEqual(before)
  expect(before.every((button) => button.isConnected)).toBe(true)
})
