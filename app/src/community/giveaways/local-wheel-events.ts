import { onTheClock, steadyNow } from '../../base/core/steady-time.ts'
import {
  type GiveawayRevealStyle,
  isSoleSurvivor,
  standingQuickSpinSeconds,
  standingRevealSeconds,
  standingSpinSeconds,
} from './giveaway-reveal.ts'
import type { ClaimTimes, FreeEntryDetails, LocalWheelEvent, WheelEventPage } from './wheel-event.ts'
import { calculateWheelLabelLayouts, calculateWheelTargetRotation } from './wheel-geometry.ts'

export interface WheelPublication {
  entrants: readonly string[]
  /** One of the entrants. */
  winner: string
  /** Whose these names are, where the service tells it. */
  accounts?: readonly string[] | undefined
  account?: string | undefined
  now?: number
  /** What the giveaway is set to; the style says how long the reveal takes with it. */
  spinSeconds?: number
  revealStyle?: GiveawayRevealStyle
  /** Left out when the win needs no claim. */
  claim?: ClaimTimes | undefined
  freeEntry?: FreeEntryDetails
}

/** How long a draw still shows once its winner, or its claim, is settled. */
const ENDING_MS = 6000
const SHORTEST_SPIN = 6
const LONGEST_SPIN = 20

type RevealTiming = Pick<LocalWheelEvent, 'spinDurationSeconds' | 'standingSpinSeconds'>

function timingOf(
  style: GiveawayRevealStyle,
  { spinSeconds = SHORTEST_SPIN }: WheelPublication,
  slices: number,
): RevealTiming {
  if (!isSoleSurvivor(style)) {
    return { spinDurationSeconds: Math.min(LONGEST_SPIN, Math.max(SHORTEST_SPIN, spinSeconds || SHORTEST_SPIN)) }
  }
  const seconds = style === 'standingQuick' ? standingQuickSpinSeconds : standingSpinSeconds(spinSeconds)
  return { standingSpinSeconds: seconds, spinDurationSeconds: standingRevealSeconds(slices, seconds) }
}

/**
 * The draws that the stream shows. Every browser source reads them with a cursor of its own, so that all play the same
 * reveal. One that loads in the middle still gets what is going on. It only carries results: the winner is drawn before.
 */
export class LocalWheelEventBuffer {
  readonly #replayWindowMs: number
  readonly #retentionMs: number
  readonly #maximumEvents: number
  #sequence = 0
  #hiddenThrough = 0
  #hidden = false
  #settledDeadline: string | undefined = ''
  #events: LocalWheelEvent[] = []
  /** How far the computer's clock was ahead of the steady one when a draw came: setting it back brings none of them back. */
  readonly #clockAhead = new WeakMap<LocalWheelEvent, number>()

  constructor({ replayWindowMs = 15_000, retentionMs = 340_000, maximumEvents = 50 } = {}) {
    this.#replayWindowMs = replayWindowMs
    this.#retentionMs = retentionMs
    this.#maximumEvents = maximumEvents
  }

  publish(publication: WheelPublication): LocalWheelEvent {
    const { entrants, winner, accounts, account, now = Date.now() } = publication
    const { revealStyle = 'wheel', claim, freeEntry } = publication
    const targetRotationDegrees = calculateWheelTargetRotation(entrants, winner)
    const { spinDurationSeconds, standingSpinSeconds } = timingOf(revealStyle, publication, entrants.length)
    this.#sequence += 1
    const event: LocalWheelEvent = {
      ...freeEntry,
      ...(claim && { claimOpensAt: claim.claimOpensAt, claimDeadline: claim.claimDeadline }),
      revealStyle,
      ...(standingSpinSeconds && { standingSpinSeconds }),
      id: this.#sequence,
      entrants: [...entrants],
      winner,
      ...(accounts && { accounts }),
      ...(account && { account }),
      targetRotationDegrees,
      spinDurationSeconds,
      labelLayouts: calculateWheelLabelLayouts(entrants.length, targetRotationDegrees),
      createdAt: now,
      showSeed: crypto.randomUUID(),
    }
    this.#hidden = false
    this.#keep(event)
    this.#prune(publication.now)
    return event
  }

