import { boundedNumber, isRecord, list, listed, personName, record, text } from '../../base/core/normalize.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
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
const LONGEST_ACCOUNT = 250

/** A draw that the service has made and saved. */
export interface ServiceDraw {
  /** As the service writes the name, since its records are compared with it. */
  winner: string
  /** The winner is among them. */
  entrants: string[]
  /** Whose these names are, where the service tells it. */
  account?: string
  accounts?: string[]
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

/** The platform of a viewer of whom the service tells the name alone. */
export const UNTOLD = 'untold'

/**
 * Whom the service means by a name. Where it tells the account, it has taken off the wheel whoever was removed before `at`;
 * who stands there all the same has entered anew. Where it doesn't, nobody counts as removed: several viewers can go by one
 * name, and a ban of one must not cost another the prize.
 */
export function entrantOf(name: string, account = '', at = Date.now()): Viewer {
  const [platform = '', ...id] = account.split(':')
  if (id.length === 0) return { name, platform: UNTOLD }
  return { name, platform, id: id.join(':'), at: new Date(at).toISOString() }
}

/** How a name stands on the stream. */
export const shownName = (name: string) => personName(name, LONGEST_NAME)

/** The accounts beside a list of names; nothing unless there is one for each. */
export function accountsOf(value: unknown, names: readonly string[]): string[] | undefined {
  if (!Array.isArray(value) || value.length !== names.length) return undefined
  return value.map((account) => text(account, LONGEST_ACCOUNT))
}

/** Reads what the service answers to a draw. It is the same record that its own giveaway page hands over. */
export function readDraw(answer: unknown): ServiceDraw {
  const said = record(answer)
  const winner = text(record(said.winner).displayName, Infinity)
  if (!winner) throw new Error('The winner could not be read. Check winner history before drawing again.')
  const entrants = list(said.wheelEntrants, MOST_ENTRANTS, (name) => text(name, Infinity) || undefined)
  const account = text(record(said.winner).account, LONGEST_ACCOUNT)
  const accounts = accountsOf(said.wheelAccounts, entrants)
  const isComplete = entrants.includes(winner)
  const giveaway = record(said.giveaway)
  const saved = Array.isArray(said.draws) ? said.draws.at(-1) : undefined
  return {
    winner,
    // The service leaves names off a wheel that is too full. The winner is shown whatever it left off.
    entrants: isComplete ? entrants : [...entrants, winner],
    ...(account && { account }),
    ...(accounts && { accounts: isComplete ? accounts : [...accounts, account] }),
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
  const { displayName, account, claimedAt, ...draw } = record(latestDraw)
  if (!displayName || !Number.isSafeInteger(draw.id)) return undefined
  const { id: giveawayId, status, maximumWins } = record(giveaway)
  return readDraw({
    winner: { displayName, account },
    wheelEntrants: record(openWheel).slices,
    wheelAccounts: record(openWheel).accounts,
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
