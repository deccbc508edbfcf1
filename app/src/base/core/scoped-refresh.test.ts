/*
 * Checks that callers with the same scope object share one run, its failure included.
 */
import { expect, test } from 'vitest'
import { createScopedRefresh } from './scoped-refresh.ts'

test('shares work while it runs, and only within one session', async () => {
  const refresh = createScopedRefresh()
  const session = {}
  let runs = 0
  const work = async () => {
    runs += 1
    if (runs === 1) throw new Error('The service is down.')
    return runs
  }
  const outcomes = await Promise.allSettled([refresh(session, work), refresh(session, work)])
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(runs).toBe(1)
  // The rejected run was released, so run 2 starts; `{}` is another scope and gets run 3, while
  // the last call joins run 2.
  expect(await Promise.all([refresh(session, work), refresh({}, work), refresh(session, work)])).toEqual([2, 3, 2])
})
