import { isRecord } from '../../../base/core/normalize.ts'
import { isSoleSurvivor, standingMaximumSeconds } from '../giveaway-reveal.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'

export type GiveawayOutputEvent = Pick<LocalWheelEvent, 'winner'> & Partial<LocalWheelEvent>

/** What the app says of the claim; an empty record when there is none. */
export interface GiveawayOutputClaim {
  winner?: string
  opensAt?: string
  deadline?: string
  status?: string
}

export interface GiveawayOutputView {
  phase: 'revealing' | 'claim' | 'ended'
  winner: string
  remainingSeconds: number
}

export interface GiveawayOutput {
  /** Answers false for a draw that is over already. */
  begin(event: GiveawayOutputEvent): boolean
  /** To be taken before a claim is read. */
  token(): number
  update(claim: unknown, token: number): void
  /** Ends the display without `finish`. */
  stop(): void
}

export interface GiveawayOutputOptions {
  render(view: GiveawayOutputView): void
  /** The display's time is over. */
  finish(): void
}

const SHORTEST_REVEAL = 6
const LONGEST_REVEAL = 20
const ENDING_MS = 6000
const LONGEST_CLAIM_MS = 300_000
const LATEST_CLAIM_MS = 25_000
/** How far a claim may open from the end of a reveal that came without one. */
const CLAIM_LEEWAY_MS = 5000
const TICK_MS = 250

interface Times {
  createdAt: number
  /** When the winner is named. */
  revealAt: number
  deadline?: number
}

function claimTimes(opensAt: unknown, deadline: unknown, createdAt: number) {
  const opens = Date.parse(String(opensAt))
  const closes = Date.parse(String(deadline))
  const valid = closes > opens && closes - opens <= LONGEST_CLAIM_MS && opens <= createdAt + LATEST_CLAIM_MS
  return valid ? { opens, closes } : undefined
}

/** When a draw names its winner, and until when the prize can be claimed. */
export function outputTimes(event: GiveawayOutputEvent): Times {
  const createdAt = Number.isFinite(event.createdAt) ? event.createdAt! : Date.now()
  const claim = claimTimes(event.claimOpensAt, event.claimDeadline, createdAt)
  if (claim) return { createdAt, revealAt: claim.opens, deadline: claim.closes }
  const most = isSoleSurvivor(event.revealStyle) ? standingMaximumSeconds : LONGEST_REVEAL
  const seconds = Number(event.spinDurationSeconds) || SHORTEST_REVEAL
  return { createdAt, revealAt: createdAt + Math.min(most, Math.max(SHORTEST_REVEAL, seconds)) * 1000 }
}

/** Knows at every moment what the stream shows of a draw, and when it is over. It never decides anything about the draw. */
export function createGiveawayOutputLifecycle({ render, finish }: GiveawayOutputOptions): GiveawayOutput {
  let active: (Times & { event: GiveawayOutputEvent; hideAt: number }) | undefined
  /** What the computer's clock was ahead of the page's own when the draw began: it may be set while a claim is open. */
  let ahead = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let generation = 0
  let drawn = ''

  function stop(): void {
    generation += 1
    clearTimeout(timer)
    active = undefined
    drawn = ''
  }

  function end(): void {
    stop()
    finish()
  }

  function viewAt(now: number, { event, revealAt, deadline }: NonNullable<typeof active>): GiveawayOutputView {
    const revealed = now >= revealAt
    return {
      phase: revealed ? (deadline !== undefined && now < deadline ? 'claim' : 'ended') : 'revealing',
      winner: event.winner,
      remainingSeconds: deadline === undefined ? 0 : Math.max(0, Math.ceil((deadline - now) / 1000)),
    }
  }

  function tick(): void {
    clearTimeout(timer)
    const shown = active
    if (!shown) return
    const now = performance.now() + ahead
    if (now >= shown.hideAt) {
      end()
      return
    }
    const view = viewAt(now, shown)
    const text = JSON.stringify(view)
    if (text !== drawn) {
      drawn = text
      render(view)
    }
    if (active === shown) timer = setTimeout(tick, Math.max(1, Math.min(TICK_MS, shown.hideAt - now)))
  }

  return {
    begin(event) {
      stop()
      const times = outputTimes(event)
      const hideAt = (times.deadline ?? times.revealAt) + ENDING_MS
      if (Date.now() >= hideAt) return false
      ahead = Date.now() - performance.now()
      active = { ...times, event, hideAt }
      timer = setTimeout(tick)
      return true
    },
    token: () => generation,
    update(claim, token) {
      if (!active || token !== generation || active.event.publicFreeEntry || !isRecord(claim)) return
      const { event, createdAt, revealAt, deadline } = active
      const { winner, opensAt, status } = claim
      if (!winner) {
        // The claim was cleared.
        if (Object.keys(claim).length === 0 && event.claimOpensAt && deadline !== undefined) end()
        return
      }
      const times = claimTimes(opensAt, claim.deadline, createdAt)
      if (winner !== event.winner || !times) return
      const ownClaim = event.claimOpensAt
        ? opensAt === event.claimOpensAt
        : Math.abs(times.opens - revealAt) <= CLAIM_LEEWAY_MS
      // A late answer never makes a display longer.
      if (!ownClaim || (deadline !== undefined && times.closes !== deadline)) return
      if (status === 'claimed') {
        end()
        return
      }
      active = { ...active, deadline: times.closes, hideAt: times.closes + ENDING_MS }
      tick()
    },
    stop,
  }
}
