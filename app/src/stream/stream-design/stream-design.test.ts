/*
 * Checks that saved designs and scene controls are brought into a valid form: unknown values fall
 * back, numbers are held in range and fields that don't belong are dropped. It also runs through
 * the whole catalogue to see that each starting design already has that form.
 */
import { describe, expect, test } from 'vitest'
import { streamDesignCollections } from './design-collections.ts'
import { normalizeSeasonalControls } from './seasonal-scene.ts'
import { normalizeStreamDesign, streamDesignForCollection } from './stream-design.ts'

const read = (collection: string, fields: object = {}) => normalizeStreamDesign({ collection, ...fields })

describe('a saved design', () => {
  test('is none without a collection', () => {
    // No object, a list, a bare id and an unknown collection: each gives undefined, not a default
    // design.
    expect([undefined, [], 'aurora', { collection: 'gone' }].map(normalizeStreamDesign)).toEqual(
      Array(4).fill(undefined),
    )
  })

  test('brings no style of its own onto a page', () => {
    const unsafe = { font: 'evil', textColor: 'url(evil)', backgroundColor: 'red', primary: 'expression(1)' }
    // Equal to a design saved without these fields, so each bad value is treated as if it had
    // never been set.
    expect(read('aurora', unsafe)).toEqual(read('aurora'))
    expect(read('aurora', { font: 'georgia', textColor: '#ABCDEF' })).toMatchObject({
      font: 'georgia',
      textColor: '#abcdef',
    })
  })

  // Each row gives what was saved and the part of the result that matters: a thickness of 0 rises
  // to 1, a frequency of 5 to 10, and 'both' is dropped because it names no single format.
  test.each([
    ['ember-forge', {}, { thickness: 12 }],
    ['aurora', { thickness: 0 }, { thickness: 1 }],
    ['new-year', { seasonalLevel: 'ultra', spookyFrequency: 5 }, { seasonalLevel: 'balanced', spookyFrequency: 10 }],
    [
      'winter-lights',
      { seasonalEffectShowIn: { snow: 'both', burst: 'landscape' } },
      { seasonalEffectShowIn: { burst: 'landscape' }, seasonalScene: false },
    ],
  ])('of %s with %j', (collection, fields, design) => {
    expect(read(collection, fields)).toMatchObject(design)
  })

  test('has a scene only where the collection draws one', () => {
    expect(read('autumn-glow', { seasonalScene: true, extraLifeArtwork: true })).not.toHaveProperty('seasonalScene')
    expect(read('winter-lights', { seasonalShowIn: 'sideways' })).not.toHaveProperty('seasonalShowIn')
  })
})

// Numbers are clamped and rounded: 140 becomes 100, -5 becomes 0 and 12.6 becomes 13. A value of
// the wrong type takes the default, so 'lots' gives 50. 'speed' is kept for 'winter-lights' alone,
// where it is an optional control.
test.each([
  [
    'winter-lights',
    { snow: 0, wind: 140, burst: -5, lights: false, speed: 130, fireworks: 90 },
    { snow: 0, wind: 100, burst: 0, lights: false, ornaments: true, frost: true, drift: true, speed: 100 },
  ],
  [
    'new-year',
    { fireworks: 12.6, confetti: 'lots', gears: 'yes', stars: false, speed: 80 },
    { fireworks: 13, confetti: 50, gears: true, stars: false },
  ],
  ['aurora', {}, undefined],
])('the scene of %s', (collection, saved, controls) => {
  expect(normalizeSeasonalControls(collection, saved)).toEqual(controls)
})

test('every collection starts with a design that stays as it is', () => {
  const designs = streamDesignCollections.map(({ id }) => streamDesignForCollection(id, 'frames')!)
  // Normalizing has to leave a starting design unchanged, or it would differ once saved and read
  // back.
  expect(designs.map(normalizeStreamDesign)).toEqual(designs)
  // Update this count when a collection is added or removed.
  expect(new Set(designs.map(({ collection }) => collection)).size).toBe(18)
  const of = (id: string) => designs.find(({ collection }) => collection === id)
  // 'frames' was asked for above, yet this collection starts with all parts, while 'neon-pulse'
  // keeps what was asked.
  expect(of('winter-lights')).toMatchObject({ seasonalScene: true, motion: true, parts: 'all' })
  expect(of('neon-pulse')).toMatchObject({ motion: false, parts: 'frames' })
  expect(of('extra-life')).toMatchObject({ primary: '#2589a2', extraLifeArtwork: true, glow: 12 })
})
