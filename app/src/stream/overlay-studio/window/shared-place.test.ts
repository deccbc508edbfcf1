/*
 * Checks that sharedPlaceNote keeps quiet while the place of a hidden goal widget is free, and
 * names chat once chat stands there.
 */
import { expect, test } from 'vitest'
import { withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { readProjects } from '../../overlay-projects/placed-projects.ts'
import { projectLayout } from '../../overlay-projects/project-layout.ts'
import { homePlacement } from '../../overlay-projects/widget-places.ts'
import { sharedPlaceNote } from './shared-place.ts'

const tools = { switches: { list: [] }, widgets: { nameOf: (id: string) => id } } as never

test('a widget that comes back says what stands in its place meanwhile', () => {
  const live = projectLayout(readProjects({}), 'live', 'landscape')
  const withGoal = { ...live, ...withWidgetShown(live, 'goal', true) }
  // Shown first and then hidden, so that goal is a widget that was taken off and not one that was
  // never there.
  const without = { ...withGoal, ...withWidgetShown(withGoal, 'goal', false) }
  const { xPercent, yPercent } = homePlacement('goal', 'landscape')
  // Only chat's position changes, to goal's home place; its size stays.
  const widgets = without.widgets.map((box) => (box.id === 'chat' ? { ...box, xPercent, yPercent } : box))
  expect(sharedPlaceNote(tools, without, 'goal')).toBe('')
  expect(sharedPlaceNote(tools, { ...without, widgets }, 'goal')).toBe(
    ' It shares its place with chat: move one of them.',
  )
})
