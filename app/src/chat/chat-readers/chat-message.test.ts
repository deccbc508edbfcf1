/*
 * Checks how raw answers of the service become chat lines, removals and pages. Fields that are
 * known are cleaned and shortened, unknown ones are dropped, and a removal without a clear target
 * gives nothing. The picture addresses are tested directly at the function that the line reader
 * uses for emotes.
 */
import { emotePictureUrl } from '@qiv/events/emote-pictures'
import { expect, test } from 'vitest'
import { normalizeChatLine, normalizeChatModerationEvent } from './chat-message.ts'
import { normalizeChatPage } from './chat-page.ts'

const picture = 'https://static-cdn.jtvnw.net/emoticons/v2/25/default/dark/1.0'

// Each row differs from an accepted address in one respect, such as scheme, host, port or query.
// `constructor` is a name that plain objects inherit, so looking up a platform by name must not
// find it.
test.each([
  ['twitch', picture, true],
  ['twitch', `${picture}?track=1`, false],
  ['twitch', picture.replace('dark', 'light'), false],
  ['twitch', picture.replace('https:', 'http:'), false],
  ['twitch', picture.replace('static-cdn', 'user@static-cdn'), false],
  ['twitch', 'https://p16.tiktokcdn.com/emote.png', false],
  ['tiktok', 'https://p16.tiktokcdn.com/emote.png?x=1', true],
  ['tiktok', 'https://p16.tiktokcdn.com:8443/emote.png', false],
  ['tiktok', 'https://tiktokcdn.com.example/emote.png', false],
  ['kick', picture, false],
  ['constructor', picture, false],
])('on %s loads %s: %s', (platform, address, trusted) => {
  expect(emotePictureUrl(platform, address) !== undefined).toBe(trusted)
})

test('takes from a line what it knows and leaves the rest', () => {
  const line = normalizeChatLine(
    {
      id: 'one',
      platform: 'kick',
      authorName: `\u202e${'x'.repeat(150)}`,
      roles: ['Lead_Moderator', 'admin', 5, 'founder'],
      message: 'Kappa hi \u202edab',
      speechText: '',
      action: 'yes',
      profile: { chatReaderEnabled: false },
      identityVerified: true,
      publishedAt: 'yesterday',
      emotes: [
        { start: 0, end: 5, name: 'Kappa', imageUrl: picture },
        { start: 6, end: 8, name: 'hi', imageUrl: 'https://evil.example/hi.png' },
      ],
    },
    'twitch',
  )
  // `toEqual` passes over fields that are undefined, which is how the reader returns whatever was
  // missing or unusable. The platform is the argument's, the name is cut from 150 to 100
  // characters, and `Lead_Moderator` and `founder` turn into the roles they stand for. An empty
  // `speechText` is kept, as it differs from none.
  expect(line).toEqual({
    id: 'one',
    platform: 'twitch',
    authorName: 'x'.repeat(100),
    roles: ['moderator', 'subscriber'],
    message: 'Kappa hi \u200bdab',
    speechText: '',
    emotes: [{ start: 0, end: 5, name: 'Kappa', imageUrl: picture }],
  })
})

test('a line that a chat program marks as sent again is the same line', () => {
  expect(normalizeChatLine({ id: 'two', message: '!join \u{e0000}' }, 'twitch')?.message).toBe('!join')
})

test.each([
  [{ kind: 'message', messageId: 'one' }, true],
  [{ kind: 'user', authorId: 'a' }, true],
  [{ kind: 'clear' }, true],
  [{ kind: 'message' }, false],
  [{ kind: 'user', authorId: '' }, false],
  [{ kind: 'clear', occurredAt: 'now' }, false],
  [{ kind: 'clear', id: '' }, false],
  [{ kind: 'clear', platform: 'elsewhere' }, false],
  [{ kind: 'everything' }, false],
])('takes %o for a removal: %s', (fields, taken) => {
  // The row's fields come last, so they can replace a valid id, platform or time.
  const event = { id: 'event', platform: 'twitch', occurredAt: '2026-01-01T20:00:00.000Z', ...fields }
  expect(normalizeChatModerationEvent(event) !== undefined).toBe(taken)
})

test('reads only as many lines of a page as a reader can remember, the newest', () => {
  const messages = Array.from({ length: 250 }, (_, index) => ({ id: `${index}` }))
  const { lines, reading } = normalizeChatPage({ messages }, 'twitch')
  // Of 250 lines the last 200 stay, so the first has id 50. Without a profile, reading counts as
  // switched on.
  expect([lines.length, lines[0]?.id, reading]).toEqual([200, '50', true])
  expect(() => normalizeChatPage({}, 'twitch')).toThrow()
})
