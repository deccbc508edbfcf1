import { ApiRequestError } from '../../../base/core/main/index.ts'
import { REQUEST_FAILED } from '../../../base/core/request-failed.ts'
import type { ChatFailureCategory, ChatReaderState } from '../../../base/core/status.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { chatPollFailure, type PollStage } from '../chat-reader-diagnostics.ts'
import { unanswered } from '../chats-being-read.ts'
import { readerSentences } from '../reader-sentences.ts'
import { chatRetryDecision, saysNotPaired } from '../retry-policy.ts'
import type { ReaderRun } from './reader-run.ts'

const STANDBY_DELAY = 30_000
/** Milliseconds after which a pause is no hiccup any more, and how many failures in a row are none. */
const LONG_PAUSE = 120_000
const MANY_FAILURES = 3

export interface PollFailure {
  reason: ChatFailureCategory
  state: ChatReaderState
  detail: string
  /** Whoever looks for this chat should hear that it is missing. */
  stalled: boolean
  /** Milliseconds until the reader asks again. */
  pause: number
}

/** Whether the service refused a poll because another computer reads the chat. */
export function saysAnotherReader(error: unknown): boolean {
  return error instanceof ApiRequestError && /active on another/i.test(error.message)
}

/** What a failed poll means for its reader. Only the service writes sentences that the creator may see. */
export function noteFailedPoll(run: ReaderRun, stage: PollStage, error: unknown): PollFailure {
  const { platform } = run
  const refusal = error instanceof ApiRequestError ? error : undefined
  const sentence = refusal?.message ?? REQUEST_FAILED
  run.failures += 1
  const { needsReconnect, unavailable, retrySeconds, authorizationFailures } = chatRetryDecision({
    message: sentence,
    // Only a service that doesn't answer is asked less and less often. A full disk here must not slow chat down.
    attempt: stage === 'request' ? run.failures : 1,
    retryAfterMillis: refusal?.retryAfterMillis,
    httpStatus: refusal?.status,
    authorizationFailures: run.authorizationFailures,
  })
  const anotherReader = saysAnotherReader(error)
  run.authorizationFailures = authorizationFailures
  // Neither is an outage, however often it happens: the first hiccup after an hour of it is a first one.
  if (unavailable || stage === 'checkpoint') run.failures = 0
  if (anotherReader && !run.standby) Object.assign(run, { standby: true, lostAt: steadyNow() })

  const reason = chatPollFailure({
    stage,
    httpStatus: refusal?.status,
    errorName: error instanceof Error ? error.name : undefined,
    authorizationRequired: needsReconnect,
    streamUnavailable: unavailable,
    anotherReader,
  })
  run.outage = unanswered.includes(reason)
  if (!run.outage) run.readTo = Number.POSITIVE_INFINITY
  const pause = retrySeconds * 1000
  if (anotherReader) {
    const detail = readerSentences.standby(platform)
    return { reason, state: 'reconnecting', detail, stalled: false, pause: STANDBY_DELAY }
  }
  if (needsReconnect) {
    const detail = saysNotPaired(sentence) ? readerSentences.notConnected : readerSentences.reconnect(platform)
    return { reason, state: 'unavailable', detail, stalled: false, pause }
  }
  if (unavailable) return { reason, state: 'unavailable', detail: sentence, stalled: false, pause }
  // Everybody has got the lines by now.
  if (stage === 'checkpoint') {
    return { reason, state: 'receiving', detail: readerSentences.unsaved(platform), stalled: false, pause }
  }
  const stalled = pause >= LONG_PAUSE || run.failures >= MANY_FAILURES
  return { reason, state: 'reconnecting', detail: readerSentences.retrying(sentence, retrySeconds), stalled, pause }
}
