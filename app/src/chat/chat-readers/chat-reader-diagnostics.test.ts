/*
 * Checks how a failed poll is given one category and how the counters of a reader move from poll
 * to poll. The record is passed from call to call, so the second test reads as one history of
 * polls, with times in milliseconds since 1970. The last test starts from a damaged record
 * instead.
 */
import { expect, test } from 'vitest'
import type { ChatFailureCategory } from '../../base/core/status.ts'
import { chatPollFailure, type PollFailure, recordChatPoll } from './chat-reader-diagnostics.ts'

// The order of precedence is part of the test: the first row also sets streamUnavailable, yet the
// other reader wins, and rows with a flag set ignore their HTTP status. An unknown error name ends
// as 'request_failed' and isn't passed on.
test.each<[Partial<PollFailure>, ChatFailureCategory]>([
  [{ httpStatus: 409, anotherReader: true, streamUnavailable: true }, 'another_reader'],
  [{ httpStatus: 401, authorizationRequired: true }, 'authorization'],
  [{ httpStatus: 409, streamUnavailable: true }, 'stream_unavailable'],
  [{ stage: 'delivery' }, 'desktop_delivery'],
  [{ stage: 'checkpoint' }, 'local_save'],
  [{ httpStatus: 429 }, 'rate_limit'],
  [{ httpStatus: 503 }, 'service_unavailable'],
  [{ errorName: 'TimeoutError' }, 'request_timeout'],
  [{ errorName: 'a name with a secret' }, 'request_failed'],
])('names %o %s', (failure, category) => {
  // A failure without any sign of its cause, so that each row decides its category by the fields
  // it names.
  const plain: PollFailure = {
    stage: 'request',
    authorizationRequired: false,
    streamUnavailable: false,
    anotherReader: false,
  }
  expect(chatPollFailure({ ...plain, ...failure })).toBe(category)
})

test('counts each run of failures as one recovery and keeps the last reason', () => {
  let record = recordChatPoll(undefined, 0)
  record = recordChatPoll(record, 1000, 'service_unavailable')
  record = recordChatPoll(record, 2000, 'request_timeout')
  expect(record).toMatchObject({ successfulPolls: 1, failedPolls: 2, consecutiveFailures: 2, recoveries: 0 })
  // The success at 3000 ends the run of two failures and counts as one recovery. The one at 4000
  // finds no failures before it, so recoveries stays at 1.
  record = recordChatPoll(recordChatPoll(record, 3000), 4000)
  expect(record).toEqual({
    successfulPolls: 3,
    failedPolls: 2,
    consecutiveFailures: 0,
    recoveries: 1,
    lastSuccessAt: '1970-01-01T00:00:04.000Z',
    lastFailureAt: '1970-01-01T00:00:02.000Z',
    lastFailureReason: 'request_timeout',
  })
})

test('stays small and free of foreign text, whatever it was', () => {
  // The counters already stand at their limit, so one more success leaves them at 1e6. The
  // negative run of failures counts as 0, and therefore no recovery is added.
  const full = { successfulPolls: 1e6, failedPolls: 1e6, recoveries: 1e6, consecutiveFailures: -1 }
  const words = { lastSuccessAt: 'private', lastFailureAt: 'private', lastFailureReason: 'private', extra: 'private' }
  const record = recordChatPoll({ ...full, ...words } as never, 0)
  expect(record).toMatchObject({ successfulPolls: 1e6, failedPolls: 1e6, recoveries: 1e6 })
  // The record is built field by field, so 'extra' has no way into it.
  expect(Object.keys(record)).toHaveLength(7)
  expect(JSON.stringify(record)).not.toContain('private')
})
