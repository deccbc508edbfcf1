/*
 * Checks which arcade events and rounds may reach the stream, and how rounds and results are
 * cleaned up and put into words. The cases pass plain objects straight to the functions, with
 * switches played by small callbacks.
 */
import { expect, test } from 'vitest'
import type { ModuleId } from '../../base/core/service-contract.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { arcadeOutputAllowed, arcadeRoundOutput } from './arcade-output.ts'
import { arcadeResultOf, dropRound, entrantsLine, joinLine, normalizeRound } from './arcade-round.ts'

const drop = { platform: 'QIV Control', eventType: 'Points Drop' }
const result = (gameId: string) => ({ platform: 'QIV Control', arcadeGame: { gameId } }) as never

// A points drop needs both of its switches, a game result just its own. An unknown game is refused
// with false, while a follow gives undefined because the arcade has no say in it; the strict
// comparison below keeps those two apart.
test.each<[string, AlertEvent, ModuleId[], boolean | undefined]>([
  ['a points drop', drop, ['rewards', 'pointgames'], true],
  ['one without its game', drop, ['rewards'], false],
  ['one without rewards', drop, ['pointgames'], false],
  ['a race that is on', result('crowdrace'), ['crowdrace'], true],
  ['a race that is off', result('crowdrace'), ['pointgames'], false],
  ['a game that nobody knows', result('constructor'), ['pointgames', 'crowdrace'], false],
  ['a follow', { platform: 'Twitch', eventType: 'Follow' }, [], undefined],
])('%s reaches the stream by its own switch', (_, event, on, allowed) => {
  expect(arcadeOutputAllowed(event, (id) => on.includes(id))).toBe(allowed)
})

test('a round is only told of while its game is on', () => {
  const round = { gameId: 'crowdrace', status: 'open' }
  expect([true, false].map((on) => arcadeRoundOutput(round, () => on))).toEqual([round, null])
  // Even with all switches on, a value that is no record, or an id that merely matches a built-in
  // property name, gives null.
  for (const other of ['x', null, { gameId: 'toString' }]) expect(arcadeRoundOutput(other, () => true)).toBeNull()
})

test('a round names some of those who joined, and counts the others', () => {
  // The second name is empty. The first five are taken before empty ones are dropped, so four
  // remain and 40 - 4 = 36 are counted as more; the 3 passed in is ignored.
  const names = Array.from({ length: 30 }, (_, index) => ({ name: index === 1 ? '' : `Viewer ${index}` }))
  const round = normalizeRound({
    status: 'open',
    command: '!race',
    closesAt: 45_000,
    serverNow: 0,
    entrants: 40,
    drawn: names,
    more: 3,
  })!
  expect([round.label, joinLine(round, 45), entrantsLine(round)]).toEqual([
    'QIV Arcade',
    'Type !race to join · 45s',
    '40 joined · Viewer 0 · Viewer 2 · Viewer 3 · Viewer 4 · +36 more',
  ])
  // An open round with no seconds left already reads as starting.
  expect(joinLine(round, 0)).toBe('Starting…')
  const drop = { command: '!drop', closesAt: 45_000, serverNow: 0 }
  expect([0, 50].map((entryCost) => entrantsLine(dropRound({ ...drop, entryCost })!))).toEqual([
    'Free to enter',
    'Costs 50 points',
  ])
  expect(dropRound(null)).toBeNull()
  // A null time must be caught on its own, because Number(null) is 0 and would pass as a valid
  // time.
  for (const broken of [{ status: 'waiting' }, { closesAt: null }, { serverNow: undefined }]) {
    expect(normalizeRound({ ...round, ...broken })).toBeNull()
  }
})

test('a name that is too long says so, and none turns round the words beside it', () => {
  // The second name has 61 characters and is cut to 40: 30 letters, a space, 8 letters and the
  // ellipsis. The third begins with a right-to-left override, which has to disappear.
  const placements = ['Ada', `${'a'.repeat(30)} ${'b'.repeat(30)}`, '\u202eadA'].map((name) => ({ place: 1, name }))
  expect(arcadeResultOf({ arcadeGame: { placements } })?.placements.map(({ name }) => name)).toEqual([
    'Ada',
    `${'a'.repeat(30)} ${'b'.repeat(8)}…`,
    'adA',
  ])
})
