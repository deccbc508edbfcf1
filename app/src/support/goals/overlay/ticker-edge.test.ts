/*
 * Checks how many pixels `tickerEdge` reserves on a canvas 1080 high.
 */
import { expect, test } from 'vitest'
import { STREAM_GOALS } from '../stream-goals.ts'
import { tickerEdge } from './ticker-edge.ts'

const running = { [STREAM_GOALS]: { ticker: { speed: 'normal', lines: ['Thank you all'] } } }

// At 96 percent, 4 percent lie below: 1080 * 4 / 100 + 34 is 77.2, rounded to 77. At 4 percent, 96
// lie below, past the limit of 12.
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
