/*
 * Checks how `chatRetryDecision` turns a failed poll into a wait and two flags, first with single
 * failures in a table and then with a run of failures that hands its count from one decision to
 * the next.
 */
import { expect, test } from 'vitest'
import { chatRetryDecision, type FailedChatPoll } from './retry-policy.ts'

/**
 * Flags that a row doesn't list must be false, so a row with seconds alone also rules out both of
 * them.
 */
type Case = [message: string, failure: Partial<FailedChatPoll>, wanted: [seconds: number, ...flags: string[]]]

// Waits follow the larger of the own back-off and the service's wish: attempt 4 gives 20, 3001 ms
// rounds up to 4, and 300 seconds beat the 60 of a reconnect. A "401" in the text alone changes
// nothing.
test.each<Case>([
  ['Network request failed', {}, [3]],
  ['Network request failed', { attempt: 4 }, [20]],
  ['Network request failed', { attempt: 99 }, [60]],
  ['No active public livestream is detected', { attempt: 8 }, [15, 'unavailable']],
  ['No active YouTube livestream was found.', {}, [15, 'unavailable']],
  ['YouTube live chat has ended. Waiting for the next detected stream.', {}, [15, 'unavailable']],
  ['YouTube live chat is not available for this stream.', {}, [15, 'unavailable']],
  ['Authorization expired. Reconnect YouTube.', {}, [60, 'reconnect']],
  ['Twitch authorization was revoked.', {}, [60, 'reconnect']],
  ['Reconnect Twitch.', { httpStatus: 401, retryAfterMillis: 300_000 }, [300, 'reconnect']],
  ['Platform returned 401', {}, [3]],
  ['Reconnecting to Twitch chat…', {}, [3]],
  ['Try again shortly; reconnecting is not required for a temporary service failure.', {}, [3]],
  ['YouTube permission check failed (503)', { httpStatus: 503 }, [3]],
  ['YouTube service quota is exhausted.', { httpStatus: 429, retryAfterMillis: 3_600_000 }, [3600]],
  ['temporary', { retryAfterMillis: 3001 }, [4]],
  ['temporary', { retryAfterMillis: Number.NaN }, [3]],
  ['temporary', { retryAfterMillis: Number.MAX_VALUE }, [2_147_483]],
])('"%s" %o', (message, failure, [seconds, ...flags]) => {
  // `attempt` stands before the spread, so a row can replace it.
  expect(chatRetryDecision({ message, attempt: 1, ...failure })).toMatchObject({
    retrySeconds: seconds,
    needsReconnect: flags.includes('reconnect'),
    unavailable: flags.includes('unavailable'),
  })
})

test('asks to reconnect once lost access was met three times in a row', () => {
  const unpaired = { message: 'QIV Tavrin is not paired.', httpStatus: 401 }
  const down = { message: 'The QIV service is temporarily unavailable.', httpStatus: 503 }
  // The count runs 1, 2, 0, 1, 2, 3, 4: the 503 in the middle starts it anew.
  const failures = [unpaired, unpaired, down, unpaired, unpaired, unpaired, unpaired]
  let authorizationFailures = 0
  const asked = failures.map((failure, index) => {
    const decision = chatRetryDecision({ ...failure, attempt: index + 1, authorizationFailures })
    // The function keeps nothing itself, so its caller must carry the count on.
    authorizationFailures = decision.authorizationFailures
    return decision.needsReconnect
  })
  expect(asked).toEqual([false, false, false, false, false, true, true])
  // Attempt 1 follows a success or a start, so the 4 that is handed in is dropped and the count is
  // 1.
  expect(chatRetryDecision({ ...unpaired, attempt: 1, authorizationFailures }).needsReconnect).toBe(false)
})
