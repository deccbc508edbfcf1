/*
 * Feeds records to a receiver whose clock stands still and collects what it publishes, to check
 * which results get through.
 */
import { expect, test } from 'vitest'
import { FreeGiveawayRevealReceiver } from './free-giveaway-reveal.ts'

const reveal = {
  id: '0b8f6c2e-0000-4000-8000-00000000000a',
  winner: 'Ada',
  entrants: ['Ada', 'Bo', 'Bo'],
  eligibleCount: 10_000,
  createdAt: 10_000,
  celebration: true,
  prizeName: 'A mug',
}

function receiver(now = 11_000) {
  const shown: unknown[] = []
  return { shown, receiver: new FreeGiveawayRevealReceiver({ publish: (each) => shown.push(each), now: () => now }) }
}

test('a result is shown once to each creator, with nothing that it doesn’t need', () => {
  const { receiver: to, shown } = receiver()
  for (const creator of ['a', 'a', 'b', '']) to.receive(creator, { ...reveal, email: 'ada@example.com' }, true)
  expect(shown).toEqual([reveal, reveal])
  // An id that came while `enabled` was false is remembered too, so the same id with `true`
  // publishes nothing.
  to.receive('b', { ...reveal, id: reveal.id.replace(/a$/, 'b') }, false)
  to.receive('b', { ...reveal, id: reveal.id.replace(/a$/, 'b') }, true)
  expect(shown).toHaveLength(2)
})

// With the clock at 11,000, a `createdAt` of 12,001 is 1,001 ms ahead where 1,000 is allowed, and
// -1000 is exactly 12,000 ms old, which is already too old. An `eligibleCount` of 2 is below the
// three entrants, since Bo counts twice.
test.each([
  { id: 'bad' },
  { winner: 'Cy' },
  { entrants: [] },
  { entrants: Array(25).fill('Ada') },
  { entrants: ['Ada', 'x'.repeat(101)] },
  { eligibleCount: 2 },
  { eligibleCount: 10_001 },
  { createdAt: -1000 },
  { createdAt: 12_001 },
  { createdAt: '10000' },
])('%o is no result to show', (fault) => {
  const { receiver: to, shown } = receiver()
  to.receive('a', { ...reveal, ...fault }, true)
  expect(shown).toEqual([])
  // A sound record under the same id still counts.
  to.receive('a', reveal, true)
  expect(shown).toHaveLength(1)
})
