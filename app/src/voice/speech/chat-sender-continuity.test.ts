/*
 * Checks when a sender's name is left out of spoken chat: while the same sender goes on within the
 * pause, or when the creator has turned names off. Times are passed in as numbers, so no test
 * waits for a clock. The last test covers how that choice is stored for each creator.
 */
import { expect, test } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import { ChatSenderContinuity, chatSpeechTextForDispatch } from './chat-sender-continuity.ts'
import { readSenderNames, saveReadSenderNames } from './chat-speech-preferences.ts'

test('a sender who goes on within twenty seconds isn’t named again', () => {
  const continuity = new ChatSenderContinuity()
  // With nothing spoken yet there is no last sender to go on from.
  expect(continuity.continues('twitch:a', 0)).toBe(false)
  continuity.spoken('twitch:a', 1000)
  const after = (now: number, key?: string) => continuity.continues(key, now)
  // Spoken at 1000, so the pauses are 19,999, 20,000 and -1 ms. The limit itself no longer counts,
  // nor does a time before the last message.
  expect([after(20_999, 'twitch:a'), after(21_000, 'twitch:a'), after(999, 'twitch:a')]).toEqual([true, false, false])
  expect([after(1000, 'kick:a'), after(1000), after(1000, '')]).toEqual([false, false, false])
  expect(continuity.continuesRightAfter('twitch:a')).toBe(true)
  // A message without a sender key still replaces the last one, which breaks the sender's run. Two
  // missing keys don't count as the same sender either.
  continuity.spoken(undefined, 2000)
  expect(continuity.continuesRightAfter('twitch:a')).toBe(false)
  expect(continuity.continuesRightAfter(undefined)).toBe(false)
})

test('the name is left out for who goes on, and for a creator who wants none', () => {
  const input = { authorName: 'Ada', message: 'Hello' }
  expect(chatSpeechTextForDispatch(input, true, false)).toBe('Ada says, Hello.')
  expect(chatSpeechTextForDispatch(input, true, true)).toBe('Hello.')
  expect(chatSpeechTextForDispatch(input, false, false)).toBe('Hello.')
})

test('each creator decides whether names are read', () => {
  const storage = memoryStorage()
  saveReadSenderNames(storage, 'a/b', false)
  expect(storage.read('qiv-chat-speech:a%2Fb')).toEqual({ readSenderNames: false })
  expect([readSenderNames(storage, 'a/b'), readSenderNames(storage, 'c'), readSenderNames(storage, '')]).toEqual([
    false,
    true,
    true,
  ])
  expect(() => saveReadSenderNames(storage, '', true)).toThrow('Connect a creator profile')
  // Makes the write fail, which saving must turn into an error.
  storage.full = true
  expect(() => saveReadSenderNames(storage, 'c', false)).toThrow('could not be saved')
})
