/*
 * Checks the rules of both kinds of goal without a feed or a clock: how forms become goals, how
 * counts grow and begin anew, what a saved file may hold, and how milestones follow one another.
 * Goals are made through the form and counted through addToGoal, as two helpers do it, so the
 * tests start from states that this code can produce. Where a broken state is wanted, a good one
 * is spread and single fields are overwritten.
 */
import { expect, test } from 'vitest'
import { addToGoal, goalPeriod, rollGoals } from './goal-counting.ts'
import { goalFromInput, reachedByEdit, tickerFromInput } from './goal-form.ts'
import { newGoalSet, savedGoalSet, type TrackedGoal } from './goal-set.ts'
import { goalDisplayName, goalLine } from './goal-words.ts'
import { addEquivalent, calculateEquivalentUnits, equivalentProgress } from './sub-equivalents.ts'
import {
  configureSubscriptionGoal,
  correctSubscriptionTotal,
  goalProgress,
  newSubscriptionGoal,
  savedSubscriptionGoal,
} from './subscription-goal.ts'
import {
  completeSubscriptionMilestone,
  configureSubscriptionMilestones,
  milestoneLine,
  subscriptionMilestoneView,
} from './subscription-milestones.ts'

const MONTH = '2026-11'

/**
 * Fields that a test leaves out get usual values. With `edited`, the result is that goal after the
 * edit, with its id and whatever counts still apply.
 */
function goal(fields: object, edited?: TrackedGoal): TrackedGoal {
  const usual = { label: 'Pie face', prize: '', metric: 'subs', reset: 'never', target: 10, repeat: false }
  return goalFromInput({ ...usual, ...fields }, edited, MONTH)
}
const counted = (fields: object, amount: number) => addToGoal(goal(fields), amount)

// Amounts for money are in cents while the form takes dollars: 12,550 reads as $125.50, and the
// target '500' as $500. With a target of 10, 23 subs make 2 completions and leave 3.
test.each([
  [{ label: '250 monthly subs', target: 250 }, 119, '250 monthly subs: 119 / 250'],
  [{ label: 'Prize', prize: '$500', metric: 'support', target: '500' }, 12_550, 'Prize ($500): $125.50 / $500'],
  [{ repeat: true }, 11, 'Pie face: every 10 subs: 1 / 10 (reached 1 time)'],
  [{ repeat: true, target: 1 }, 2, 'Pie face: every sub: 0 / 1 (reached 2 times)'],
  [{ repeat: true, prize: 'Hot sauce' }, 11, 'Pie face: every 10 subs = Hot sauce: 1 / 10 (reached 1 time)'],
  [{ repeat: true, giveaway: true }, 23, 'Pie face: every 10 subs = a giveaway: 3 / 10 (2 giveaways earned · 0 given)'],
])('a goal reads as people would say it: %o', (fields, amount, line) => {
  expect(goalLine(counted(fields, amount))).toBe(line)
})

test('an edited goal keeps what was counted as long as it means the same', () => {
  const before = counted({ repeat: true, giveaway: true }, 27)
  // 27 at a target of 10 was 2 completions and 7 over. At 5, those 7 make one more completion and
  // leave 2, and the 2 giveaways already given stay given.
  const smaller = goal({ repeat: true, giveaway: true, target: 5 }, { ...before, given: 2 })
  expect(smaller).toMatchObject({ id: before.id, current: 2, completions: 3, given: 2 })
  expect(goal({ metric: 'kicks', repeat: true }, before)).toMatchObject({ current: 0, completions: 0 })
  expect(goalDisplayName(smaller)).toBe('Pie face · every 5 subs')
  expect(goal({ repeat: false, giveaway: true })).not.toHaveProperty('giveaway')
})

// The second goal already has 8 completions and 5 counted, so a new name reaches nothing. In the
// third, the new metric drops the count before the target of 1 is applied.
test.each([
  [{ repeat: true, target: 100 }, 85, { target: 10 }, 8],
  [{ repeat: true, target: 10 }, 85, { target: 10, label: 'Cake' }, 0],
  [{ repeat: true, target: 10 }, 85, { metric: 'kicks', target: 1 }, 0],
  [{ target: 100 }, 85, { target: 10, repeat: true }, 8],
  [{ target: 100 }, 85, { target: 80 }, 1],
  [{ target: 100 }, 120, { target: 90 }, 0],
])('a goal %o with %i counted is reached by the edit %o %i times', (fields, amount, edit, times) => {
  const before = counted(fields, amount)
  expect(reachedByEdit({ ...before, giveaway: false, ...edit }, before)).toBe(times)
})

