import { isRecord } from '../../base/core/normalize.ts'
import type { Claim } from '../../base/core/service-contract.ts'

/** The time in which a drawn winner may claim. The service decides whether they did. */
export interface LocalClaimWindow {
  /** These three as the service wrote them: its records are compared with them. */
  readonly winner: string
  readonly opensAt: string
  readonly deadline: string
  status: 'waiting' | 'claimed' | 'expired'
}

export type ClaimOutcome = 'claimed' | 'expired' | 'undecided' | 'unconfirmed'

const MOST_CLAIMS = 25
const LONGEST_WINDOW = 300_000
/** A little longer than a line from TikTok may take to the service and back. */
const LONGEST_SETTLING = 10_500

function isSameWindow(winner: unknown, opensAt: unknown, deadline: unknown, window: LocalClaimWindow): boolean {
  return winner === window.winner && opensAt === window.opensAt && deadline === window.deadline
}

function isClaimTime(claimedAt: unknown, { opensAt, deadline }: LocalClaimWindow): boolean {
  const opens = Date.parse(opensAt)
  const closes = Date.parse(deadline)
  const claimed = typeof claimedAt === 'string' ? Date.parse(claimedAt) : Number.NaN
  return closes > opens && closes - opens <= LONGEST_WINDOW && claimed >= opens && claimed <= closes
}

const isDrawId = (id: unknown) => Number.isSafeInteger(id) && (id as number) > 0

/** The claim with which the service confirms that this event has claimed in this window. An ambiguous answer confirms none. */
export function directClaimConfirmation(answer: unknown, eventId: string, window: LocalClaimWindow): Claim | undefined {
  const claims: unknown = isRecord(answer) ? answer.giveawayClaims : undefined
  if (!Array.isArray(claims) || claims.length > MOST_CLAIMS) return undefined
  const own = claims.filter(
    (claim) =>
      isRecord(claim) &&
      claim.eventId === eventId &&
      isDrawId(claim.drawId) &&
      isSameWindow(claim.winner, claim.opensAt, claim.deadline, window) &&
      isClaimTime(claim.claimedAt, window),
  )
  return own.length === 1 ? own[0] : undefined
}

/** What the service's state says of a window. "undecided": it knows the draw, and its own clock hasn't closed it yet. */
export function giveawayClaimOutcome(state: unknown, window: LocalClaimWindow): ClaimOutcome {
  const draw: unknown = isRecord(state) ? state.latestDraw : undefined
  if (!isRecord(draw) || !isDrawId(draw.id)) return 'unconfirmed'
  if (!isSameWindow(draw.displayName, draw.claimOpensAt, draw.claimDeadline, window)) return 'unconfirmed'
  if (draw.outcome === 'claimed' && isClaimTime(draw.claimedAt, window)) return 'claimed'
  if (draw.claimedAt !== null) return 'unconfirmed'
  if (draw.outcome === 'expired') return 'expired'
  return draw.outcome === 'pending' ? 'undecided' : 'unconfirmed'
}

export interface DirectClaimOptions<Event> {
  /** Whose viewers claim; empty while nobody's can. */
  scope(): string
  claim(): LocalClaimWindow | undefined
  confirm(window: LocalClaimWindow, event: Event): void
}

export interface DirectClaimDelivery<Event> {
  /** Follows an event that is on its way to the service. */
  follow(event: Event, answer: Promise<unknown>): void
  /** Waits for the events that were sent in this window, but never long. */
  settle(window: LocalClaimWindow): Promise<void>
}

/** Finds claims in the service's answers to what viewers wrote on TikTok. */
export function createDirectClaimDelivery<Event extends { id: string }>({
  scope,
  claim,
  confirm,
}: DirectClaimOptions<Event>): DirectClaimDelivery<Event> {
  const pending = new WeakMap<LocalClaimWindow, Set<Promise<void>>>()

  return {
    follow(event, answer) {
      const owner = scope()
      const window = claim()
      if (!owner || !window) return
      const inForce = () => scope() === owner && claim() === window && window.status !== 'claimed'
      const followed = answer
        .then((said) => {
          if (inForce() && directClaimConfirmation(said, event.id, window)) confirm(window, event)
        })
        .catch(() => {})
      const sent = pending.get(window) ?? new Set()
      pending.set(window, sent.add(followed))
      void followed.finally(() => sent.delete(followed))
    },
    async settle(window) {
      const sent = pending.get(window)
      if (!sent?.size) return
      const limit = Promise.withResolvers<void>()
      const timer = setTimeout(limit.resolve, LONGEST_SETTLING)
      await Promise.race([Promise.all(sent), limit.promise])
      clearTimeout(timer)
    },
  }
}
