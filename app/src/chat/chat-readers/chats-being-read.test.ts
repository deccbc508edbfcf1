/*
 * Checks the sentence that tells which viewers can't take part in a vote, and why. Each case
 * builds a status on top of quietStatus with only the platforms and reader health that matter,
 * then asks whoCantJoin with the vote open or not yet open.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import { type ChatReaderHealth, quietStatus } from '../../base/core/status.ts'
import { whoCantJoin } from './chats-being-read.ts'

/**
 * The cast lets a case name only the state and detail it needs.
 */
const health = (fields: Partial<ChatReaderHealth>) => ({ detail: '', lastMessageAt: '', ...fields }) as ChatReaderHealth

// A resting reader and one that is held up both hand on their `detail`, but by different ways: the
// first after a headline about missing chats, the second alone. A chat that is read or still
// connecting gives an empty sentence.
test.each([
  ['no session runs', undefined, /^Nobody can take part: no chat is being read\.$/],
  ['a chat is read', health({ state: 'receiving' }), /^$/],
  ['its reader starts', health({ state: 'connecting' }), /^$/],
  ['its reader rests', health({ state: 'off', detail: 'Twitch answers again at nine.' }), /at nine\.$/],
  [
    'only the creator can let it in',
    health({ state: 'unavailable', detail: 'Sign in again.' }),
    /part\. Sign in again\.$/,
  ],
] as const)('whoever opens a vote learns whether anybody can take part: %s', (_, twitch, why) => {
  const platforms = twitch ? (['twitch'] as const) : []
  const readerHealth = twitch ? { twitch } : {}
  const status = { ...quietStatus(), activePlatforms: [...platforms], wantedPlatforms: [...platforms], readerHealth }
  expect(whoCantJoin(status, true)).toMatch(why)
  // With chat access off the advice replaces every other reason, even while the chat is being
  // read, because it is checked before the standings.
  if (twitch)
    expect(whoCantJoin({ ...status, tavrinProfile: { chatReaderEnabled: false } }, true)).toContain('Chat access')
})

test('before a vote opens, it is said whose chat another computer reads', () => {
  const platforms: PlatformId[] = ['twitch', 'kick', 'youtube']
  const readerHealth = { youtube: health({ state: 'receiving' }) }
  const of = (standbyPlatforms: PlatformId[], isOpen: boolean) =>
    whoCantJoin({ ...quietStatus(), activePlatforms: platforms, standbyPlatforms, readerHealth }, isOpen)
  expect(of(['twitch', 'kick'], false)).toBe(
    'Viewers on Twitch and Kick can’t take part: another computer reads their chat.',
  )
  // Although the vote is open, YouTube is still read here, so only the viewers on Twitch are
  // named.
  expect(of(['twitch'], true)).toMatch(/^Viewers on Twitch can’t/)
  // YouTube's health says 'receiving', but standby is looked at first, so all three chats count as
  // read elsewhere.
  expect(of(platforms, true)).toBe('Nobody can take part. Another computer reads your chat.')
  expect(of([], false)).toBe('')
})
