/*
 * Drives StreamAssistantTransition with a fake session whose changes hang until the test releases
 * them, so that several requests are queued before the first one finishes. The recorded changes
 * then show which requests led to a start or an end, and which found nothing left to do. The last
 * test builds its own transition, whose first change throws.
 */
import { expect, test } from 'vitest'
import { wait } from '../../base/core/wait.ts'
import { StreamAssistantTransition } from './stream-assistant-transition.ts'

/** A session whose changes take as long as the test wants. */
function session() {
  const state = { owner: 'nina', active: false, changes: [] as string[] }
  const waiting: (() => void)[] = []
  const transition = new StreamAssistantTransition({
    owner: () => state.owner,
    active: () => state.active,
    async change(compact) {
      state.changes.push(`${state.active ? 'end' : 'start'}${compact ? '' : ' in place'}`)
      await new Promise<void>((resolve) => waiting.push(resolve))
      // Flips only after the release, so a request decided before its turn would still see the old
      // state.
      state.active = !state.active
    },
  })
  const settle = async (...requests: Promise<void>[]) => {
    const done = Promise.allSettled(requests)
    // One round for each request: the pause lets the queue reach its next change, and the release
    // finishes it. A request that changes nothing leaves the list empty, hence the optional call.
    for (const _ of requests) {
      await wait(0)
      waiting.shift()?.()
    }
    return done
  }
  return { state, transition, settle }
}

test('an end that is asked for during the start follows it, and a second end does nothing', async () => {
  const { state, transition, settle } = session()
  await settle(transition.request('nina', true), transition.request('nina', false), transition.request('nina', false))
  expect(state).toMatchObject({ active: false, changes: ['start', 'end'] })
})

test('two starts are one', async () => {
  const { state, transition, settle } = session()
  await settle(transition.request('nina', true, undefined, false), transition.request('nina', true))
  expect(state).toMatchObject({ active: true, changes: ['start in place'] })
})

test('a request of another creator, or one that is no longer wanted, changes nothing', async () => {
  const { state, transition, settle } = session()
  // Passes its own check but switches the creator meanwhile, so only the second owner comparison,
  // after the await, stops this request.
  const late = async () => {
    state.owner = 'omar'
    return true
  }
  await settle(
    transition.request('omar', true),
    transition.request('nina', true, async () => false),
    transition.request('nina', true, late),
  )
  expect(state.changes).toEqual([])
})

test('a change that fails tells whoever asked, and nobody after them', async () => {
  const changes: string[] = []
  const transition = new StreamAssistantTransition({
    owner: () => '',
    active: () => false,
    async change() {
      changes.push('start')
      if (changes.length === 1) throw new Error('No room on the disk.')
    },
  })
  const first = transition.request('', true)
  // Queued before the first has failed. As the session still counts as off, it runs a change of
  // its own, which makes two.
  const second = transition.request('', true)
  await expect(first).rejects.toThrow('No room on the disk.')
  await second
  expect(changes).toHaveLength(2)
})
