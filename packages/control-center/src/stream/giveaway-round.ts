/*
 * Keeps one giveaway with its entries, its draws and a status of collecting, paused or closed.
 * Viewers enter while it collects; a draw picks one of those not drawn before and pauses it, and
 * enough wins close it. Claiming, settling, holding back and voiding touch the last draw only. No
 * timer runs here: an expired claim is noticed when somebody enters or the state is read, and
 * collecting goes on from there.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { Giveaway, GiveawayDrawResult, GiveawayServiceState, LatestDraw } from '../contract.ts'
import { Refusal } from '../refusal.ts'

/**
 * Upper limit in seconds for a claim window, whatever the giveaway's own setting says.
 */
const LONGEST_CLAIM = 300
/**
 * Limits only the names sent for display; the draw itself picks from everybody eligible.
 */
const WHEEL_SLICES = 500
const NAME_LENGTH = 100

/** A viewer as entries and claims tell them apart: the platform with the account's id there, on TikTok its handle. */
export interface Entrant {
  key: string
  name: string
}

interface Draw {
  id: number
  winner: Entrant
  claimOpensAt: string
  claimDeadline: string
  claimless: boolean
  claimedAt: string | null
  /** Until then the pages keep the winner to themselves. */
  hiddenUntil: number
  /** The winner was banned before they had won. */
  void?: true
}

/** One giveaway from its opening to its last claimed win. */
export interface Round {
  giveaway: Giveaway
  /** What was written before it enters nobody. */
  openedAt: number
  entries: Entrant[]
  draws: Draw[]
}

const STALE_DRAW = 'That draw is no longer the current one.'

/**
 * Because it returns `never`, TypeScript knows that the code after a guarded call runs only when
 * the check has passed, so `round` and `draw` count as present there.
 */
function conflict(sentence: string): never {
  throw new Refusal(409, sentence)
}

/**
 * Only a closed round, or none, may be followed by a new one; a paused one still counts as open.
 * The caller has to store the result.
 */
export function openRound(
  current: Round | undefined,
  setup: Omit<Giveaway, 'id' | 'status' | 'recoveryRequired'>,
): Round {
  if (current && current.giveaway.status !== 'closed') {
    conflict('A giveaway is already open. Close it before starting another.')
  }
  return {
    giveaway: { id: randomUUID(), status: 'collecting', recoveryRequired: false, ...setup },
    openedAt: Date.now(),
    entries: [],
    draws: [],
  }
}

/** A prize that nobody claimed is still to be won, so the giveaway that waited for its winner goes on. */
function goOnAfterExpiry(round: Round): void {
  const last = round.draws.at(-1)
  // A voided draw counts as expired too, so the round of a banned winner also goes on. After a
  // claimed win it stays paused until `resume` is called directly.
  if (round.giveaway.status === 'paused' && last && outcomeOf(last, Date.now()) === 'expired') resume(round)
}

/** True when the viewer has entered with this; a second entry changes nothing. */
export function enter(round: Round | undefined, entrant: Entrant): boolean {
  // Has to come before the status check, or the first entry after an expired claim would be turned
  // away by the old pause.
  if (round) goOnAfterExpiry(round)
  if (round?.giveaway.status !== 'collecting') return false
  if (round.entries.some(({ key }) => key === entrant.key)) return false
  round.entries.push({ key: entrant.key, name: entrant.name.slice(0, NAME_LENGTH) })
  return true
}

export function enterByChat(round: Round | undefined, entrant: Entrant, line: string): boolean {
  if (round?.giveaway.entryMode !== 'chat') return false
  // The whole line must be the keyword, apart from case and outer spaces: " WIN " matches "win",
  // "win please" doesn't. The keyword is compared first because `enter` changes the round.
  return line.trim().toLowerCase() === round.giveaway.keyword.toLowerCase() && enter(round, entrant)
}

