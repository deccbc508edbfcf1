/*
 * Checks the rules by which a session's activity is judged: when readers justify a new report,
 * when a changed state is sent, what counts as running, and what is accepted from the window. The
 * first two tests each keep one StreamSessionActivity throughout, so the order of their calls
 * matters.
 */
import { expect, test, vi } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import {
  parseAssistantActivity,
  type RunningSession,
  StreamSessionActivity,
  streamSessionRunning,
} from './stream-session-activity.ts'

const idle = { creatorId: 'nina', assistant: false, voice: false }

test('a reader that is still being stopped is no new stream', () => {
  const activity = new StreamSessionActivity()
  const wants = (...activePlatforms: PlatformId[]) => activity.wantsRecap({ requested: false, activePlatforms })
  expect([wants(), wants('twitch')]).toEqual([false, true])
  activity.ended(['twitch', 'tiktok'])
  // The second call drops tiktok from the stopping readers and the third drops twitch. Only then
  // does twitch, listed again, count as newly started.
  expect([wants('twitch', 'tiktok'), wants('twitch'), wants(), wants('twitch')]).toEqual([false, false, false, true])
  activity.ended(['kick'])
  // Without this, kick would still count as stopping and the next line would get false.
  activity.started()
  expect(wants('kick')).toBe(true)
  expect(activity.wantsRecap({ requested: true, activePlatforms: [] })).toBe(true)
})

test('reports what runs when it changes, and again after a failure', () => {
  const activity = new StreamSessionActivity()
  const send = vi.fn()
  activity.report(send, idle)
  activity.report(send, { ...idle })
  expect(send).toHaveBeenCalledTimes(1)
  send.mockImplementationOnce(() => {
    throw new Error('The window is closing.')
  })
  activity.report(send, { ...idle, assistant: true })
  activity.report(send, { ...idle, assistant: true })
  activity.report(send, { ...idle, assistant: true }, true)
  // The repeat of the first is skipped. The throwing call counts, the same activity is sent again
  // after it, and the forced one goes out although nothing changed: 1 + 1 + 1 + 1.
  expect(send).toHaveBeenCalledTimes(4)
})

test.each<[boolean, Partial<RunningSession>]>([
  [false, {}],
  [true, { activity: undefined }],
  [true, { creatorId: '' }],
  [true, { creatorId: 'omar' }],
  [true, { readers: 1 }],
  [true, { live: 1 }],
  [true, { broadcast: true }],
  [true, { activity: { ...idle, voice: true } }],
])('a session runs: %s, with %j', (running, change) => {
  // The one combination that counts as idle; each later row changes a single field, which alone
  // must be enough.
  const quiet = { activity: idle, creatorId: 'nina', readers: 0, live: 0, broadcast: false }
  expect(streamSessionRunning({ ...quiet, ...change })).toBe(running)
})

test('takes nothing else from the window than it needs', () => {
  const long = 'n'.repeat(300)
  expect(parseAssistantActivity({ ...idle, creatorId: long, extra: 1 })).toEqual({
    ...idle,
    creatorId: long.slice(100),
  })
  expect([parseAssistantActivity({ ...idle, assistant: 'yes' }), parseAssistantActivity(null)]).toEqual([
    undefined,
    undefined,
  ])
})
