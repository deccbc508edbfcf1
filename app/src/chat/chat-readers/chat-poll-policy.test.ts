/*
 * Pins the numbers and edge cases of two sets of functions: those that pace polls and drop
 * repeated lines, and those that decide when a checkpoint is saved and how a stored one is read.
 * Each call gets plain values and a clock reading as a number, so no timer runs and no test
 * depends on another.
 */
import { expect, test } from 'vitest'
import { normalizeDeliveryProgress, shouldPersistChatCheckpoint } from './chat-checkpoint-policy.ts'
import { activeChatPollDelay, retainChatAcknowledgements, unseenChatMessages } from './chat-poll-policy.ts'

// Anything but a positive finite number falls back to 650, even the string '2000'. Usable numbers
// are held between 1000 and the longest timer delay: 500 rises to 1000, 3500 stays.
test.each([
  [undefined, 650],
  ['2000', 650],
  [-5, 650],
  [Number.POSITIVE_INFINITY, 650],
  [500, 1000],
  [3500, 3500],
  [Number.MAX_VALUE, 2 ** 31 - 1],
])('after an advertised pause of %s waits %s ms', (advertised, delay) => {
  expect(activeChatPollDelay(advertised)).toBe(delay)
})

const lines = (...ids: string[]) => ids.map((id) => ({ id }))

test('lets each id pass once, and lines without one always', () => {
  // The second 'new' is dropped because the first one was added to the seen ids during the same
  // pass.
  expect(unseenChatMessages(lines('old', 'new', '', 'new', ''), ['old'])).toEqual(lines('new', '', ''))
})

test('remembers the newest 200 ids in the order in which each was first seen', () => {
  // 'one' comes again but keeps its first place, and the empty id isn't remembered at all.
  expect(retainChatAcknowledgements(['one'], lines('two', '', 'one'))).toEqual(['one', 'two'])
  const many = Array.from({ length: 250 }, (_, index) => `${index}`)
  expect(retainChatAcknowledgements(many)).toEqual(many.slice(50))
})

test('saves progress at once and a quiet reader every half minute', () => {
  const quiet = {
    now: 5000,
    lastPersistedAt: 1000,
    hasMessages: false,
    pageTokenChanged: false,
    recoveryChanged: false,
  }
  expect(shouldPersistChatCheckpoint(quiet)).toBe(false)
  // Exactly 30,000 ms after the last save at 1000 is already enough; the 4000 ms above are not.
  expect(shouldPersistChatCheckpoint({ ...quiet, now: 31_000 })).toBe(true)
  for (const change of ['hasMessages', 'pageTokenChanged', 'recoveryChanged']) {
    expect(shouldPersistChatCheckpoint({ ...quiet, [change]: true })).toBe(true)
  }
})

test('reads a damaged checkpoint as far as it goes and keeps what other releases wrote', () => {
  const ids = Array.from({ length: 201 }, (_, index) => `${index}`)
  // Of 202 entries the last 200 are '2' to '200' and the number 7. The number takes up a place
  // before it is dropped, so 199 ids remain.
  expect(
    normalizeDeliveryProgress({ acknowledgedMessageIds: [...ids, 7], youtubePageToken: 5, later: 'kept' }),
  ).toEqual({
    acknowledgedMessageIds: ids.slice(2),
    youtubePageToken: '',
    later: 'kept',
  })
  expect(normalizeDeliveryProgress('broken').acknowledgedMessageIds).toEqual([])
})
