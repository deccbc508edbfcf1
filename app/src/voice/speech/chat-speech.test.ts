/*
 * Runs chat messages through the functions that turn them into speech and compares the spoken
 * sentence, the emote count and the keys. The large table feeds summarizeChatSpeech, where a row's
 * third column adds optional input such as a platform or an emote count from elsewhere. Smaller
 * tests cover onlyEmotes, the key that tells deliveries apart, and voicedMessage, which runs on
 * its own here.
 */
import { expect, test } from 'vitest'
import type { TavrinChatMessage } from '../../chat/chat-readers/chat-message.ts'
import { type ChatSpeechInput, chatSpeechDeliveryKey, summarizeChatSpeech, voicedMessage } from './chat-speech.ts'

const noNames = { readSenderNames: false }

// Columns are author, message, further input, expected speech and expected count. “lets go lets go
// lets go” has six words and repeats after two, so 6 / 2 = 3 emotes, while the three words of
// “lets go lets” fit no repeated phrase. “10/10” would count as two equal words if scores weren't
// excluded first. A given emoteCount is added to what is found in the text, and a negative one
// counts as 0.
test.each<[string, string, Partial<ChatSpeechInput>, string, number]>([
  ['Alex', 'Hello', {}, 'Alex says, Hello.', 0],
  ['Alex', '🔥🔥🔥', {}, 'Alex sent 3 emotes.', 3],
  ['River', 'Great stream! 💜💜', {}, 'River says, Great stream! River also sent 2 emotes.', 2],
  ['Sky', 'Kappa hello', { speechText: 'hello', emoteCount: 1 }, 'Sky says, hello. Sky also sent 1 emote.', 1],
  ['Viewer', '[heart][Heart][HEART]', { platform: 'tiktok' }, 'Viewer sent 3 emotes.', 3],
  ['Viewer', 'Hello [heart] [br0]', { platform: 'tiktok' }, 'Viewer says, Hello [br0]. Viewer also sent 1 emote.', 1],
  [
    'Kim',
    '[emote:37226:KEKW] :_hype::_hype: at 10:30:45 — a:b:c',
    {},
    'Kim says, at 10:30:45 — a:b:c. Kim also sent 3 emotes.',
    3,
  ],
  ['Kim', 'Coca-Cola™ ❤️', {}, 'Kim says, Coca-ColaTM. Kim also sent 1 emote.', 1],
  ['Kim', 'hype hype HYPE, hype', {}, 'Kim sent 4 emotes.', 4],
  ['Kim', 'lets go lets go lets go', {}, 'Kim sent 3 emotes.', 3],
  ['Kim', '10/10', {}, 'Kim says, 10/10.', 0],
  ['Kim', 'lets go lets', {}, 'Kim says, lets go lets.', 0],
  ['Kim', 'Great stream! 💜💜', noNames, 'Great stream! 2 emotes.', 2],
  ['Kim', '', { ...noNames, emoteCount: 5 }, '5 emotes.', 5],
  ['Kim', '\u200B', { emoteCount: -2 }, '', 0],
  ['Kim', '?', {}, '', 0],
  ['Kim', '(╯°□°)╯︵ ┻━┻ 💜', {}, 'Kim sent 1 emote.', 1],
  ['Kim', 'Thinking…', noNames, 'Thinking.', 0],
  [
    'Kim',
    'A complete sentence.…',
    { ...noNames, messageShortened: true },
    'A complete sentence. Message shortened.',
    0,
  ],
  ['Kim', '…', { messageShortened: true }, 'Message shortened.', 0],
  ['user1234567898764', 'She said “hi!”', {}, 'A viewer says, She said “hi!”', 0],
])('%s: %j %o', (authorName, message, more, speech, emoteCount) => {
  const summary = summarizeChatSpeech({ authorName, message, ...more })
  expect([summary.speech, summary.emoteCount]).toEqual([speech, emoteCount])
})

test('only emotes are only emotes', () => {
  const onlyEmotes = (message: string) => summarizeChatSpeech({ authorName: 'Kim', message }).onlyEmotes
  // “go go” counts as two emotes and leaves no text. The empty message leaves no text either, but
  // its count is 0, so it isn't only emotes.
  expect(['💜', 'go go', 'hi 💜', ''].map(onlyEmotes)).toEqual([true, true, false, false])
})

test('messages with ids are never taken for one another; without one the words decide', () => {
  const key = (id: string, authorName: string, message: string) =>
    chatSpeechDeliveryKey({ platform: 'kick', id, authorName, message } as TavrinChatMessage)
  expect(key('1', 'Nova', '🔥')).not.toBe(key('2', 'Nova', '🔥'))
  // An empty id falls back to the words: both sides become “kick”, “nova” and “hype hype” on three
  // lines.
  expect(key('', ' Nova ', ' HYPE   HYPE ')).toBe(key('', 'nova', 'hype hype'))
})

// The words stay when they hold at least half of the message's letters, tagged emotes not counted.
// “Привет to everyone in chat” keeps 16 of 22. The line with “stream” keeps 6 of 16, so its emotes
// alone remain, tagged ones before emoji whatever their order in the message.
test.each([
  ['Hello, 2 + 2 = 4!', 'Hello, 2 + 2 = 4!'],
  ['π is 3.14', 'π is 3.14'],
  ['Привет to everyone in chat', 'to everyone in chat'],
  ['यह बहुत अच्छा है।', ''],
  ['я люблю этот stream 🔥 [emote:1:KEKW]', '[emote:1:KEKW] 🔥'],
  ['오늘 방송 재밌어요 lol', ''],
])('of %j our voices say %j', (message, said) => {
  expect(voicedMessage(message).trim()).toBe(said)
})
