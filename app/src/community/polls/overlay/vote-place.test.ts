/*
 * Checks on which side of a tall picture a vote ends up when it was placed exactly where the
 * fundraiser stands.
 */
import { expect, test } from 'vitest'
import { readProjects } from '../../../stream/overlay-projects/placed-projects.ts'
import { homePlacement } from '../../../stream/overlay-projects/widget-places.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { votesBesidePayers } from './vote-place.ts'

test('a vote in the fundraiser’s place comes on the other side, unless that hides a sponsor', () => {
  const charity = homePlacement('charity', 'portrait')
  const poll = { ...homePlacement('poll', 'portrait'), xPercent: charity.xPercent, yPercent: charity.yPercent }
  const sideWith = (...others: (typeof poll)[]) => {
    const assets = [{ id: 'tea', sponsor: true, visible: others.some(({ id }) => id === 'sponsor') }]
    const state = { ...studioState(readProjects({}), 'live', 'portrait'), charityEnabled: true, assets }
    const { widgets } = votesBesidePayers({ ...state, widgets: [poll, ...others] } as never)
    return widgets.find(({ id }) => id === 'poll')!.xPercent > 50 ? 'right' : 'left'
  }
  // At 69 percent the sponsor stands where the mirrored vote would come. Alone, the vote stays
  // left; with the charity it goes right; with both, either side hides somebody, so it stays where
  // it was put.
  const sponsor = { ...homePlacement('sponsor', 'portrait'), xPercent: 69, yPercent: poll.yPercent }
  expect([sideWith(), sideWith(charity), sideWith(charity, sponsor)]).toEqual(['left', 'right', 'left'])
})
