/*
 * Checks what is made of a recognized sentence: whether it asks for a clip and under which title,
 * which misheard words are replaced, and whether it addresses the assistant. The last table checks
 * which use the microphone is open for. One identity with dialect rules serves the tests of
 * mishearing and waking.
 */
import { expect, test } from 'vitest'
import { isClipRequest, voiceClipTitle } from './clip-voice.ts'
import { microphoneMode } from './microphone-mode.ts'
import { applyVoiceDialect, hasWakePhrase, isWakeOnlyPhrase, voiceWakePhrases } from './wake-phrases.ts'

// `isClipRequest` looks only at the letters a to z and digits, while `voiceClipTitle` keeps the
// words as spoken; so “東京” becomes a title although the request check sees just “clip that”. The
// last row offers 180 characters, of which 100 stay.
test.each([
  ['Hey Wisto, clip that huge comeback!', 'huge comeback'],
  ['please clip that', ''],
  ['clip that, please.', ''],
  ['clip this called Boss Down', 'Boss Down'],
  ['clip that called End Game', 'End Game'],
  ['clip it now', 'now'],
  ['clip that José’s comeback', 'José’s comeback'],
  ['clip that 東京', '東京'],
  ['タブリン、clip that!', ''],
  [`clip this ${'ab '.repeat(60)}`, 'ab '.repeat(60).slice(0, 100)],
])('“%s” asks for a clip called “%s”', (said, title) => {
  expect([isClipRequest(said, ['hey wisto']), voiceClipTitle(said)]).toEqual([true, title])
})

test.each([
  'Don’t clip that',
  'I said clip that earlier',
  'clip that and stop streaming',
  'clip it',
  'test a Kick alert',
])('“%s” asks for no clip', (said) => expect(isClipRequest(said, ['hey wisto'])).toBe(false))

const identity = {
  tavrinName: 'Wisto',
  tavrinProfile: {
    wakePhrase: 'Hey Wisto!',
    dialectRules: [
      { heardPhrase: 'red', intendedPhrase: 'read' },
      { heardPhrase: 'red  dragon', intendedPhrase: 'Smaug $&' },
      { heardPhrase: 'whisk toe', intendedPhrase: 'Wisto' },
      { heardPhrase: 'a.b', intendedPhrase: 'dotted' },
      { heardPhrase: 'clip', intendedPhrase: 'never', enabled: false },
    ],
  },
}

test('what the recognizer mishears is put right, and a misheard name still wakes the assistant', () => {
  // “Red dragon” follows the longer rule although “red” is listed first, its doubled space matches
  // a single one, and `$&` arrives as plain text. The dot in “a.b” stands for itself, so “axb”
  // stays, and the disabled rule leaves “clip” alone.
  expect(applyVoiceDialect('hey whisk toe clip the Red dragon, red axb a.b', identity)).toBe(
    'hey Wisto clip the Smaug $&, read axb dotted',
  )
  // “whisk toe” wakes the assistant because its rule leads to the name; the other rules add no
  // phrase.
  expect(voiceWakePhrases(identity)).toEqual(['hey wisto', 'wisto', 'whisk toe'])
})

// “Misto” is one letter away from the name and counts. So is “histo”, but as part of “history” it
// doesn't.
test.each([
  ['so, hey Wisto: spin the wheel', true, false],
  ['Misto, spin the wheel', true, false],
  ['Okay whisk toe, please', true, true],
  ['history is my favourite', false, false],
  ['please', false, false],
])('“%s” addresses the assistant: %s, and only calls it: %s', (said, wakes, only) => {
  expect([hasWakePhrase(said, identity), isWakeOnlyPhrase(said, identity)]).toEqual([wakes, only])
})

test('a name made of punctuation wakes nobody, and a short one allows no wrong letter', () => {
  expect(hasWakePhrase('anything', { tavrinName: '!?' })).toBe(false)
  expect(hasWakePhrase('ask him', { tavrinName: 'Ash' })).toBe(false)
})

// “even” and “never” contain the letters of the name, yet only the whole word counts.
test.each([
  ['They even said so', false],
  ['I have never seen that', false],
  ['so, Eve: spin the wheel', true],
])('with an assistant called Eve, “%s” addresses it: %s', (said, wakes) => {
  expect(hasWakePhrase(said, { tavrinName: 'Eve', tavrinProfile: { wakePhrase: 'hey Eve' } })).toBe(wakes)
})

test.each([
  [{}, 'off'],
  [{ conversationEnabled: true }, 'off'],
  [{ clipEnabled: true }, 'clip'],
  [{ clipEnabled: true, conversationEnabled: true, conversationRequested: true }, 'conversation'],
  [{ paired: false, clipEnabled: true, conversationEnabled: true, conversationRequested: true }, 'off'],
])('with %o the microphone is open for: %s', (choices, mode) => {
  // Each row names only what differs from this base. Conversation must be both enabled and
  // requested, and then goes before clips; without pairing the microphone stays off.
  const none = { paired: true, clipEnabled: false, conversationEnabled: false, conversationRequested: false }
  expect(microphoneMode({ ...none, ...choices })).toBe(mode)
})