test('goals begin anew with their stream or month, and no clock brings a month back', () => {
  const goals = ['stream', 'monthly', 'never'].map((reset) => counted({ reset }, 4))
  // The first stream only gives the set its session; goals of a stream begin anew from the second
  // one on.
  const first = rollGoals({ ...newGoalSet(), goals }, { session: 'one', period: MONTH })
  const counts = (session: string, period: string) =>
    rollGoals(first, { session, period }).goals.map(({ current }) => current)
  expect(counts('one', MONTH)).toEqual([4, 4, 4])
  expect(counts('two', MONTH)).toEqual([0, 4, 4])
  expect(counts('one', '2026-12')).toEqual([4, 0, 4])
  // Periods compare as text, and '2026-10' sorts before '2026-11', so a clock that was set back
  // restarts nothing.
  expect(counts('one', '2026-10')).toEqual([4, 4, 4])
  // Three in the morning UTC on the first of December is still the evening of 30 November in New
  // York.
  expect(goalPeriod(Date.parse('2026-12-01T03:00:00Z'), 'America/New_York')).toBe(MONTH)
})

test('a lower target makes no more of a large count than can be read again, and a file that holds more opens', () => {
  const large = counted({ target: 1_000_000_000_000 }, 900_000_000_000_000)
  // Every one of the 900 trillion counted would be a completion at a target of 1, so the form has
  // to cap them.
  const goals = [{ ...goal({ repeat: true, target: 1 }, large) }]
  // Reading caps completions as well, so the goals come back equal only if the form stayed within
  // the same limit.
  expect(savedGoalSet({ ...newGoalSet(), goals }).goals).toEqual(goals)
  const locked = { ...newGoalSet(), goals: [{ ...goals[0], completions: 900_000_000_000_000 }] }
  expect(savedGoalSet(locked).goals[0]?.completions).toBe(1_000_000_000)
})

test('a milestone that was pasted from a table has a blank for its tab, and a goal that one has locked opens', () => {
  const rows = [
    { id: 'a', label: 'Pie\tface', target: 10 },
    { id: 'b', label: 'Hot sauce', target: 20 },
  ]
  const asked = { mode: 'queue', display: 'static', milestones: rows }
  const goal = configureSubscriptionMilestones(newSubscriptionGoal(), asked, 0)
  expect(savedSubscriptionGoal(goal)).toMatchObject({ label: 'Pie face', milestones: [{ label: 'Pie face' }, {}] })
  // The tab is put back into the label and the milestones, past the form that would have cleaned
  // it. Reading has to yield the cleaned goal instead of throwing.
  const locked = { ...goal, label: 'Pie\tface', milestones: rows }
  expect(savedSubscriptionGoal(locked)).toEqual(goal)
  const title = { label: 'Mug', target: 20 }
  // The next milestone stands at 20 and the current one must stay below it: 20 is refused, while
  // 19 passes and is written into the milestone too.
  expect(() => configureSubscriptionGoal(goal, title, 1)).toThrow('higher target')
  expect(configureSubscriptionGoal(goal, { ...title, target: 19 }, 1).milestones[0]).toMatchObject({ target: 19 })
})

