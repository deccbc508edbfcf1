/*
 * Checks that a change of creator resets the studio's choices, by comparing the state after it
 * with one that nobody has touched.
 */
import { expect, test } from 'vitest'
import { StudioState } from './studio-state.ts'

test('the next creator’s studio opens on none of the choices that the one before them made', () => {
  const studio = new StudioState()
  const untouched = studio.now
  studio.setCreator('nina')
  studio.set({ project: 'karaoke', secondProject: 'brb', mode: 'dual', editCanvas: 'portrait', gamePriority: false })
  studio.setCreator('omar')
  expect(studio.now).toEqual(untouched)
})
