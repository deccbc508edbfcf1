/** How often, and for how long, an output that has been live tries to get back. */
export interface BroadcastReconnectPolicy {
  /** The wait before each attempt of one incident. */
  readonly delaysMs: readonly number[]
  /** An incident gives up when its next attempt would begin later than this. */
  readonly windowMs: number
  /** A new connection is live within this time, or has failed. */
  readonly attemptTimeoutMs: number
  /** Live for this long again, the next drop begins a new incident. */
  readonly stableMs: number
  /** So many attempts in a whole stream, however it flaps. */
  readonly sessionLimit: number
}

export const defaultBroadcastReconnectPolicy: BroadcastReconnectPolicy = Object.freeze({
  delaysMs: Object.freeze([2000, 5000, 10_000, 20_000]),
  windowMs: 120_000,
  attemptTimeoutMs: 15_000,
  stableMs: 60_000,
  sessionLimit: 20,
})

const isWithin = (value: unknown, most: number) =>
  Number.isSafeInteger(value) && (value as number) >= 1 && (value as number) <= most

export function validateBroadcastReconnectPolicy(policy: BroadcastReconnectPolicy): BroadcastReconnectPolicy {
  const valid =
    Array.isArray(policy?.delaysMs) &&
    isWithin(policy.delaysMs.length, 10) &&
    policy.delaysMs.every((delay) => isWithin(delay, 120_000)) &&
    isWithin(policy.windowMs, 600_000) &&
    isWithin(policy.attemptTimeoutMs, 60_000) &&
    isWithin(policy.stableMs, 3_600_000) &&
    isWithin(policy.sessionLimit, 100)
  if (!valid) throw new Error('Invalid reconnect policy.')
  return policy
}

/** Counts the attempts of one output over one stream. */
export class BroadcastReconnectBudget {
  readonly policy: BroadcastReconnectPolicy
  readonly #now: () => number
  #attempt = 0
  #total = 0
  #succeeded = 0
  #incidentAt: number | undefined
  #liveAt: number | undefined

  constructor(policy = defaultBroadcastReconnectPolicy, now = () => performance.now()) {
    this.policy = validateBroadcastReconnectPolicy(policy)
    this.#now = now
  }

  get attempt(): number {
    return this.#attempt
  }

  get maxAttempts(): number {
    return this.policy.delaysMs.length
  }

  get total(): number {
    return this.#total
  }

  /** Attempts after which the output was live again. */
  get succeeded(): number {
    return this.#succeeded
  }

  /** The connection is lost, or a new one failed. Answers how long to wait before the next; null gives up. */
  dropped(): number | null {
    const now = this.#now()
    const { delaysMs, windowMs, stableMs, sessionLimit } = this.policy
    const recovered = this.#liveAt !== undefined && now - this.#liveAt >= stableMs
    if (this.#incidentAt === undefined || recovered) {
      this.#incidentAt = now
      this.#attempt = 0
    }
    this.#liveAt = undefined
    const delay = delaysMs[this.#attempt]
    if (delay === undefined || this.#total >= sessionLimit || now + delay - this.#incidentAt > windowMs) return null
    this.#attempt += 1
    this.#total += 1
    return delay
  }

  live(): void {
    if (this.#incidentAt !== undefined && this.#liveAt === undefined && this.#attempt > 0) this.#succeeded += 1
    this.#liveAt = this.#now()
  }
}
