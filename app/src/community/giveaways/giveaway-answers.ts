import { boundedNumber, isRecord, list, listed, personName, record, text } from '../../base/core/normalize.ts'
import { spinTimes } from './giveaway-reveal.ts'
import type { ClaimTimes } from './wheel-event.ts'

export const LONGEST_PRIZE = 160
export const LONGEST_NAME = 100
export const LONGEST_KEYWORD = 31
/** What viewers write to enter, unless the creator chooses something else. */
export const USUAL_KEYWORD = '!giveaway'
/** A viewer with several entries counts several times. */
const MOST_ENTRANTS = 10_000
const CLAIM_SECONDS = 30

/** A draw that the service has made and saved. */
export interface ServiceDraw {
  /** As the service writes the name, since its records are compared with it. */
  winner: string
  /** The winner is among them. */
  entrants: string[]
  /** How the service knows this draw; an older one doesn't say. */
  saved?: Partial<SavedDraw> & ClaimTimes
  claimless: boolean
  resumeAfterSpin: boolean
  autoReroll: boolean
  prizeName: string
  claimSeconds: number
  spinSeconds: number
}

export interface SavedDraw {
  id: number
  giveawayId: string
}

/** How a name stands on the stream. */
export const shownName = (name: string) => personName(name, LONGEST_NAME)

/** Reads what the service answers to a draw. It is the same record that its own giveaway page hands over. */
export function readDraw(answer: unknown): ServiceDraw {
  const said = record(answer)
  const winner = text(record(said.winner).displayName, Infinity)
  if (!winner) throw new Error('The winner could not be read. Check winner history before drawing again.')
  const entrants = list(said.wheelEntrants, MOST_ENTRANTS, (name) => text(name, Infinity) || undefined)
  const giveaway = record(said.giveaway)
  const saved = Array.isArray(said.draws) ? said.draws.at(-1) : undefined
  return {
    winner,
    // The service leaves names off a wheel that is too full. The winner is shown whatever it left off.
    entrants: entrants.includes(winner) ? entrants : [...entrants, winner],
    ...(isRecord(saved) && { saved: readSavedDraw(saved) }),
    claimless: said.claimless === true,
    resumeAfterSpin: said.resumeAfterSpin === true,
    autoReroll: giveaway.autoReroll === true,
    prizeName: text(giveaway.prizeName, LONGEST_PRIZE),
    claimSeconds: boundedNumber(Number(giveaway.claimSeconds) || CLAIM_SECONDS, 1, 300, CLAIM_SECONDS),
    spinSeconds: listed(Number(giveaway.spinDurationSeconds), spinTimes, spinTimes[0]),
  }
}

/** The newest draw by the service's state of the giveaway, for when its own answer got lost. */
export function readLatestDraw(state: unknown): ServiceDraw | undefined {
  const { latestDraw, giveaway, openWheel } = record(state)
  const { displayName, claimedAt, ...draw } = record(latestDraw)
  if (!displayName || !Number.isSafeInteger(draw.id)) return undefined
  const { id: giveawayId, status, maximumWins } = record(giveaway)
  return readDraw({
    winner: { displayName },
    wheelEntrants: record(openWheel).slices,
    draws: [{ ...draw, giveawayId }],
    // What needs no claim counts as claimed from the start.
    claimless: Date.parse(String(claimedAt)) < Date.parse(String(draw.claimOpensAt)),
    resumeAfterSpin: status === 'paused' && Number(maximumWins) > 1,
    giveaway,
  })
}

function readSavedDraw({ id, giveawayId, claimOpensAt, claimDeadline }: Record<string, unknown>) {
  return {
    ...(Number.isSafeInteger(id) && { id: id as number }),
    ...(typeof giveawayId === 'string' && giveawayId && { giveawayId }),
    claimOpensAt: text(claimOpensAt, 100),
    claimDeadline: text(claimDeadline, 100),
  }
}
