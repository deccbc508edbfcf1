/*
 * Checks how much of the lower picture sponsorEdge leaves free for sponsors beneath the entry
 * widget, on a 1920 by 1080 landscape stage.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { normalizeSponsorBanner } from '../sponsor-banner.ts'
import { sponsorEdge } from './sponsor-edge.ts'

const stage = { format: 'landscape', width: 1920, height: 1080 } as const
const goal = { enabled: true, name: 'Tea', target: 500 }
const state = studioState(normalizeOverlayStudioConfig({}), 'live', 'landscape')

// In the first row the sponsor's middle lies 1080 × 0.14 = 151.2 px above the lower edge; half a
// banner about 137 high and 14 of air bring that to 234. In the last row the sponsor stands at 50,
// above the entry at 75, so 0 comes back before any height is worked out.
test.each([
  ['a sponsor beneath it', {}, { entry: 75, sponsor: 86 }, 234],
  ['a sponsor with a goal', { goal }, { entry: 75, sponsor: 86 }, 307],
  ['what stands beneath that goal', { goal }, { entry: 75, sponsor: 86, creator: 96 }, 414],
  ['a sponsor whose goal shrinks between neighbours', { goal }, { entry: 75, sponsor: 92, events: 76 }, 217],
  ['no sponsor that stands above it', {}, { entry: 75, sponsor: 50 }, 0],
])('an invitation leaves room to %s', (_, sponsorDetails, places, free) => {
  const widgets = Object.entries(places).map(([id, yPercent]) => ({ id, xPercent: 37, yPercent, widthPercent: 42 }))
  const asset = { id: 'tea', sponsor: true, sponsorBanner: normalizeSponsorBanner({ composed: true }), sponsorDetails }
  const shown = { ...state, creatorBannerEnabled: true, widgets, assets: [asset] } as never
  expect(Math.round(sponsorEdge('entry', shown, stage))).toBe(free)
  // At 80 the sponsors' area no longer overlaps the entry's sideways, so even a goal needs no
  // room.
  const beside = widgets.map((widget) => (widget.id === 'sponsor' ? { ...widget, xPercent: 80 } : widget))
  expect(sponsorEdge('entry', { ...(shown as object), widgets: beside } as never, stage)).toBe(0)
})
