import { expect, test } from 'vitest'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { streamWords } from '../../chat-rules/stream-words.ts'
import { startChatWidget } from './index.ts'

const written = (id: string, message: string, more: object = {}) =>
  ({ id, message, platform: 'twitch', authorName: 'Robin', ...more }) as TavrinChatMessage

/** The lines that stand on stream, with each answer as the creator's settings are by then. */
function openStream(lines: readonly TavrinChatMessage[]) {
  const profile = { inForce: normalizeProfile({}) }
  let told = (): unknown => undefined
  startChatWidget(
    { provideLive: (_name: string, read: typeof told) => (told = read) } as never,
    { recentLines: () => lines, forgetLines() {} },
    { isSwitchedOff: () => false, changing: { add() {} } } as never,
    streamWords(profile),
  )
  return {
    block(...blockedWords: string[]) {
      profile.inForce = normalizeProfile({ moderation: { filterBlockedWords: true, blockedWords } })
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
