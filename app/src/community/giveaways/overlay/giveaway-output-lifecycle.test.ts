/*
 * Plays draws through the output lifecycle on a fake clock and records each rendered view as its
 * phase and remaining seconds, with `finished` at the end. A draw goes from `revealing` through
 * `claim`, if it has a usable one, to `ended`. Claims that arrive later are passed to `update`
 * with a token.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createGiveawayOutputLifecycle, type GiveawayOutputEvent } from './giveaway-output-lifecycle.ts'

// Starting the clock at 0 makes a draw's `createdAt` of 0 the present, so times in the tests are
// also the milliseconds passed.
beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
})
afterEach(() => vi.useRealTimers())

const at = (milliseconds: number) => new Date(milliseconds).toISOString()
const draw: GiveawayOutputEvent = { winner: 'Ada', createdAt: 0, spinDurationSeconds: 6 }
/**
 * The claim opens as the 6-second spin ends and runs for 30 seconds; with 6 more for `ended`, the
 * draw is over at 42,000.
 */
const claimed = { ...draw, claimOpensAt: at(6000), claimDeadline: at(36_000) }

function show(event: GiveawayOutputEvent) {
  const seen: string[] = []
  const output = createGiveawayOutputLifecycle({
    render: ({ phase, remainingSeconds }) => seen.push(`${phase} ${remainingSeconds}`),
    finish: () => seen.push('finished'),
  })
  return { ...output, seen, begun: output.begin(event) }
}

// The number is when the winner must be named. A 30-second spin is cut to 20, but an elimination
// keeps its 322. A claim window of 300,001 ms, or one that opens at 25,001, is ignored, so `ended`
// follows `revealing` directly.
test.each<[string, Partial<GiveawayOutputEvent>, number]>([
  ['without a length', { spinDurationSeconds: undefined as never }, 6000],
  ['with a length that is too long', { spinDurationSeconds: 30 }, 20_000],
  ['of an elimination', { revealStyle: 'standing', spinDurationSeconds: 322 }, 322_000],
  ['whose claim would take too long', { claimOpensAt: at(6000), claimDeadline: at(306_001) }, 6000],
  ['whose claim opens too late', { claimOpensAt: at(25_001), claimDeadline: at(40_000) }, 6000],
])('a draw %s names its winner in time and stays for six seconds', (_, fields, revealAt) => {
  const { seen } = show({ ...draw, ...fields })
  vi.advanceTimersByTime(revealAt - 1)
  expect(seen).toEqual(['revealing 0'])
  // This stops at 5,998 ms after the reveal, just short of the six seconds; the next 10 ms pass
  // them.
  vi.advanceTimersByTime(5999)
  expect(seen).toEqual(['revealing 0', 'ended 0'])
  vi.advanceTimersByTime(10)
  expect(seen.at(-1)).toBe('finished')
})

test('counts down the claim once a second', () => {
  const { seen } = show(claimed)
  vi.advanceTimersByTime(42_010)
  const claim = seen.filter((view) => view.startsWith('claim'))
  // Thirty views from 30 to 1 mean one for each second, and that `claim 0` is never rendered.
  expect([claim.length, claim[0], claim.at(-1)]).toEqual([30, 'claim 30', 'claim 1'])
  expect(seen.slice(-2)).toEqual(['ended 0', 'finished'])
})

test.each([-600_000, 3_600_000])('an open claim keeps its time when the clock is set by %s ms', (set) => {
  const { seen } = show(claimed)
  vi.advanceTimersByTime(10_000)
  // This moves only the date, not the timers under way. By elapsed time, 35,990 is still the
  // claim's last second, whatever the clock says.
  vi.setSystemTime(10_000 + set)
  vi.advanceTimersByTime(25_990)
  expect(seen.at(-1)).toBe('claim 1')
  vi.advanceTimersByTime(6020)
  expect(seen.at(-1)).toBe('finished')
})

test('a draw that is over is not shown', () => {
  vi.setSystemTime(42_000)
  expect(show(claimed).begun).toBe(false)
})

const own = { winner: 'Ada', opensAt: at(6000), deadline: at(36_000), status: 'waiting' }

// The boolean tells whether the claim ends the draw. Winner, opening and deadline must all match
// the draw's own, so one millisecond's difference is enough to be ignored.
test.each<[string, GiveawayOutputEvent, unknown, boolean]>([
  ['claimed', claimed, { ...own, status: 'claimed' }, true],
  ['cleared', claimed, {}, true],
  ['unreadable', claimed, null, false],
  ['nothing, and neither had the draw any', draw, {}, false],
  ['of an earlier draw of the same viewer', claimed, { ...own, opensAt: at(5999), status: 'claimed' }, false],
  ['with another end', claimed, { ...own, deadline: at(36_001), status: 'claimed' }, false],
  ['of somebody else', claimed, { ...own, winner: 'Bo', status: 'claimed' }, false],
  [
    'of a name that was drawn from a free entry',
    { ...draw, publicFreeEntry: true },
    { ...own, status: 'claimed' },
    false,
  ],
])('a claim that is %s', (_, event, claim, ends) => {
  const { seen, update, token } = show(event)
  vi.advanceTimersByTime(7000)
  // A token other than the current one must change nothing, even with a claim that would end the
  // draw.
  update(claim, token() - 1)
  expect(seen).not.toContain('finished')
  update(claim, token())
  expect(seen.includes('finished')).toBe(ends)
})

// At 7,000 the draw has already gone to `ended`; the claim's deadline of 36,000 brings it back to
// `claim` with 29 seconds left.
test('a draw without times takes over those of its claim', () => {
  const { seen, update, token } = show(draw)
  vi.advanceTimersByTime(7000)
  update(own, token())
  expect(seen.at(-1)).toBe('claim 29')
})
