/*
 * Follows a visit from the studio to another scene and back: leave reopens and saves the earlier
 * project, but does nothing when there is no visit or the creator has moved on.
 */
import { expect, test } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import { ArrangedScene } from './arranged-scene.ts'

test('whoever starts the countdown of “Starting Soon” from the studio has their own project open again afterwards', async () => {
  const projects = createFakeProjects()
  const editing = new Editing(projects)
  editing.creatorChanged('ann')
  await wait(0)
  const scene = new ArrangedScene(editing)
  scene.open('starting', 'portrait')
  editing.change(() => ({ creatorLabel: 'In a minute' }))
  expect(await scene.leave()).toBe(true)
  expect(projects.saved.activeScene).toBe('live')
  expect(projects.saved.scenes[1]!.formatLayouts.portrait.creatorLabel).toBe('In a minute')
  // The first leave has used up the visit, so a second one finds nothing to go back to.
  expect(await scene.leave()).toBe(false)

  // What they have opened there by themselves is what they want.
  scene.open('starting', 'portrait')
  // Now the open project is brb and not the visited starting, so leave keeps it.
  editing.open('brb')
  expect(await scene.leave()).toBe(false)
  expect(editing.project.id).toBe('brb')
})
