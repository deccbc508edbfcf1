/*
 * Runs the regular checks on a fake clock and counts what they ask of the service.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeAccount } from './fake-account.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('checks in at once and every 20 seconds, until the app quits', async () => {
  const { core, account, asked } = await createFakeAccount({ creatorId: 'ada' })
  account.startChecks()
  // A second start must not add a second timer.
  account.startChecks()
  // Checks fall at 0, 20 and 40 seconds, which makes three.
  await vi.advanceTimersByTimeAsync(45_000)
  expect(asked('/api/bridge/heartbeat')).toHaveLength(3)
  expect(asked('account')).toHaveLength(3)
  core.quit.end()
  await vi.advanceTimersByTimeAsync(45_000)
  expect(asked('/api/bridge/heartbeat')).toHaveLength(3)
  expect(asked('account')).toHaveLength(3)
})
