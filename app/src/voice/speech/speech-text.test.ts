/*
 * Checks the steps from a raw text to one that is spoken: cleaning it for any voice, reducing a
 * viewer's name, and leaving only what the English voices can read. Each table pairs an input with
 * its exact result, and the names in the third table pass through all three steps.
 */
import { expect, test } from 'vitest'
import { readableSpeechText, spokenViewerName, voicedViewerName, wordsForVoice } from './speech-text.ts'

// ACTION is dropped only after its control character; as a plain word it stays. Line breaks and
// tabs outlive the removal of control characters, so that words stay apart. Currency and maths
// signs are kept, unlike other symbols.
test.each([
  ['\u0001ACTION waves hello\u0001', 'waves hello'],
  ['\u0001ACTION dances', 'dances'],
  ['ACTION movies tonight', 'ACTION movies tonight'],
  ['a\u0000b\u0007c\u001Fd\u007Fe', 'abcde'],
  ['line one\nline\ttwo\r\n', 'line one line two'],
  ['H\u0324\u0325\u0330ello ¯\\_(ツ)_/¯ (^_^) :)', 'Hello'],
  ['I <3 this stream, it took <30 minutes', 'I <3 this stream, it took <30 minutes'],
  ['Ｆｕｎ stream!!!', 'Fun stream'],
  ['I paid $5.50 — 2 + 2 = 4!', 'I paid $5.50 — 2 + 2 = 4!'],
  ['see https://example.test/a-b?c=d and 8 players', 'see https://example.test/a-b?c=d and 8 players'],
  ['We raised 123456 dollars!', 'We raised 123456 dollars!'],
  ['José नमस्ते 東京 O’Connor', 'José नमस्ते 東京 O’Connor'],
  ['hi 👨‍👩‍👧‍👦👍🏽🇩🇪1️⃣❤️ there', 'hi there'],
  ['\u0301\u0301 ~~wow~~ \uD83D \u00AD\u2060so', 'wow so'],
])('%j is read as %j', (text, speech) => {
  expect(readableSpeechText(text)).toBe(speech)
})

// A run of five or more digits is cut, so “Player2024” keeps its four. “User” alone stays a name;
// it counts as a placeholder only when digits were cut from it.
test.each([
  ['★𝓐𝓵𝓮𝔁★', 'Alex'],
  ['꧁༺ Alex ༻꧂', 'Alex'],
  ['👨‍👩‍👧👍🏽🇩🇪1️⃣', 'A viewer'],
  ['___***___', 'A viewer'],
  ['user1234567898764', 'A viewer'],
  ['Alex123456789', 'Alex'],
  ['123456789', 'A viewer'],
  ['Alex１２３４５６７８９', 'Alex'],
  ['Player2024', 'Player2024'],
  ['User', 'User'],
  ['محمد', 'محمد'],
  ['O’Connor', 'O’Connor'],
  ['Bl0wj0b', 'A viewer'],
])('the name %j is spoken as %j', (name, speech) => {
  expect(spokenViewerName(name)).toBe(speech)
})

// One Latin letter in a word is enough to have its lookalikes replaced. “Мария” has none, so the
// whole word is taken out and the fallback is spoken.
test.each([
  ['ꜱᴀʀᴀʜ', 'sarah'],
  ['mαrια', 'maria'],
  ['Jаck', 'Jack'], // with a Cyrillic letter
  ['Søren', 'Søren'],
  ['Мария', 'A viewer'],
])('our voices are given the name %j as %j', (name, speech) => {
  expect(voicedViewerName(name)).toBe(speech)
})

// Only “.00” right after an amount with a currency sign goes. “$2.50” has other cents, and “2.00”
// has no sign before it.
test.each([
  ['Ada sent a $5.00 Super Chat', 'Ada sent a $5 Super Chat'],
  ['CA$1,250.00!', 'CA$1,250!'],
  ['$2.50 for version 2.00', '$2.50 for version 2.00'],
])('our voices say no “0 cents”: %j becomes %j', (text, speech) => {
  expect(wordsForVoice(text)).toBe(speech)
})
