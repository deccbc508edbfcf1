/*
 * Runs `besideSponsors` on the default project in each canvas format, first without a sponsor and
 * then with one, and compares the areas that the moved widgets cover.
 */
import { expect, test } from 'vitest'
import { readProjects } from '../../../stream/overlay-projects/placed-projects.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { shared } from '../../../stream/widget-places/area.ts'
import { areaOf } from '../../../stream/widget-places/boxes.ts'
import { besideSponsors } from './beside-sponsors.ts'

test.each(canvasFormats)('while viewers can enter, the wheel on a %s picture leaves the sponsor free', (format) => {
  const state = studioState(readProjects({}), 'live', format)
  // `toBe` asks for the very same object: with no sponsor placed, the state is handed back
  // uncopied.
  expect(besideSponsors(state)).toBe(state)
  const sponsored = { ...state, assets: [{ id: 'tea', sponsor: true, visible: true }] } as never
  const { widgets } = besideSponsors(sponsored)
  const [wheel, entry, sponsor] = ['wheel', 'entry', 'sponsor'].map((id) =>
    areaOf(widgets.find((box) => box.id === id)!, format),
  )
  expect([shared(wheel!, sponsor!), wheel!.top > 0]).toEqual([0, true])
  // The entry call has to move and shrink its distance by the same share as the wheel, or it would
  // lose the rim.
  expect(shared(entry!, wheel!)).toBeGreaterThan(0)
})