/** A platform has banned the viewer, or timed them out: their entry is gone, and so is a win that isn't settled. */
export function remove(round: Round | undefined, key: string): void {
  if (!round) return
  round.entries = round.entries.filter((entry) => entry.key !== key)
  const last = round.draws.at(-1)
  const now = Date.now()
  // A claimless draw is claimed from the start, so its outcome is never pending; the second
  // condition still lets it be voided while the winner is hidden. With a spin of 10 seconds, a ban
  // at second 5 voids such a win and one at second 15 leaves it.
  if (last?.winner.key !== key || (outcomeOf(last, now) !== 'pending' && now >= last.hiddenUntil)) return
  // `claimedAt` must go as well, since `outcomeOf` looks at it first and wins are counted by it.
  Object.assign(last, { void: true, claimedAt: null })
  // This also takes back a "closed" that the voided win had caused, so the prize can be drawn
  // again.
  round.giveaway.status = 'paused'
}

/** Whoever has been drawn, winner or not, is out of the wheel. */
function eligible(round: Round): Entrant[] {
  // Expired and voided draws count here too, so a winner who missed the claim can't be drawn again
  // in this round.
  const drawn = new Set(round.draws.map(({ winner }) => winner.key))
  return round.entries.filter(({ key }) => !drawn.has(key))
}

export function outcomeOf(draw: Draw, now: number): LatestDraw['outcome'] {
  // Checked before the deadline, so a win claimed in time stays claimed afterwards. At the exact
  // millisecond of the deadline a draw is still pending, which agrees with `claim`.
  if (draw.claimedAt) return 'claimed'
  return draw.void || now > Date.parse(draw.claimDeadline) ? 'expired' : 'pending'
}

export function drawWinner(round: Round | undefined, id: number, claimNeeded: boolean): GiveawayDrawResult {
  const now = Date.now()
  if (!round || round.giveaway.status === 'closed') conflict('Open a giveaway before drawing.')
  if (round.giveaway.recoveryRequired) conflict('Recover this giveaway in Giveaway setup before drawing.')
  const last = round.draws.at(-1)
  if (last && outcomeOf(last, now) === 'pending') conflict("Wait until the winner's claim window has ended.")
  const entrants = eligible(round)
  if (entrants.length === 0) conflict('Nobody has entered yet.')

  const winner = entrants[randomInt(entrants.length)]!
  // The claim window starts when the wheel stops. With a spin of 8 seconds and 600 claim seconds,
  // it opens at second 8 and, cut to 300, ends at second 308.
  const opens = now + round.giveaway.spinDurationSeconds * 1000
  const seconds = Math.min(round.giveaway.claimSeconds, LONGEST_CLAIM)
  round.draws.push({
    id,
    winner,
    claimOpensAt: new Date(opens).toISOString(),
    claimDeadline: new Date(opens + seconds * 1000).toISOString(),
    claimless: !claimNeeded,
    claimedAt: claimNeeded ? null : new Date(now).toISOString(),
    hiddenUntil: opens,
  })
  // Counts a win still waiting for its claim as if it were claimed. With 3 wins allowed and 1
  // claimed, a new draw makes 2, so collecting may go on; a claimless draw is already in the
  // filtered count and adds nothing more.
  const winsLeft =
    round.draws.filter((draw) => draw.claimedAt).length + (claimNeeded ? 1 : 0) < round.giveaway.maximumWins
  // Set before `closeAfterLastWin`, which may turn it into "closed"; the other way round, a
  // finished giveaway would end up paused.
  round.giveaway.status = 'paused'
  closeAfterLastWin(round)
  const wheel = onWheel(entrants, winner)
  return {
    winner: { displayName: winner.name, account: winner.key },
    wheelEntrants: wheel.map(({ name }) => name),
    wheelAccounts: wheel.map(({ key }) => key),
    draws: round.draws.map((draw) => ({
      id: draw.id,
      giveawayId: round.giveaway.id,
      claimOpensAt: draw.claimOpensAt,
      claimDeadline: draw.claimDeadline,
    })),
    claimless: !claimNeeded,
    resumeAfterSpin: winsLeft,
    giveaway: { ...round.giveaway },
  }
}

