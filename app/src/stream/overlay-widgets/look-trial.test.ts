/*
 * Takes a `LookTrial` through changes and back again, on a default scene and on one with a design.
 * Each trial gets a freshly normalised scene, so the last comparison of the first test also shows
 * that nothing is left over.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { streamDesignForCollection } from '../stream-design/stream-design.ts'
import { LookTrial } from './look-trial.ts'

const scene = () => normalizeOverlayStudioConfig({}).scenes[0]!

test('tells what differs, and forgets it when it is as before', () => {
  const trial = new LookTrial(scene())
  const { xPercent } = trial.place('alert')
  const border = trial.border('alert')
  trial.move('alert', 'xPercent', 20)
  trial.changeBorder('alert', { ...border, borderStyle: 'neon' })
  trial.move('wheel', 'opacity', 0.5)
  // The alert comes first because it has a border change, and borders are listed before places.
  expect(trial.changedItems).toEqual(['alert', 'wheel'])
  expect([trial.changesOf('alert'), trial.changesOf('wheel')]).toEqual([['position', 'border'], ['opacity']])
  expect(trial.proposed().widgets[0]).toMatchObject({ id: 'alert', xPercent: 20, borderStyle: 'neon' })

  trial.move('alert', 'xPercent', xPercent)
  trial.changeBorder('alert', border)
  trial.reset('wheel')
  expect(trial.changed).toBe(false)
  expect(trial.proposed()).toEqual(scene())
})

test('every theme can take the place of a design, also the one that it covers', () => {
  const worn = { ...scene(), design: streamDesignForCollection('new-year')! }
  const trial = new LookTrial(worn)
  // The design covers the theme, so the trial starts with an empty one. Choosing even the scene's
  // own theme is then a change, and drops the design.
  expect([trial.theme, trial.changed, trial.proposed().design]).toEqual(['', false, worn.design])
  trial.theme = worn.theme
  expect([trial.changed, trial.proposed().theme, trial.proposed().design]).toEqual([true, worn.theme, undefined])
})
