/*
 * Checks how stored welcome settings are brought into range and how a name gets into a greeting,
 * for one viewer and for several.
 */
import { expect, test } from 'vitest'
import { groupWelcomeText, normalizeWelcomeSettings, welcomeText } from './welcome-settings.ts'

// An empty field, 0 and a word all fall back to the usual 4 and 6. A number out of range is moved
// to the nearest bound instead: -5 becomes 1, and 50 becomes 20.
test.each([
  [{ minimumSeconds: '', maximumPerMinute: '' }, 4, 6],
  [{ minimumSeconds: 0, maximumPerMinute: 'many' }, 4, 6],
  [{ minimumSeconds: -5, maximumPerMinute: 50 }, 1, 20],
  [{ minimumSeconds: '2.5', maximumPerMinute: 1 }, 2.5, 1],
  [null, 4, 6],
])('%j leaves %d seconds between at most %d welcomes a minute', (stored, seconds, most) => {
  const { minimumSeconds, maximumPerMinute } = normalizeWelcomeSettings(stored)
  expect([minimumSeconds, maximumPerMinute]).toEqual([seconds, most])
})

test('a template names the viewer wherever it says so, else at its end', () => {
  // As a plain replacement string, "$&" would put the placeholder itself back in.
  expect(welcomeText('Hi {viewer}, hi {viewer}!', '$& Ada')).toBe('Hi $& Ada, hi $& Ada!')
  expect(welcomeText(normalizeWelcomeSettings({ template: ' Good evening ' }).template, 'Ada')).toBe('Good evening Ada')
  expect(normalizeWelcomeSettings({ template: '   ' }).template).toContain('{viewer}')
})

test.each([
  [['Ada', 'Omar'], 'Welcome to the stream, Ada and Omar!'],
  [['Ada', 'Omar', 'Kim'], 'Welcome to the stream, Ada, Omar, and Kim!'],
])('%j are welcomed together', (names, expected) => {
  expect(groupWelcomeText(names)).toBe(expected)
})