test('goals that could not be true are refused as a whole', () => {
  const set = { ...newGoalSet(), goals: [goal({})] }
  expect(savedGoalSet(set)).toEqual(set)
  // In order: the same id twice, a target of zero, a repeating goal that stands at its target
  // although it keeps only the remainder, and a ticker line for a goal that is not in the set.
  const wrong: object[] = [
    { goals: [set.goals[0], set.goals[0]] },
    { goals: [{ ...set.goals[0], target: 0 }] },
    { goals: [{ ...set.goals[0], repeat: true, current: 10 }] },
    { ticker: { enabled: true, speed: 'fast', lines: [{ kind: 'goal', goalId: 'gone' }] } },
  ]
  for (const fields of wrong) expect(() => savedGoalSet({ ...set, ...fields })).toThrow()
  // The form is more lenient than the saved file: it drops the blank text and the unknown goal,
  // and keeps the one good line.
  const lines = [
    { kind: 'goal', goalId: set.goals[0]!.id },
    { kind: 'text', text: '  ' },
    { kind: 'goal', goalId: 'x' },
  ]
  expect(tickerFromInput({ enabled: true, lines }, set).lines).toHaveLength(1)

  const saved = newSubscriptionGoal()
  // A field that this code does not know survives reading instead of being lost.
  expect(savedSubscriptionGoal({ ...saved, later: 1 })).toMatchObject({ later: 1 })
  // Two whole subscriptions are no fraction: whole ones belong in the total, so the carried part
  // has to be below one.
  const fraction = { numerator: '2', denominator: '1' }
  for (const fields of [{ total: -1 }, { equivalentFraction: fraction }, { directReceipts: [{ key: 'a', at: 1 }] }]) {
    expect(() => savedSubscriptionGoal({ ...saved, ...fields })).toThrow()
  }
})

test('parts of a subscription stay exact, and stay small enough to be saved', () => {
  const half = addEquivalent(undefined, 250, 500).fraction
  expect(addEquivalent(half, 250, 500)).toEqual({ whole: 1, fraction: { numerator: '0', denominator: '1' } })
  expect(equivalentProgress({ numerator: '9999', denominator: '10000' })).toBe(0.9999)
  let [carried, whole] = [half, 0]
  // 99 additions, each just short of one and each with another denominator, which would make an
  // exact common denominator grow with every step.
  for (let price = 999_901; price < 1_000_000; price += 1) {
    const added = addEquivalent(carried, price - 1, price)
    carried = added.fraction
    whole += added.whole
  }
  expect(carried.denominator.length).toBeLessThanOrEqual(256)
  // The half at the start more than covers the 99 tiny shortfalls, so the sum is a little under
  // 99.5 and gives 99 whole ones.
  expect(whole).toBe(99)
  // 4.99 / 1.40 * 100 is about 356.4, and the result is rounded up.
  expect(calculateEquivalentUnits('4.99', '1.40', 100)).toBe(357)
  expect(() => calculateEquivalentUnits('4.999', '1', 100)).toThrow('two decimal places')
})

test('a total that is set right keeps the part of the next subscription', () => {
  const half = { numerator: '1', denominator: '2' }
  const before = { ...newSubscriptionGoal(), total: 7, equivalentFraction: half }
  // Only the whole total is replaced: 7.5 set right to 12 becomes 12.5.
  expect(goalProgress(correctSubscriptionTotal(before, 12, 0, 0))).toBe(12.5)
})

test('milestones follow one another, and the goal wears the one that is next', () => {
  const milestones = [
    { id: 'a', label: 'Cake', target: 10 },
    { id: 'b', label: 'Tattoo', target: 50 },
  ]
  const asked = { mode: 'queue', display: 'scroll', milestones }
  // The total of 12 is already past the first milestone at 10, yet that one stays current until
  // the creator completes it.
  const start = { ...newSubscriptionGoal(), total: 12 }
  const queued = configureSubscriptionMilestones(start, asked, 0)
  expect(queued).toMatchObject({ label: 'Cake', target: 10, revision: 1 })
  expect(milestoneLine(subscriptionMilestoneView(queued)!)).toBe(
    'Goal reached · awaiting creator completion · Next: Tattoo @ 50',
  )
  // Queueing raised the revision to 1, so the same request, still made for 0, is refused.
  expect(() => configureSubscriptionMilestones(queued, asked, 0)).toThrow('Refresh')
  const next = completeSubscriptionMilestone(queued, 'a', 1)
  expect(next).toMatchObject({
    label: 'Tattoo',
    total: 12,
    completedMilestones: [{ label: 'Cake', totalAtCompletion: 12 }],
  })
  // The revision is right this time; it is the total of 12, short of 50, that is refused.
  expect(() => completeSubscriptionMilestone(next, 'b', 2)).toThrow('not been reached')
})
