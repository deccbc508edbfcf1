/*
 * Checks the hint about a canvas without a camera or screen by drawing one SourceChoice against
 * several modes and projects.
 */
import { expect, test } from 'vitest'
import type { BroadcastCanvasMode } from '../../devices/broadcast-plan.ts'
import { projectsWith, withCamera } from '../../devices/fake-projects.ts'
import { openFakeStudio, savedProjects } from './fake-studio.ts'
import { SourceChoice } from './source-choice.ts'

test('whoever streams on both canvases hears which of them shows neither camera nor game', () => {
  const { studio } = openFakeStudio()
  // Drawing touches neither the scene store nor the inputs, so empty objects stand in for both.
  const choice = new SourceChoice(studio, {} as never, {} as never, () => {})
  const said = (mode: BroadcastCanvasMode, cameras: Parameters<typeof projectsWith>[0]) => {
    studio.set({ mode, project: 'live', data: savedProjects(projectsWith(cameras)) })
    choice.draw()
    return [...choice.root.querySelectorAll('.statusLine:not([hidden])')].map((line) => line.textContent).join()
  }
  expect(said('dual', { landscape: withCamera })).toContain('Portrait has no camera/display selected.')
  expect(said('landscape', { landscape: withCamera })).toBe('')
  expect(said('dual', { landscape: withCamera, portrait: withCamera })).toBe('')
  // With nothing on either canvas, two are lacking instead of one, and the hint stays hidden.
  expect(said('dual', {})).toBe('')
})
