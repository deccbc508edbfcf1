/*
 * Checks whose chat may be read aloud, for combinations of audience, platform and standing, and
 * how a creator's choice is stored and read back. A small in-memory storage stands in for the
 * browser's. The last test holds the strict side: a damaged choice silences everyone, and a choice
 * that can't be saved throws.
 */
import { expect, test } from 'vitest'
import { type ChatAudienceMode, chatAudience, chatAudienceAllows, saveChatAudience } from './chat-audience.ts'

function storage(): Pick<Storage, 'getItem' | 'setItem'> {
  const values = new Map<string, string>()
  // Gives null for a key that was never set, as the browser does. chatAudience takes that as no
  // choice made, which means everyone.
  return { getItem: (key) => values.get(key) ?? null, setItem: (key, value) => void values.set(key, value) }
}

// The third column is true for a confirmed follower, otherwise a role, or empty for none. A
// fitting standing isn't enough: a Kick follower and a Rumble moderator are refused because their
// platforms aren't listed for those audiences.
test.each<[ChatAudienceMode, string, string | true, boolean]>([
  ['everyone', 'tiktok', '', true],
  ['followers', 'twitch', true, true],
  ['followers', 'twitch', 'subscriber', false],
  ['followers', 'kick', true, false],
  ['subscribers', 'twitch', 'Founder', true],
  ['subscribers', 'youtube', 'member', true],
  ['subscribers', 'twitch', 'moderator', false],
  ['subscribers', 'tiktok', 'subscriber', false],
  ['subscribers', 'kick', '', false],
  ['moderators', 'kick', 'broadcaster', true],
  ['moderators', 'rumble', 'moderator', false],
  ['vips', 'kick', 'vip', true],
  ['vips', 'youtube', 'vip', false],
])('%s on %s as %s: %s', (mode, platform, standing, allowed) => {
  const message = standing === true ? { isFollower: true } : { roles: standing ? [standing] : undefined }
  expect(chatAudienceAllows({ mode, names: [] }, { platform, authorName: 'Viewer', ...message })).toBe(allowed)
})

test('a creator’s selected senders are found by their account name', () => {
  const store = storage()
  // The first two names both become "viewer" and the empty one is dropped, so a single name is
  // stored.
  saveChatAudience(store, 'ada/1', { mode: 'selected', names: [' @Viewer ', 'viewer', ''] })
  expect(store.getItem('qiv-chat-audience:ada%2F1')).toBe('{"mode":"selected","names":["viewer"]}')
  const audience = chatAudience(store, 'ada/1')
  const allows = (authorName: string, authorUsername?: string) =>
    chatAudienceAllows(audience, { platform: 'rumble', authorName, authorUsername })
  // The account name decides when there is one: "Viewer" with the account "other" is refused,
  // though the shown name matches.
  expect([allows('VIEWER'), allows('Viewer2'), allows('Other', 'viewer'), allows('Viewer', 'other')]).toEqual([
    true,
    false,
    true,
    false,
  ])
  expect(chatAudience(store, 'ben').mode).toBe('everyone')
})

test('a choice that can’t be read lets nobody through', () => {
  // One more than the limit of 100. The count is taken before duplicates are removed, so even
  // equal names are too many.
  const names = Array.from({ length: 101 }, () => 'same')
  const damaged = [
    'bad json',
    '{"mode":"all","names":[]}',
    '{"mode":"everyone"}',
    JSON.stringify({ mode: 'vips', names }),
  ]
  for (const text of damaged) {
    // The mode "selected" without names matches no sender.
    expect(chatAudience({ getItem: () => text }, 'ada')).toEqual({ mode: 'selected', names: [] })
  }
  expect(() => saveChatAudience(storage(), 'ada', { mode: 'selected', names })).toThrow('up to 100 sender names')
  expect(() => saveChatAudience(storage(), '', { mode: 'everyone', names: [] })).toThrow('Choose a valid audience')
  const full = {
    setItem() {
      throw new DOMException("Failed to execute 'setItem' on 'Storage'.", 'QuotaExceededError')
    },
  }
  expect(() => saveChatAudience(full, 'ada', { mode: 'everyone', names: [] })).toThrow('Could not save the reading')
})
