/*
 * Checks the bound, the duplicates, the change of creator and the removals of `KeptChatMessages`.
 * `line` builds a valid message, and the tests vary its fields.
 */
import { expect, test } from 'vitest'
import { KeptChatMessages, type KeptMessage } from './kept-messages.ts'

const at = (second: number) => new Date(Date.UTC(2026, 0, 1, 20, 0, second)).toISOString()
const line = (change: Partial<KeptMessage> = {}): KeptMessage => ({
  id: '1',
  platform: 'twitch',
  authorId: 'ada',
  authorName: 'Ada',
  message: 'hello',
  publishedAt: at(1),
  ...change,
})

test('three messages of one creator are kept, each once', () => {
  const kept = new KeptChatMessages()
  // No creator is set yet, and nothing is kept without one.
  expect(kept.keep(line())).toBe(false)
  kept.setCreator('nina')
  const kinds = ['twitch', 'twitch', 'kick', 'youtube', 'tiktok'] as const
  // The second 'twitch' answers true because it is there already, and takes no place. Kick and
  // YouTube fill the three, so TikTok is refused.
  expect(kinds.map((platform) => kept.keep(line({ platform })))).toEqual([true, true, true, true, false])
  kept.remove('kick', '1')
  expect(kept.keep(line({ platform: 'tiktok', message: 'x'.repeat(3000) }))).toBe(true)
  expect(kept.list().at(-1)!.message).toHaveLength(2000)
  kept.setCreator('nina')
  expect(kept.list()).toHaveLength(3)
  kept.setCreator('omar')
  kept.setCreator('nina')
  expect(kept.list()).toEqual([])
})

test('a removal takes away just what it names', () => {
  const kept = new KeptChatMessages()
  kept.setCreator('nina')
  for (const change of [{}, { platform: 'kick' as const }, { id: '2', publishedAt: at(2) }]) kept.keep(line(change))
  // Twitch message 2 was published a second after this removal, so it stays.
  kept.moderate({ platform: 'twitch', kind: 'user', authorId: 'ada', occurredAt: at(1) })
  expect(kept.list().map(({ platform, id }) => platform + id)).toEqual(['kick1', 'twitch2'])
  // This removal names its message, so it works although its time is earlier than the message's.
  kept.moderate({ platform: 'twitch', kind: 'message', messageId: '2', occurredAt: at(0) })
  expect(kept.list().map(({ platform, id }) => platform + id)).toEqual(['kick1'])
})
