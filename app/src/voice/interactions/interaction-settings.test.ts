/*
 * Checks how stored settings are repaired on reading and what `interactsOn` makes of them: older
 * mode words are translated, unusable values fall back, and numbers are forced into their range.
 */
import { expect, test } from 'vitest'
import { interactsOn, normalizeInteractionSettings } from './interaction-settings.ts'

// Without stored platform modes, each platform takes the general one. Once some are stored, an
// unnamed platform gets 'ask', as rumble does in the third row although the general mode is
// autopilot.
test.each([
  [undefined, 'ask', 'ask', 'ask'],
  [{ questionMode: 'read' }, 'speak', 'speak', 'speak'],
  [{ questionMode: 'autopilot', platformModes: { twitch: 'off' } }, 'autopilot', 'off', 'ask'],
  [{ questionMode: 'constructor', platformModes: 'off' }, 'ask', 'ask', 'ask'],
])('questions are handled as %o says', (stored, all, twitch, rumble) => {
  const { questionMode, platformModes } = normalizeInteractionSettings(stored)
  expect([questionMode, platformModes.twitch, platformModes.rumble]).toEqual([all, twitch, rumble])
})

// Zero counts as not set and becomes 12, just as a word does, while 3 is raised to 5 and 500
// lowered to 120.
test.each([
  [0, 12],
  [3, 5],
  [500, 120],
  ['soon', 12],
])('a pause of %s between answers becomes %s', (answerCooldownSeconds, seconds) => {
  expect(normalizeInteractionSettings({ answerCooldownSeconds }).answerCooldownSeconds).toBe(seconds)
})

test('a platform that is switched off stays silent, and a shop is no platform', () => {
  const settings = normalizeInteractionSettings({ platforms: { kick: false } })
  expect(['kick', 'twitch', 'shopify'].map((platform) => interactsOn(settings, platform))).toEqual([false, true, true])
})
