/*
 * Builds the goals place over a fake project and presses its celebration button. With a design,
 * the press must change the project itself; without one, it must only call the way to the design
 * and leave nothing to undo.
 */
import { expect, test, vi } from 'vitest'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import { streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { GoalPlaces } from './goal-places.ts'

async function openGoals(design?: object) {
  const editing = new Editing(createFakeProjects({ design }))
  await editing.load()
  const openDesign = vi.fn()
  const editor = { createPlace: () => document.createElement('div') }
  const onStream = {
    // Object.assign adds `held` to the same editing and returns it, so the layout that the place
    // changes is the one the tests read.
    editingFor: () => Object.assign(editing, { held: () => '' }),
    look: () => 'no source' as const,
    onChange: (draw: () => void) => editing.onChange(draw),
  }
  const place = new GoalPlaces(onStream, editor, openDesign).goals()
  const button = place.querySelector('button')!
  return { editing, openDesign, place, button }
}

test('goals are celebrated at one press where the project wears a theme', async () => {
  const { editing, openDesign, place, button } = await openGoals(streamDesignForCollection('aurora'))
  expect(place.textContent).toContain('doesn’t celebrate goals yet')
  button.click()
  // Nothing redraws by hand here: the change reaches the place through `onChange`.
  expect(place.textContent).toContain('celebrates each quarter of a goal')
  expect(editing.layout.design).toMatchObject({ collection: 'aurora', celebrations: true })
  expect(openDesign).not.toHaveBeenCalled()
})

test('without a theme, the press leads to where goals get a design', async () => {
  const { editing, openDesign, button } = await openGoals()
  button.click()
  expect(openDesign).toHaveBeenCalledOnce()
  expect(editing.canUndo).toBe(false)
})
