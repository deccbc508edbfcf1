/*
 * Checks the creator's blocked words along the path that chat takes: the words are gathered from
 * the moderation settings, made into a test, and tried on messages.
 */
import { expect, test } from 'vitest'
import { blockedWordsOf } from './blocked-words.ts'
import { phraseTest } from './chat-classifier.ts'

/**
 * The mode is off, yet the words still count. The number is dropped, and neither the empty entry
 * nor the doubled space may spoil the match.
 */
const moderation = { mode: 'off', blockedWords: ['ass', 7, ''], customBlockedWords: ['Secret  phrase', 'don’t'] }

const containsMutedPhrase = (text: string, settings: unknown) => phraseTest(blockedWordsOf(settings))(text)

test.each([
  ['please say SECRET phrase!', true],
  ['A secret—phrase.', true],
  ['a secret', false],
  ["DON'T look", true],
  ['a sec\u0007ret phra\u0591se', true],
  ['classical music', false],
  ['', false],
])('"%s" holds a muted phrase: %s', (text, muted) => {
  expect(containsMutedPhrase(text, moderation)).toBe(muted)
})

test('without settings nothing is muted', () => {
  expect(containsMutedPhrase('hello', null)).toBe(false)
  // A bare text in place of a list gives no words, even though it equals the message.
  expect(containsMutedPhrase('hello', { blockedWords: 'hello' })).toBe(false)
})
