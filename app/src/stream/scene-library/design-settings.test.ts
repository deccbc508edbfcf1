/*
 * Holds the editing of designs to its promises: a design turned into flat fields and back is
 * unchanged, one edit touches only what belongs to it, and scene settings made meanwhile survive.
 */
import { expect, test } from 'vitest'
import { normalizeStreamDesign, streamDesignForCollection } from '../stream-design/stream-design.ts'
import { type DesignSettings, editedDesign, settingsOf, withSceneOf } from './design-settings.ts'

const aurora = streamDesignForCollection('aurora')!
const edit = (name: keyof DesignSettings, edits: Partial<DesignSettings>, design = aurora) =>
  editedDesign(design, name, { ...settingsOf(design), ...edits })

test('a design is the same after a round through its fields', () => {
  const own = normalizeStreamDesign({ ...aurora, font: 'mono', textColor: '#abcdef', celebrations: true })!
  expect(edit('glow', {}, own)).toEqual(own)
  // With the switch off, `editedDesign` passes undefined for the colour, and the key itself has to
  // be gone.
  expect(edit('customText', { customText: false }, own)).not.toHaveProperty('textColor')
})

test('colours of the creator’s own are no colourway, until they are one again', () => {
  // With this primary the pair matches no colourway of the collection, so `paletteOf` gives -1.
  const own = edit('primary', { primary: '#123456' })
  expect(settingsOf(own).palette).toBe('custom')
  // `Number('custom')` is NaN, which picks no palette, so the design's own two colours stay.
  expect(edit('palette', { palette: 'custom' }, own)).toEqual(own)
  expect(settingsOf(edit('palette', { palette: '1' }, own)).palette).toBe('1')
})

test('each character of Extra Life brings its own look', () => {
  const styled = edit('extraLifeStyle', { extraLifeStyle: 'game-day' }, streamDesignForCollection('extra-life'))
  expect(styled).toMatchObject({ extraLifeStyle: 'game-day', primary: '#1ba1ce', font: 'trebuchet', motion: true })
  const calm = edit('extraLifeCelebrationMotion', { extraLifeCelebrationMotion: false }, styled)
  expect(calm).toEqual({ ...styled, extraLifeCelebrationMotion: false })
})

test('the scene’s own settings outlast a design that was open meanwhile', () => {
  const open = streamDesignForCollection('winter-lights')!
  const meanwhile = normalizeStreamDesign({ ...open, seasonalShowIn: 'portrait', seasonalScene: false })
  const applied = withSceneOf(meanwhile, { ...open, primary: '#123456', seasonalTwinkle: 'sparkle' })
  // The twinkle chosen in the open design is dropped, since all scene fields come from
  // `meanwhile`.
  expect(applied).toEqual({ ...meanwhile, primary: '#123456' })
  // Another collection comes back as the very same object, hence `toBe`.
  expect(withSceneOf(meanwhile, aurora)).toBe(aurora)
})
