/*
 * Checks the two steps of keeping clear of the lower edge on a canvas 1080 high: how much of it is
 * taken, and what a panel above then leaves free.
 */
import { expect, test } from 'vitest'
import { STREAM_GOALS } from '../stream-goals.ts'
import { clearOfEdge, lowerEdge, tickerEdge } from './lower-edge.ts'

const running = { [STREAM_GOALS]: { ticker: { speed: 'normal', lines: ['Thank you all'] } } }

// At 96 percent, 4 percent of 1080 is 43.2, and 34 for half a ticker makes 77 when rounded.
test.each([
  ['runs at the edge', 96, running, 77],
  ['is switched off', 96, {}, 0],
  ['is a sample in a preview', 96, {}, 77, true],
  ['runs at the top', 4, running, 0],
  ['was taken off the scene', 96, running, 0, false, ['ticker']],
])(
  'what stands on the ground keeps clear of a ticker that %s',
  (_, yPercent, live, free, preview = false, hidden = []) => {
    const state = { widgets: [{ id: 'ticker', yPercent, opacity: 1 }], hiddenWidgetIds: hidden } as never
    expect(Math.round(tickerEdge(state, live, { height: 1080, preview }))).toBe(free)
  },
)

// The ticker's 77.2 and a gap of 14 make 91; a crowd takes 0.107 of 1080, about 115.6, which makes
// 130. An entry at 30 is in the upper half and gets 0.
test.each([
  ['a running ticker', { ticker: 96 }, running, 91],
  ['a crowd', { tavrins: 94 }, {}, 130],
  ['a crowd that walks higher up', { tavrins: 44 }, {}, 0],
  ['both, unless it stands far above', { ticker: 96, tavrins: 94, entry: 30 }, running, 0],
])('a panel above the edge keeps clear of %s', (_, places, live, free) => {
  const widgets = Object.entries({ entry: 88, ...places }).map(([id, yPercent]) => ({ id, yPercent, opacity: 1 }))
  const state = { widgets, hiddenWidgetIds: [] as string[] } as never
  const edge = lowerEdge(state, live, { height: 1080, preview: false })
  expect(Math.round(clearOfEdge('entry', state, edge))).toBe(free)
})
