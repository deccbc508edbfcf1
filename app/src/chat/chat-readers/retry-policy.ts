import { LONGEST_TIMER_DELAY } from './chat-poll-policy.ts'

const CHAT_AUTHORIZATION_FAILURE_LIMIT = 3
const CHAT_AUTHORIZATION_RECHECK_SECONDS = 60

const BACK_OFF_SECONDS = [3, 5, 10, 20, 30, 60] as const
const NOT_LIVE_SECONDS = 15
const LONGEST_WAIT_SECONDS = Math.floor(LONGEST_TIMER_DELAY / 1000)

/** The service uses these words only when the creator's access to the platform is gone. */
const confirmedReconnect =
  /\breconnect (?:twitch|kick|youtube|rumble)\b|\b(?:authorization|permission) (?:was |has been )?revoked\b|connect this creator|pair qiv tavrin first/i
/** A service that is just starting says this too, so it counts only when it repeats. */
const possibleAuthorization = /(?:QIV Tavrin|Bridge) is not paired/i
const notLive =
  /no active (?:public )?youtube|no active public|not currently detected|not live|live chat (?:has )?ended|chat is not available for this stream/i

/** Whether the service's sentence means that it doesn't know this computer, whatever the platforms allow. */
export function saysNotPaired(sentence: string): boolean {
  return possibleAuthorization.test(sentence)
}

export interface FailedChatPoll {
  /** The failure's sentence. */
  message: string
  /** 1 for the first failure after a success or a start. */
  attempt: number
  retryAfterMillis?: number
  httpStatus?: number
  /** `authorizationFailures` of this reader's decision before, if any. */
  authorizationFailures?: number
}

export interface ChatRetryDecision {
  /** The creator must look at this platform in the Connection Center. The reader keeps asking, slowly. */
  needsReconnect: boolean
  /** There is no live stream or no live chat to read. */
  unavailable: boolean
  retrySeconds: number
  /** Failures in a row that look like lost access. */
  authorizationFailures: number
}

function providerWait(retryAfterMillis: number | undefined): number {
  if (retryAfterMillis === undefined || !Number.isFinite(retryAfterMillis) || retryAfterMillis <= 0) return 0
  return Math.min(LONGEST_WAIT_SECONDS, Math.ceil(retryAfterMillis / 1000))
}

/** How a reader goes on after a failed poll. It never stops by itself. */
export function chatRetryDecision(failure: FailedChatPoll): ChatRetryDecision {
  const { message, attempt, retryAfterMillis, httpStatus } = failure
  const confirmed = confirmedReconnect.test(message)
  const looksLikeLostAccess = confirmed || httpStatus === 401 || possibleAuthorization.test(message)
  const before = attempt > 1 ? (failure.authorizationFailures ?? 0) : 0
  const authorizationFailures = looksLikeLostAccess ? before + 1 : 0

  const needsReconnect = confirmed || authorizationFailures >= CHAT_AUTHORIZATION_FAILURE_LIMIT
  const unavailable = notLive.test(message)
  const step = Math.min(Math.max(attempt, 1), BACK_OFF_SECONDS.length) - 1
  const backOff = unavailable ? NOT_LIVE_SECONDS : BACK_OFF_SECONDS[step]!
  const ownWait = needsReconnect ? Math.max(CHAT_AUTHORIZATION_RECHECK_SECONDS, backOff) : backOff
  const retrySeconds = Math.max(ownWait, providerWait(retryAfterMillis))
  return { needsReconnect, unavailable, retrySeconds, authorizationFailures }
}
