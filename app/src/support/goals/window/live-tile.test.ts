/*
 * Checks the quick adds and the words of the Live screen tile against faked bridges. The first
 * three tests start from one press whose answer got lost, then vary what the goal's saved list of
 * ids reveals at the next press: the id is there, it is missing, or nobody can tell. The others
 * build a tile with a minimal desk and read what it says and shows.
 */
import { expect, test, vi } from 'vitest'
import type { SubscriptionGoalStatus } from '../bridge.ts'
import { GoalAdds, goalTile } from './live-tile.ts'

/**
 * Only the creator and the ids of the quick adds matter to the retry, so the cast leaves out the
 * rest of the status.
 */
const saved = (...quickAdds: string[]) => ({ creatorId: 'ada', state: { quickAdds } }) as SubscriptionGoalStatus

/** A goal whose answer to the first press got lost. */
async function openUnclear() {
  const subscriptionGoalStatus = vi.fn<(creatorId: string) => Promise<SubscriptionGoalStatus>>()
  const subscriptionGoalControl = vi
    .fn()
    .mockRejectedValueOnce(new Error('The app is busy.'))
    .mockResolvedValue(saved())
  const adds = new GoalAdds({ subscriptionGoalStatus, subscriptionGoalControl })
  await expect(adds.add('ada', 5)).rejects.toThrow('The app is busy. Press +5 again to retry; it cannot add twice.')
  // Taken from the first call, since the id is random; the tests compare later calls with it to
  // tell a retry from a new press.
  const { operationId } = subscriptionGoalControl.mock.calls[0]![0]
  return { adds, status: subscriptionGoalStatus, control: subscriptionGoalControl, operationId: operationId as string }
}

test('a press whose answer got lost is not added a second time', async () => {
  const { adds, status, control, operationId } = await openUnclear()
  status.mockResolvedValueOnce(saved('other', operationId))
  expect((await adds.add('ada', 5)).said).toBe('Your earlier +5 was already added. Nothing was added twice.')
  // Still the one call from the lost press: finding the id in the list settles it without sending
  // again.
  expect(control).toHaveBeenCalledTimes(1)
  // It is settled, so the next press is a new one.
  await adds.add('ada', 5)
  expect(control.mock.calls[1]![0].operationId).not.toBe(operationId)
})

test('a press that never arrived is sent again as the same one, and only to its own creator', async () => {
  const { adds, status, control, operationId } = await openUnclear()
  // The same amount for another creator isn't a retry. It goes out with an id of its own and
  // without a look at the goal.
  await adds.add('ben', 5)
  expect(status).not.toHaveBeenCalled()
  const again = await openUnclear()
  // The list has room and lacks the id, which proves that the press never arrived, so it may be
  // sent again.
  again.status.mockResolvedValueOnce(saved('other'))
  await again.adds.add('ada', 5)
  // The id must be the same as before, so that the goal can recognise both sendings as one press.
  expect(again.control.mock.calls[1]![0]).toMatchObject({ total: 5, operationId: again.operationId })
  expect(control.mock.calls[1]![0].operationId).not.toBe(operationId)
})

test('once nobody can tell any more, nothing is added', async () => {
  const { adds, status, control } = await openUnclear()
  // A failed look settles nothing: the attempt is kept, so the next press looks again.
  status.mockRejectedValueOnce(new Error('The goal is away.'))
  await expect(adds.add('ada', 5)).rejects.toThrow('The goal is away. Your earlier +5 is kept; press +5 again')
  // Fifty ids without the kept one make a full list, whose silence no longer proves that the press
  // never arrived.
  status.mockResolvedValueOnce(saved(...Array.from({ length: 50 }, (_, id) => `${id}`)))
  await expect(adds.add('ada', 5)).rejects.toThrow('Tavrin can no longer confirm whether your earlier +5 was added')
  // Neither of the two later presses reached the control call; both stopped at the look.
  expect(control).toHaveBeenCalledTimes(1)
})

test('who lets support count while a broadcast keeps its goal hears when viewers see it, and has nothing more to press', async () => {
  const state = { label: 'Subs', target: 100, collecting: true, offset: 0, counts: {} }
  const counting = { creatorId: 'ada', state } as unknown as SubscriptionGoalStatus
  // Flipped by `countSupport`, so the standstill answers differently before and after. The
  // expected sentence appears only if the tile asks again once counting has been let through.
  let pressed = false
  const tile = goalTile({} as never, {
    openSettings() {},
    othersCount: () => false,
    standstill: () =>
      pressed ? { sentence: 'From your next stream.' } : { sentence: 'By hand.', action: 'Count subs' },
    async countSupport() {
      pressed = true
      return counting
    },
    unseen: () => undefined,
  })
  // Runs the deed at once and returns its promise, which makes the tile's answer readable from the
  // mock's results.
  const act = vi.fn(async (deed: (creatorId: string) => Promise<{ said: string }>) => deed('ada'))
  const { actions, draw } = tile.create({ state: counting, allow() {}, act } as never)
  draw()
  const count = actions!.find(({ textContent }) => textContent === 'Count subs')!
  count.click()
  expect(await act.mock.results[0]!.value).toMatchObject({ said: 'Counting new subscriptions. From your next stream.' })
  draw()
  // The standstill that remains has a sentence but no action, so there is nothing to offer on a
  // button.
  expect(count.hidden).toBe(true)
})

// The last row has both counting and still expects the subscription goal's words: the other goals
// matter only while this one rests.
test.each([
  [false, true, 'Only your other goals count'],
  [false, false, 'Subs · not counting'],
  [true, true, 'Subs · buttons add to goal only'],
])('the tile says which goals count: subscriptions %s, others %s', (collecting, others, words) => {
  const unseen = () => undefined
  const options = { openSettings: () => {}, standstill: () => undefined, countSupport: vi.fn(), unseen }
  const tile = goalTile({} as never, { ...options, othersCount: () => others })
  const state = { label: 'Subs', target: 100, collecting, offset: 0, counts: {} }
  const body = tile.create({ state: { creatorId: 'ada', state }, allow: () => {} } as never)
  expect(body.draw()).toBe(words)
})
