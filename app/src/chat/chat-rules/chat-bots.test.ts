/*
 * Covers the two ways of spotting a bot, by known account name and by the look of a name, and the
 * list of names that a creator keeps. That list is parsed, stored under the creator's id and
 * parsed again when read.
 */
import { isLikelyChatBot, knownChatBotAccounts } from '@qiv/events/chat-bots'
import { expect, test } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import { customBotAccounts, isKnownChatBot, parseBotAccounts, saveBotAccounts } from './chat-bots.ts'

test('knows a bot by its whole account name alone', () => {
  for (const account of knownChatBotAccounts) expect(isKnownChatBot(` @${account.toUpperCase()} `)).toBe(true)
  // 'stream_bot' looks like a bot in the next test, but a look alone doesn't make it a known one.
  for (const viewer of ['', 'nightbotfan', 'abbott', 'stream_bot']) expect(isKnownChatBot(viewer)).toBe(false)
  expect(isKnownChatBot('MYBOT', ['mybot'])).toBe(true)
  expect(isKnownChatBot('MyBotFan', ['mybot'])).toBe(false)
})

// The look depends on capitals and digits: “Bot” at the end of a joined name counts, also with
// three digits after it, but not with four, and not when it is the whole name.
test.each([
  ['stream_bot', true],
  ['Stream Bot7', true],
  ['ChatterBot123', true],
  ['Chatterbot', false],
  ['ChatterBOT', false],
  ['ChatterBot1234', false],
  ['Bot', false],
])('"%s" looks like a bot: %s', (name, likely) => {
  expect(isLikelyChatBot(name)).toBe(likely)
})

test('reads a creator’s own list', () => {
  // Both spellings of mybot become one after normalizing, and the blank pieces between the
  // separators fall away.
  expect(parseBotAccounts('@MyBot, mybot\n Two Words ,\r\n')).toEqual(['mybot', 'two words'])
  const refusal = 'Use up to 100 bot names, with no more than 100 characters each.'
  expect(() => parseBotAccounts('x'.repeat(101))).toThrow(refusal)
  // One name over the limit of 100; the case above is one character over.
  expect(() => parseBotAccounts(Array.from({ length: 101 }, (_, index) => `bot${index}`).join())).toThrow(refusal)
})

test('each creator keeps their own bot names on this computer', () => {
  const storage = memoryStorage()
  expect(saveBotAccounts(storage, 'ada', '@MyBot, mybot\nStream Helper')).toEqual(['mybot', 'stream helper'])
  expect(isKnownChatBot('MYBOT', customBotAccounts(storage, 'ada'))).toBe(true)
  expect(customBotAccounts(storage, 'ben')).toEqual([])
  // One entry that isn't a text discards the whole stored list, 'fine' included.
  storage.write('qiv-muted-chat-bots:ben', ['fine', 7])
  expect(customBotAccounts(storage, 'ben')).toEqual([])
  expect(() => saveBotAccounts(storage, '', 'mybot')).toThrow('Connect your creator account')
})
