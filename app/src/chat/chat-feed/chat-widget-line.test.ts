/*
 * Checks how much of a full chat message `chatWidgetLine` lets out, and that
 * `normalizeChatWidgetLines` reads the result back unchanged. The tests share one Twitch message
 * and one set of words that blocks a single name; the later tests spread the message and override
 * the fields they are about.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from '../../base/account/tavrin-profile.ts'
import { normalizeChatLine, type TavrinChatMessage } from '../chat-readers/chat-message.ts'
import { streamWords } from '../chat-rules/stream-words.ts'
import { chatWidgetLine, normalizeChatWidgetLines } from './chat-widget-line.ts'

/**
 * The account id, the reply and the profile are here to be left out: `chatWidgetLine` copies none
 * of them.
 */
const message = {
  ...normalizeChatLine(
    {
      id: '1',
      authorId: 'secret-account',
      authorName: 'Ada',
      roles: ['subscriber', 'moderator'],
      message: 'Hi :wave:',
      publishedAt: '2026-12-31T20:00:00Z',
      reply: { messageId: '0', authorName: 'Ben', message: 'Hello' },
    },
    'twitch',
  )!,
  profile: { moderation: { trustedUsers: ['ben'] } },
} as unknown as TavrinChatMessage

const moderation = { filterBlockedWords: true, blockedWords: ['badword'] }
const words = streamWords({ inForce: normalizeProfile({ moderation }) })

test('only what the audience sees of a line leaves the app', () => {
  const told = JSON.parse(JSON.stringify(chatWidgetLine(message, words)))
  expect(told).toEqual({ id: '1', platform: 'twitch', authorName: 'Ada', role: 'moderator', message: 'Hi :wave:' })
  // The unknown platform and the null both make `normalizeLine` answer undefined, and such entries
  // drop out of the list.
  expect(normalizeChatWidgetLines([told, { platform: 'elsewhere' }, null])).toEqual([told])
})

test('viewers of TikTok have the name that everybody there knows them by', () => {
  const onPage = { source: 'direct-tiktok', authorName: 'user8374652', authorDisplayName: 'Petra 🌸' } as const
  expect(chatWidgetLine({ ...message, platform: 'tiktok', ...onPage }, words).authorName).toBe('Petra 🌸')
})

test('a viewer whose name must not stand on stream is “A viewer”; the creator keeps theirs', () => {
  // Without roles the sender is a viewer, whose name goes through `words.name`; a broadcaster's
  // name skips that check.
  const [viewer, creator] = [[], ['broadcaster' as const]].map((roles) =>
    chatWidgetLine({ ...message, authorName: 'Badword', roles }, words),
  )
  expect([viewer?.authorName, creator?.authorName]).toEqual(['A viewer', 'Badword'])
})
