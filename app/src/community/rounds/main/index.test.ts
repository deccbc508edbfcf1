/*
 * Follows the streamRounds that the status reports while two features provide rounds, one
 * open-ended and one with an end. The fake clock lets the poll run out without anybody calling
 * changed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { coreBridge } from '../../../base/core/bridge.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { startRounds } from './index.ts'

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

test('the window hears what begins on stream, and what has ended by itself', async () => {
  const core = await createFakeCore()
  const rounds = startRounds(core)
  const told = () => core.valuesOf(coreBridge.onStatus).at(-1)!.streamRounds
  // Zero lies before the fake clock's start, so the poll has no round yet.
  let until = 0
  const poll = rounds.provide('poll', () => (until > Date.now() ? { title: 'Poll', until } : undefined))
  rounds.provide('giveaways', () => ({ title: 'Entries' })).changed()
  expect(told()).toEqual([{ feature: 'giveaways', title: 'Entries' }])
  until = Date.now() + 30_000
  poll.changed()
  expect(told()).toEqual([{ feature: 'poll', title: 'Poll', until }, ...rounds.now.slice(1)])
  // Passes the end at 30,000 ms and the extra millisecond that the timer waits.
  await vi.advanceTimersByTimeAsync(30_010)
  expect(told()).toEqual([{ feature: 'giveaways', title: 'Entries' }])
})
