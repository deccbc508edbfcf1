/*
 * Checks that wheel and call to enter keep clear of sponsors and fundraiser, for every mix of
 * payers on every canvas format.
 */
import { expect, test } from 'vitest'
import { readProjects } from '../../../stream/overlay-projects/placed-projects.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { homePlacement } from '../../../stream/overlay-projects/widget-places.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { shared } from '../../../stream/widget-places/area.ts'
import { areaOf } from '../../../stream/widget-places/boxes.ts'
import { besidePayers } from './beside-payers.ts'

const payers = {
  sponsor: ['sponsor'],
  fundraiser: ['charity'],
  'sponsor and fundraiser': ['sponsor', 'charity'],
} as const
/**
 * Each of the three mixes is paired with each format.
 */
const cases = canvasFormats.flatMap((format) =>
  Object.entries(payers).map(([name, ids]) => [name, format, ids] as const),
)

test.each(cases)('while viewers can enter, a giveaway leaves the %s on a %s picture free', (_, format, ids) => {
  const state = studioState(readProjects({}), 'live', format)
  // With the default widgets nothing has to move, so the very same object is expected back, not an
  // equal copy.
  expect(besidePayers(state)).toBe(state)
  const others = state.widgets.filter(({ id }) => id !== 'charity' && id !== 'sponsor')
  const widgets = [...others, ...ids.map((id) => homePlacement(id, format))]
  // The sponsor's asset is visible only in the cases that have a sponsor.
  const assets = [{ id: 'tea', sponsor: true, visible: (ids as readonly string[]).includes('sponsor') }]
  const placed = besidePayers({ ...state, charityEnabled: true, widgets, assets } as never).widgets
  const areas = (wanted: readonly string[]) =>
    placed.filter(({ id }) => wanted.includes(id)).map((box) => areaOf(box, format))
  // On a portrait picture with both payers one box is left, otherwise two.
  const giveaway = areas(['wheel', 'entry'])
  // A tall picture has no room for both and a wheel.
  expect(giveaway).toHaveLength(format === 'portrait' && ids.length > 1 ? 1 : 2)
  // Compares each payer with each giveaway box; a shared area below 0.005 passes as rounding.
  for (const payer of areas(ids)) for (const own of giveaway) expect(shared(own, payer)).toBeCloseTo(0)
})
