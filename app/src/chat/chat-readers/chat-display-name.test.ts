/*
 * Checks under which name a chat line is shown, with one TikTok line that the tests vary. A
 * nickname that can be seen comes first, then the account's names, then a fixed wording. A line
 * that needs no change comes back as the very same object, hence `toBe` in the last test.
 */
import { expect, test } from 'vitest'
import { chatDisplayMessage } from './chat-display-name.ts'
import type { ChatLine } from './chat-message.ts'

const line: ChatLine = {
  id: '1',
  platform: 'tiktok',
  source: 'direct-tiktok',
  authorName: 'neon.nina',
  authorHandle: 'neon.nina',
  authorDisplayName: ' Ni\u200bn\u200da\u202e 👩\u200d👧',
  message: 'hello',
}

test('a TikTok viewer is shown by nickname and still told apart by handle', () => {
  expect(chatDisplayMessage(line)).toEqual({ ...line, authorName: 'Nina 👩\u200d👧', authorUsername: 'neon.nina' })
  expect(chatDisplayMessage({ ...line, authorHandle: 'no handle' })).not.toHaveProperty('authorUsername')
})

test('no line is without a name', () => {
  const unseen = { ...line, authorName: '\u3164', authorDisplayName: '\u2800' }
  expect(chatDisplayMessage({ ...unseen, authorUsername: 'nina' }).authorName).toBe('nina')
  expect(chatDisplayMessage(unseen).authorName).toBe('A viewer')
})

// 81 characters are one more than a nickname may have, so the account name stays.
test.each<Partial<ChatLine>>([
  { authorDisplayName: '\u200b ' },
  { authorDisplayName: 'x'.repeat(81) },
  { authorDisplayName: undefined },
  { source: undefined, platform: 'twitch' },
])('a line with %j stays as it is', (change) => {
  const changed = { ...line, ...change }
  expect(chatDisplayMessage(changed)).toBe(changed)
})
