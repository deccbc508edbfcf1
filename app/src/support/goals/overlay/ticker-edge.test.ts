import { expect, test } from 'vitest'
import { STREAM_GOALS } from '../stream-goals.ts'
import { tickerEdge } from './ticker-edge.ts'

const running = { [STREAM_GOALS]: { ticker: { speed: 'normal', lines: ['Thank you all'] } } }

test.each([
  ['runs at the edge', 96, running, 77],
  ['is switched off', 96, {}, 0],
  ['runs at the top', 4, running, 0],
])('what stands on the ground keeps clear of a ticker that %s', (_, yPercent, live, free) => {
  const widgets = [{ id: 'ticker', yPercent }] as never
  expect(Math.round(tickerEdge({ widgets }, live, 1080))).toBe(free)
})
