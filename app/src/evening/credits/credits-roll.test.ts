/*
 * Checks, case by case, what a credits page does next, given the news it hears and the roll it
 * knows. Each case lays its own differences over `heard`, which is a roll in progress without
 * rows.
 */
import { expect, test } from 'vitest'
import { nextOfRoll } from './credits-roll.ts'

const heard = {
  seconds: 60,
  closing: 'Good night!',
  enabled: true,
  stopped: false,
  revision: 'r1:1',
  creator: 'ann',
  pressed: true,
}
const rolling = { revision: 'r1:1', creator: 'ann', rolls: true }
const idle = { revision: '', creator: '', rolls: false }

// Play needs both rows and a revision other than the known one: `r1:2` after `r1:1` begins anew.
// Without a press since the start, a running roll goes on even though `stopped` is true; once it
// has ended, the same news means stop.
test.each([
  ['a roll that was let go begins', { rows: [] }, idle, 'play'],
  ['a second Play begins anew', { revision: 'r1:2', rows: [] }, rolling, 'play'],
  ['a roll that is known goes on', {}, rolling, 'go on'],
  ['Stop ends it', { stopped: true, revision: 'r1:2' }, rolling, 'stop'],
  ['an app that was started anew lets it come to its end', { stopped: true, pressed: false }, rolling, 'go on'],
  ['and doesn’t begin it again', { stopped: true, pressed: false }, { ...rolling, rolls: false }, 'stop'],
  ['credits that are switched off leave', { enabled: false, pressed: false }, rolling, 'stop'],
  ['another creator’s stream shows none of these names', { creator: 'ben', pressed: false }, rolling, 'stop'],
])('%s', (_, news, known, next) => expect(nextOfRoll({ ...heard, ...news }, known)).toBe(next))
