/*
 * Checks when a service's answer or state counts as a claim by the drawn winner. Both groups start
 * from a matching record and change one detail at a time, around a window that runs from 100 to
 * 130 seconds after the epoch.
 */
import { expect, test } from 'vitest'
import { directClaimConfirmation, giveawayClaimOutcome, type LocalClaimWindow } from './direct-giveaway-claims.ts'

const at = (milliseconds: number) => new Date(milliseconds).toISOString()
const window = (deadline = at(130_000)): LocalClaimWindow => ({
  winner: 'Ada',
  opensAt: at(100_000),
  deadline,
  status: 'waiting',
})
/**
 * Claimed at the very deadline, which still counts. One case below moves it a single millisecond
 * later, and it is refused.
 */
const claim = {
  eventId: 'direct:1',
  drawId: 7,
  winner: 'Ada',
  opensAt: at(100_000),
  deadline: at(130_000),
  claimedAt: at(130_000),
}

// Names are compared exactly, so 'ada' isn't 'Ada'. The long answer has 26 items, one over the
// limit of 25, and is refused even though it holds the right claim.
test.each([
  ['its own claim', [claim], true],
  ['a claim among others', [{ ...claim, eventId: 'direct:2' }, null, claim], true],
  ['nothing', undefined, false],
  ['two claims', [claim, claim], false],
  ['more claims than an answer holds', [...Array(25).fill(null), claim], false],
  ['a claim that came too late', [{ ...claim, claimedAt: at(130_001) }], false],
  ['another winner’s claim', [{ ...claim, winner: 'ada' }], false],
  ['a claim of an earlier draw', [{ ...claim, opensAt: at(99_000) }], false],
])('a line from TikTok is answered with %s', (_, giveawayClaims, confirmed) => {
  expect(directClaimConfirmation({ giveawayClaims }, 'direct:1', window()) !== undefined).toBe(confirmed)
})

const draw = {
  id: 7,
  displayName: 'Ada',
  claimOpensAt: at(100_000),
  claimDeadline: at(130_000),
  outcome: 'claimed',
  claimedAt: at(120_000),
}
// A draw that expired must have null as its claimedAt. With the time of a claim still in it, the
// record contradicts itself and confirms nothing.
test.each([
  ['claimed', {}],
  ['unconfirmed', { claimedAt: at(130_001) }],
  ['unconfirmed', { displayName: 'Bo' }],
  ['unconfirmed', { id: 0 }],
  ['expired', { outcome: 'expired', claimedAt: null }],
  ['unconfirmed', { outcome: 'expired' }],
  ['undecided', { outcome: 'pending', claimedAt: null }],
  ['unconfirmed', { outcome: 'lost', claimedAt: null }],
])('the claim is %s when the service says %o', (outcome, change) => {
  expect(giveawayClaimOutcome({ latestDraw: { ...draw, ...change } }, window())).toBe(outcome)
})

test('a window of more than five minutes can expire, but not be claimed', () => {
  // 400,001 less 100,000 is 300,001 milliseconds, one more than the longest window in which a
  // claim is accepted.
  const claimDeadline = at(400_001)
  const latestDraw = { ...draw, claimDeadline }
  expect(giveawayClaimOutcome({ latestDraw }, window(claimDeadline))).toBe('unconfirmed')
  const expired = { ...latestDraw, outcome: 'expired', claimedAt: null }
  expect(giveawayClaimOutcome({ latestDraw: expired }, window(claimDeadline))).toBe('expired')
  // A missing state, one without a draw and one whose draw is null all have to leave the claim
  // open, not expire it.
  for (const state of [undefined, {}, { latestDraw: null }]) {
    expect(giveawayClaimOutcome(state, window())).toBe('unconfirmed')
  }
})
