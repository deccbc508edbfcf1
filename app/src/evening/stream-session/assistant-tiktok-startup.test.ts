/*
 * Checks when the startup calls its start function and when it passes a failure on. Each test
 * changes a few fields of one input that would start, and counts the calls of the mocks.
 */
import { expect, test, vi } from 'vitest'
import { AssistantTikTokStartup, type TikTokStartupInput } from './assistant-tiktok-startup.ts'

const saved: TikTokStartupInput = {
  owner: 'nina',
  requested: true,
  paired: true,
  source: 'direct',
  handle: 'Neon.Nina',
  active: false,
  changing: false,
}

function startup() {
  const start = vi.fn(async () => {})
  const failed = vi.fn()
  return { start, failed, tiktok: new AssistantTikTokStartup({ start, failed }) }
}

test('starts a saved channel once a session, and never against a stop', async () => {
  const { start, tiktok } = startup()
  // The second call comes while the first is still starting. The handle is noted in lower case
  // before the wait, so both spellings count as one attempt.
  await Promise.all([tiktok.sync(saved), tiktok.sync({ ...saved, handle: 'neon.nina' })])
  expect(start).toHaveBeenCalledExactlyOnceWith('nina')
  tiktok.suppress()
  await tiktok.sync({ ...saved, handle: 'another' })
  expect(start).toHaveBeenCalledTimes(1)
  // An input that isn't requested begins a new session, which lifts the stop and forgets the
  // handles tried.
  await tiktok.sync({ ...saved, requested: false })
  await tiktok.sync(saved)
  expect(start).toHaveBeenCalledTimes(2)
})

test.each<Partial<TikTokStartupInput>>([
  { requested: false },
  { paired: false },
  { owner: '' },
  { source: 'other' },
  { handle: 'n' },
  { handle: 'https://tiktok.com/@nina' },
  { active: true },
  { changing: true },
])('leaves TikTok alone with %j', async (change) => {
  const { start, tiktok } = startup()
  await tiktok.sync({ ...saved, ...change })
  expect(start).not.toHaveBeenCalled()
})

test('tells of a failure only while it still matters', async () => {
  const { start, failed, tiktok } = startup()
  const signIn = new Error('Sign in to TikTok in Connection Center.')
  start.mockRejectedValue(signIn)
  await tiktok.sync(saved)
  expect(failed).toHaveBeenCalledExactlyOnceWith('nina', signIn)
  const late = tiktok.sync({ ...saved, handle: 'another' })
  expect(tiktok.pending).toBe(true)
  // The new owner raises the session number before the rejection is handled, so the late failure
  // stays untold. The empty handle starts nothing itself.
  await tiktok.sync({ ...saved, owner: 'omar', handle: '' })
  await late
  expect([failed.mock.calls.length, tiktok.pending]).toEqual([1, false])
})
