/*
 * Runs `startChatWidget` against small fakes and checks which lines it gives the stream.
 * `openStream` catches the reader that is handed to `provideLive`, and `shown` calls it anew each
 * time. The written lines stay the same throughout a test; what changes between two answers is the
 * verdict on them, after `block` or `ban`.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { RemovedViewers } from '../../chat-rules/removed-viewers.ts'
import { streamWords } from '../../chat-rules/stream-words.ts'
import { startChatWidget } from './index.ts'

const written = (id: string, message: string, more: object = {}) =>
  ({ id, message, platform: 'twitch', authorName: 'Robin', ...more }) as TavrinChatMessage

/** The lines that stand on stream, with each answer as the creator's settings are by then. */
function openStream(lines: readonly TavrinChatMessage[]) {
  // `block` replaces `inForce` on this same object, so words blocked later count without starting
  // the widget again. Passing a copy to `streamWords` would break that.
  const profile = { inForce: normalizeProfile({}) }
  const removed = new RemovedViewers()
  let told = (): unknown => undefined
  startChatWidget(
    { provideLive: (_name: string, read: typeof told) => (told = read) } as never,
    { recentLines: () => lines, forgetLines() {} },
    { isSwitchedOff: () => false, changing: { add() {} } } as never,
    streamWords(profile, removed),
  )
  return {
    block(...blockedWords: string[]) {
      profile.inForce = normalizeProfile({ moderation: { filterBlockedWords: true, blockedWords } })
    },
    ban(name: string) {
      const removedAt = new Date().toISOString()
      removed.add({ platform: 'twitch', banned: true, words: '', authorId: '', account: name, name, removedAt })
    },
    shown: () => (told() as { id: string }[]).map(({ id }) => id),
  }
}

test('what the app posts in the creator’s name brings no blocked name onto the stream', () => {
  const creator = { roles: ['broadcaster'] }
  const stream = openStream([
    written('1', 'Badword wins a mug!', { ...creator, automatic: true }),
    written('2', 'Ada wins a mug!', { ...creator, automatic: true }),
    written('3', 'Badword it is!', creator),
  ])
  stream.block('badword')
  expect(stream.shown()).toEqual(['2', '3'])
})

test('a word that is blocked takes the lines off that stand there', () => {
  const stream = openStream([written('1', 'What a spoiler'), written('2', 'Hello')])
  expect(stream.shown()).toEqual(['1', '2'])
  stream.block('spoiler')
  expect(stream.shown()).toEqual(['2'])
})

test('with a viewer who is banned goes what was posted in the creator’s name about them, and nothing else', () => {
  const posted = { roles: ['broadcaster'], automatic: true }
  const [troll, ada] = ['Troll', 'Ada'].map((name) => ({ name, platform: 'twitch' }))
  const stream = openStream([
    written('1', 'Troll, you joined the game queue at #1.', { ...posted, names: [troll] }),
    written('2', 'Ada, you joined the game queue at #2.', { ...posted, names: [ada] }),
    written('3', 'Trolls win tonight!', { ...posted, names: [] }),
    // The creator's other computer has answered it.
    written('4', 'Hello', { authorName: 'Troll', automatic: true }),
  ])
  expect(stream.shown()).toEqual(['1', '2', '3', '4'])
  stream.ban('Troll')
  expect(stream.shown()).toEqual(['2', '3'])
})