function onWheel(entrants: Entrant[], winner: Entrant): Entrant[] {
  const shown = entrants.slice(0, WHEEL_SLICES)
  // A winner from beyond the limit takes the last slice, so the wheel can stop on them. `includes`
  // compares objects, which works because the winner was picked from this same array.
  if (!shown.includes(winner)) shown[shown.length - 1] = winner
  return shown
}

function closeAfterLastWin(round: Round): void {
  const wins = round.draws.filter((draw) => draw.claimedAt).length
  if (wins >= round.giveaway.maximumWins) round.giveaway.status = 'closed'
}

/** The draw that a line of this viewer has just claimed. */
export function claim(round: Round | undefined, entrant: Entrant, at = Date.now()): Draw | undefined {
  const draw = round?.draws.at(-1)
  if (!round || !draw || draw.claimedAt || draw.void || draw.winner.key !== entrant.key) return undefined
  // Both ends belong to the window. A line written while the wheel still spins claims nothing.
  if (at < Date.parse(draw.claimOpensAt) || at > Date.parse(draw.claimDeadline)) return undefined
  draw.claimedAt = new Date(at).toISOString()
  closeAfterLastWin(round)
  return draw
}

/**
 * Both ids must match the latest draw; otherwise a page that still shows an earlier one would
 * change the wrong win.
 */
function currentDraw(round: Round | undefined, giveawayId: string, drawId: number): { round: Round; draw: Draw } {
  const draw = round?.draws.at(-1)
  if (!round || round.giveaway.id !== giveawayId || draw?.id !== drawId) conflict(STALE_DRAW)
  return { round, draw }
}

export function holdBack(round: Round | undefined, giveawayId: string, drawId: number, seconds: number): void {
  currentDraw(round, giveawayId, drawId).draw.hiddenUntil = Date.now() + seconds * 1000
}

export function settleAsWon(round: Round | undefined, giveawayId: string, drawId: number): void {
  const current = currentDraw(round, giveawayId, drawId)
  // Keeps the time of an earlier claim, so settling the same draw twice changes nothing.
  current.draw.claimedAt ??= new Date().toISOString()
  closeAfterLastWin(current.round)
}

export function resume(round: Round | undefined): void {
  // A closed giveaway stays closed.
  if (round?.giveaway.status === 'paused') round.giveaway.status = 'collecting'
}

export function roundState(round: Round | undefined, showOpenWheel: boolean): GiveawayServiceState {
  if (!round) return { giveaway: null, latestDraw: null, openWheel: null, drawSlices: 0 }
  // Reading the state can change it: an expired claim sets the round back to collecting before the
  // status is copied below.
  goOnAfterExpiry(round)
  const draw = round.draws.at(-1)
  const entrants = eligible(round)
  // With 620 eligible entrants, the open wheel lists 500, `hiddenNames` is 120 and `drawSlices` is
  // 620.
  const open = showOpenWheel && round.giveaway.status !== 'closed' && entrants.length > 0
  return {
    giveaway: { ...round.giveaway },
    latestDraw: draw
      ? {
          id: draw.id,
          displayName: draw.winner.name,
          account: draw.winner.key,
          claimOpensAt: draw.claimOpensAt,
          claimDeadline: draw.claimDeadline,
          outcome: outcomeOf(draw, Date.now()),
          claimedAt: draw.claimedAt,
        }
      : null,
    openWheel: open
      ? {
          slices: entrants.slice(0, WHEEL_SLICES).map(({ name }) => name),
          accounts: entrants.slice(0, WHEEL_SLICES).map(({ key }) => key),
          hiddenNames: Math.max(0, entrants.length - WHEEL_SLICES),
        }
      : null,
    drawSlices: entrants.length,
  }
}