  /**
   * Goes on with a draw that was on stream when the app ended, or when its creator left. It keeps its number where it can,
   * so that the pages that still show it never notice.
   */
  restore(event: LocalWheelEvent, now = Date.now()): void {
    if (!this.#isCurrent(event, now)) return
    this.#sequence = Math.max(event.id, this.#sequence + 1)
    this.#keep({ ...event, id: this.#sequence })
  }

  /** This draw leaves the stream. */
  takeBack({ id }: LocalWheelEvent): void {
    this.#hiddenThrough = Math.max(this.#hiddenThrough, id)
  }

  /** Pages that show this draw already get it once more, and go on at the same moment. */
  tellAnew(event: LocalWheelEvent): LocalWheelEvent {
    this.takeBack(event)
    this.#sequence += 1
    const next = { ...event, id: this.#sequence }
    this.#keep(next)
    return next
  }

  /** The newest draw that the stream still shows. */
  shown(now?: number): LocalWheelEvent | undefined {
    const isShown = (event: LocalWheelEvent) =>
      event.id > this.#hiddenThrough &&
      event.claimDeadline !== this.#settledDeadline &&
      (now ?? this.#nowOf(event)) < shownUntil(event)
    return this.#events.findLast(isShown)
  }

  /** When a draw leaves the stream, by the computer's clock as it is now. */
  leavesAt(event: LocalWheelEvent): number {
    return onTheClock(shownUntil(event) - this.#clockAhead.get(event)!)
  }

  /** `after` is the reader's cursor; 0 for a page that has just loaded. */
  read(after: unknown, now?: number): WheelEventPage {
    this.#prune(now)
    const cursor = Number.isSafeInteger(after) && (after as number) > 0 ? (after as number) : 0
    const wanted = (event: LocalWheelEvent) =>
      cursor > 0 ? event.id > cursor : this.#isCurrent(event, now ?? this.#nowOf(event))
    return {
      events: this.#events.filter((event) => event.id > this.#hiddenThrough && wanted(event)),
      nextAfter: this.#sequence,
      hiddenThrough: this.#hiddenThrough,
    }
  }

  /** The claim that ends then is settled: a page that loads from now on has nothing to show of it. */
  settle(claimDeadline: string): void {
    this.#settledDeadline = claimDeadline
  }

  /** Takes every draw so far off the stream, whatever it was about to show. */
  hide(): { hiddenThrough: number } {
    this.#hidden = true
    this.#hiddenThrough = this.#sequence
    return { hiddenThrough: this.#hiddenThrough }
  }

  /** Lets the stream show a new giveaway; the draws that were hidden stay hidden. */
  show(): void {
    this.#hidden = false
  }

  isHidden(): boolean {
    return this.#hidden
  }

  #keep(event: LocalWheelEvent): void {
    this.#events.push(event)
    this.#clockAhead.set(event, Date.now() - steadyNow())
  }

  /** Now, by the clock as it stood when the draw came. */
  #nowOf(event: LocalWheelEvent): number {
    return steadyNow() + this.#clockAhead.get(event)!
  }

  #isCurrent({ createdAt, claimDeadline, ...event }: LocalWheelEvent, now: number): boolean {
    if (claimDeadline && claimDeadline === this.#settledDeadline) return false
    if (now - createdAt <= this.#replayWindowMs) return true
    if (isSoleSurvivor(event.revealStyle) && now < createdAt + event.spinDurationSeconds * 1000 + ENDING_MS) return true
    return now < Date.parse(claimDeadline ?? '') + ENDING_MS
  }

  #prune(now?: number): void {
    const isOver = (event: LocalWheelEvent) => {
      const { createdAt, revealStyle, spinDurationSeconds } = event
      const wholeReveal = isSoleSurvivor(revealStyle) ? spinDurationSeconds * 1000 + ENDING_MS : 0
      return (now ?? this.#nowOf(event)) - createdAt > Math.max(this.#retentionMs, wholeReveal)
    }
    while (this.#events.length > this.#maximumEvents || (this.#events[0] && isOver(this.#events[0]))) {
      this.#events.shift()
    }
  }
}

/** When the stream names the winner, in epoch milliseconds. Claims may have opened before the draw was heard of. */
export function revealedAt(event: Omit<LocalWheelEvent, 'labelLayouts'>): number {
  const { createdAt, claimOpensAt = '', spinDurationSeconds } = event
  const spun = createdAt + spinDurationSeconds * 1000
  return Math.min(spun, Math.max(createdAt, Date.parse(claimOpensAt) || spun))
}

/** When a draw leaves the stream, by the clock as it stood when the draw came. */
function shownUntil(event: LocalWheelEvent): number {
  return (Date.parse(event.claimDeadline ?? '') || revealedAt(event)) + ENDING_MS
}

/** What the control center's giveaway page gets for a draw that it wants on the stream. */
export interface WheelEventResponse {
  queued: true
  revealSeconds: number
  /** Only an elimination; that page knows by itself of a win that needs no claim. */
  claimless: boolean
  soleSurvivor: boolean
}

export function wheelEventResponse(revealSeconds: number, soleSurvivor: boolean): WheelEventResponse {
  return { queued: true, revealSeconds, claimless: soleSurvivor, soleSurvivor }
}
