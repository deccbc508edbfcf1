/*
 * Sorts the failure of a poll into one of a fixed set of categories and keeps a small running
 * record of how a reader's polls went. A caller can pass the category from the first step as
 * `failure` to the second, which returns a new record and leaves the previous one unchanged.
 * Whatever the previous record holds is checked again on each call, so it may come from storage
 * and be incomplete or damaged.
 */
import { listed, text } from '../../base/core/normalize.ts'
import { type ChatFailureCategory, type ChatReaderDiagnostics, chatFailureCategories } from '../../base/core/status.ts'

/** Where a poll was when it failed: asking the service, handing the chat on, or saving how far it came. */
export type PollStage = 'request' | 'delivery' | 'checkpoint'

/**
 * What is known of a failed poll. Several fields can apply at once; chatPollFailure decides which
 * one counts.
 */
export interface PollFailure {
  stage: PollStage
  httpStatus?: number
  errorName?: string
  authorizationRequired: boolean
  streamUnavailable: boolean
  anotherReader: boolean
}

/**
 * The first match wins, so the order matters: a 409 with both anotherReader and streamUnavailable
 * is 'another_reader'. The flags come before the stage, and the stage before the HTTP status,
 * which is only looked at for failed requests.
 */
export function chatPollFailure(failure: PollFailure): ChatFailureCategory {
  const { stage, httpStatus = 0, errorName } = failure
  if (failure.anotherReader) return 'another_reader'
  if (failure.authorizationRequired) return 'authorization'
  if (failure.streamUnavailable) return 'stream_unavailable'
  if (stage === 'delivery') return 'desktop_delivery'
  if (stage === 'checkpoint') return 'local_save'
  if (httpStatus === 429) return 'rate_limit'
  if (httpStatus >= 500 && httpStatus <= 599) return 'service_unavailable'
  // Only the two names are compared; the error's own name never becomes part of the result.
  return errorName === 'AbortError' || errorName === 'TimeoutError' ? 'request_timeout' : 'request_failed'
}

const HIGHEST_COUNT = 1_000_000
/**
 * The form that toISOString gives for the years 0 to 9999. It still lets month 13 through, which
 * is why time() parses the value as well.
 */
const isoTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/

/**
 * A stored counter made usable: negative, fractional or non-numeric values become 0, and larger
 * ones stop at HIGHEST_COUNT.
 */
function count(value: unknown): number {
  return Number.isSafeInteger(value) && (value as number) >= 0 ? Math.min(HIGHEST_COUNT, value as number) : 0
}

function time(value: unknown): string {
  const at = text(value, 40)
  return isoTime.test(at) && !Number.isNaN(Date.parse(at)) ? at : ''
}

/** The counters after one more poll; `failure` is absent when it succeeded. */
export function recordChatPoll(
  previous: Partial<ChatReaderDiagnostics> | undefined,
  now: number,
  failure?: ChatFailureCategory,
): ChatReaderDiagnostics {
  // Throws a RangeError if `now` isn't a valid time.
  const at = new Date(now).toISOString()
  const failuresBefore = count(previous?.consecutiveFailures)
  const recovered = !failure && failuresBefore > 0
  // The inner count() repairs the stored value before adding, since a string plus 1 would be
  // joined as text; the outer one keeps the sum within the limit.
  return {
    successfulPolls: count(count(previous?.successfulPolls) + (failure ? 0 : 1)),
    failedPolls: count(count(previous?.failedPolls) + (failure ? 1 : 0)),
    consecutiveFailures: failure ? count(failuresBefore + 1) : 0,
    recoveries: count(count(previous?.recoveries) + (recovered ? 1 : 0)),
    lastSuccessAt: failure ? time(previous?.lastSuccessAt) : at,
    lastFailureAt: failure ? at : time(previous?.lastFailureAt),
    lastFailureReason: failure ?? listed(previous?.lastFailureReason, ['', ...chatFailureCategories], ''),
  }
}
