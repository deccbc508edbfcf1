/*
 * Checks how a stream plan is made usable from page storage and from a form, and the sentence that
 * a tidied plan gives.
 */
import { expect, test } from 'vitest'
import { defaultStreamPlan, storedStreamPlan, streamPlanSentence, typedStreamPlan } from './stream-plan.ts'

test('a stored plan is made whole and kept within its bounds', () => {
  for (const stored of [undefined, 'text', []]) expect(storedStreamPlan(stored)).toEqual(defaultStreamPlan)
  expect(
    storedStreamPlan({ name: '', moderation: 'wild', tags: 'a'.repeat(300), announce: 1, title: 3, goal: null }),
  ).toEqual({
    ...defaultStreamPlan,
    tags: 'a'.repeat(240),
    announce: true,
    title: '3',
  })
  expect(storedStreamPlan({ tags: ['a', 'b'] }).tags).toBe('a,b')
  expect(storedStreamPlan({ alerts: false }).alerts).toBe(false)
})

test('a typed plan is tidied', () => {
  // Joining with two commas leaves an empty piece between neighbours. The empty pieces must go
  // before the tags are counted, or fewer than twelve names, tag0 to tag11, would be left.
  const tags = Array.from({ length: 15 }, (_, index) => ` tag${index} `).join(',, ')
  const plan = typedStreamPlan({ ...defaultStreamPlan, name: '  ', goal: ' 100 subs ', tags })
  expect(plan).toMatchObject({ name: 'My Stream', goal: '100 subs' })
  expect(plan.tags).toBe(Array.from({ length: 12 }, (_, index) => `tag${index}`).join(', '))
  expect(streamPlanSentence(plan)).toBe('Active plan: My Stream · 100 subs. Saved privately on this computer.')
})
