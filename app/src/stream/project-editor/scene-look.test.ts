/*
 * Checks the functions that read and change the scene settings of a design, starting from the
 * ready-made winter design. Changes are compared with that whole design, so a field altered by
 * accident fails the test too.
 */
import { describe, expect, test } from 'vitest'
import { sceneEffects } from '../scenes/scene-effects.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import {
  designWithControl,
  designWithEffect,
  designWithShowIn,
  type EffectField,
  missingThemeNote,
  otherFormatNote,
  sceneEffectEntries,
  sceneEffectsOff,
  sceneEffectsOn,
  sceneEffectWord,
  sceneLimitNote,
} from './scene-look.ts'

const winter = streamDesignForCollection('winter-lights')!
const [snow] = sceneEffects

// An effect drops out when its control is 0, and all of them do when the scene is off or the
// collection has none.
test('the effects that are on follow the design', () => {
  const names = (design: typeof winter | undefined) => sceneEffectsOn(design).map(({ id }) => id)
  expect(names(winter)).toEqual(['snow', 'snow-burst'])
  expect(names(designWithControl(winter, 'snow', 0))).toEqual(['snow-burst'])
  expect(names({ ...winter, seasonalScene: false })).toEqual([])
  expect(names(streamDesignForCollection('new-year'))).toEqual(['fireworks', 'confetti'])
  expect([names(streamDesignForCollection('aurora')), names(undefined)]).toEqual([[], []])
})

// The removed amount is gone, so the effect returns with the usual 50. That equals `winter`
// because its snow is 50 to begin with.
test('an effect that was removed can be brought back, also while the scene is off', () => {
  const without = designWithControl(winter, 'snow', 0)
  expect(sceneEffectsOff(without)).toEqual([snow])
  expect(designWithEffect(without, snow)).toEqual(winter)
  expect(designWithEffect({ ...without, seasonalScene: false }, snow)).toEqual(winter)
})

// A note is due only if the scene is meant for the other format and that format wears another
// theme or none. Limiting the scene to landscape therefore silences the one about portrait.
test('a format that lacks the other’s theme says how it comes there', () => {
  const aurora = streamDesignForCollection('aurora')
  const missing =
    "Portrait doesn't wear Winter Holidays yet. Open Portrait and choose “Add missing landscape artwork & widgets”."
  expect(otherFormatNote(winter, 'portrait', undefined)).toBe(missing)
  expect(otherFormatNote(designWithShowIn(winter, 'portrait'), 'portrait', undefined)).toBe(missing)
  expect(otherFormatNote(winter, 'landscape', aurora)).toContain('open Landscape and choose “Change theme”')
  expect(otherFormatNote(designWithShowIn(winter, 'landscape'), 'portrait', undefined)).toBe('')
  expect(otherFormatNote(winter, 'portrait', winter)).toBe('')
  expect(otherFormatNote(aurora!, 'portrait', undefined)).toContain("Portrait doesn't wear Aurora yet.")
  expect(missingThemeNote('portrait', aurora)).toContain("Portrait doesn't wear Aurora yet.")
})

// The value goes in as 140 and comes out as 100; normalizing the design does that, not
// designWithControl itself.
test('a control is changed alone, and within its bounds', () => {
  const { seasonalControls, ...others } = designWithControl(winter, 'snow', 140)
  expect(seasonalControls).toEqual({ ...winter.seasonalControls, snow: 100 })
  expect({ ...others, seasonalControls: winter.seasonalControls }).toEqual(winter)
})

// Snow of 50 makes 231 flakes, over the 120 of light but under the 320 of balanced. Snow of 20
// makes 53 and fits light. Bursts are limited at light alone.
test.each([
  [{ snow: 50, burst: 0 }, 'light', 'Snow is limited by the Light level.'],
  [{ snow: 50, burst: 50 }, 'light', 'Snow and alert bursts are limited by the Light level.'],
  [{ snow: 20, burst: 50 }, 'light', 'Alert bursts are limited by the Light level.'],
  [{ snow: 50, burst: 50 }, 'balanced', ''],
  [{ snow: 100, burst: 0 }, 'balanced', 'Snow is limited by the Balanced level.'],
  [{ snow: 100, burst: 100 }, 'full', ''],
] as const)('of %j, the level "%s" says: "%s"', (controls, seasonalLevel, words) => {
  const chosen = { ...winter, seasonalLevel, seasonalControls: { ...winter.seasonalControls, ...controls } }
  // Only the start of the note is compared. For an empty expectation the whole note is taken,
  // since a slice of length 0 would match any text.
  expect(sceneLimitNote(chosen).slice(0, words.length || undefined)).toBe(words)
  expect(sceneLimitNote({ ...chosen, seasonalScene: false })).toBe('')
})

// "both" is stored as the absence of a limit, so going back to it must restore an equal design.
describe('one format', () => {
  test('is given up without a trace', () => {
    expect(designWithShowIn(designWithShowIn(winter, 'landscape'), 'both')).toEqual(winter)
    expect(designWithShowIn(designWithShowIn(winter, 'portrait', snow), 'both', snow)).toEqual(winter)
  })

  test('leaves the effect as strong as it was', () => {
    const limited = designWithShowIn(winter, 'portrait', snow)
    expect(limited).toEqual({ ...winter, seasonalEffectShowIn: { snow: 'portrait' } })
    expect(sceneEffectEntries(limited).map(({ meta }) => meta)).toEqual(['portrait only', 'effect'])
  })
})

// Bounds of the steps: 25 is still the first word and 26 the second. Zero is "None" for an amount
// only; a wind of 0 has its own word.
test.each<[EffectField, number, string, string]>([
  ['amount', 0, 'snow', 'None'],
  ['amount', 100, 'snow', 'Blizzard'],
  ['amount', 100, 'fireworks', 'Lots'],
  ['amount', 25, 'snow', 'A little'],
  ['amount', 26, 'snow', 'Some'],
  ['wind', 0, 'snow', 'Still'],
  ['flake', 75, 'snow', 'Medium'],
])('%s %d of %s is "%s"', (kind, value, effect, word) => {
  expect(sceneEffectWord(kind, value, effect)).toBe(word)
})
