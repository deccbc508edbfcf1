/*
 * Checks which late messages a remembered removal takes away: by message, by author or for a whole
 * chat. It also covers the order in which removals arrive and how many are kept.
 */
import type { Removal } from '@qiv/events/chat-moderation'
import { expect, test } from 'vitest'
import { ChatRemovals } from './chat-removals.ts'

/**
 * The tests differ only in seconds, so at(10) comes before at(11).
 */
const at = (second: number) => new Date(Date.UTC(2026, 0, 1, 20, 0, second)).toISOString()
const line = { id: '1', platform: 'twitch', authorId: 'ada', publishedAt: at(10) }
const timeout: Removal = { platform: 'twitch', kind: 'user', authorId: 'ada', occurredAt: at(10) }

// A timeout covers what its author wrote up to that second: a line at 10 goes, one at 11 stays. A
// line without a time escapes a timeout, but not the removal of that very message. Clearing a chat
// needs no author.
test.each<[Removal, Partial<typeof line>, boolean]>([
  [timeout, {}, true],
  [timeout, { publishedAt: at(11) }, false],
  [timeout, { authorId: 'omar' }, false],
  [timeout, { platform: 'kick' }, false],
  [timeout, { publishedAt: '' }, false],
  [{ platform: 'twitch', kind: 'message', messageId: '1', occurredAt: at(0) }, { publishedAt: '' }, true],
  [{ platform: 'kick', kind: 'message', messageId: '1', occurredAt: at(20) }, {}, false],
  [{ platform: 'twitch', kind: 'clear', occurredAt: at(20) }, { authorId: undefined }, true],
])('%j takes away %j: %s', (removal, change, removed) => {
  const removals = new ChatRemovals()
  removals.remember(removal)
  expect(removals.has({ ...line, ...change })).toBe(removed)
})

test('an older removal that comes late doesn’t weaken a newer one', () => {
  const removals = new ChatRemovals()
  removals.remember(timeout)
  // Both have the same target. If the removal at 5 replaced the one at 10, the line written at 10
  // would count as later and be shown.
  removals.remember({ ...timeout, occurredAt: at(5) })
  expect(removals.has(line)).toBe(true)
})

test('remembers the newest two thousand', () => {
  const removals = new ChatRemovals()
  // The loop includes 2000, which makes 2001 removals: one too many, so viewer0 is forgotten and
  // viewer1 is still known.
  for (let viewer = 0; viewer <= 2000; viewer += 1) removals.remember({ ...timeout, authorId: `viewer${viewer}` })
  expect([0, 1, 2000].map((viewer) => removals.has({ ...line, authorId: `viewer${viewer}` }))).toEqual([
    false,
    true,
    true,
  ])
})
