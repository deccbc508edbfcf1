/*
 * Checks which lines guided() brings a box to, with the canvas and one neighbour to choose from.
 */
import { expect, test } from 'vitest'
import { edgesOf, guided } from './smart-guides.ts'

/**
 * Its edges are 15, 20 and 25 across, and 20, 30 and 40 down.
 */
const others = [edgesOf({ x: 20, y: 30 }, 10, 20)]
const reach = { x: 1, y: 1 }

test.each([
  ['the middle of the canvas', { x: 49.4, y: 70 }, { x: 50, y: 70 }, { x: 50 }],
  ['the edge of another box', { x: 35.3, y: 70 }, { x: 35, y: 70 }, { x: 25 }],
  ['nothing, when all is far away', { x: 42, y: 70 }, { x: 42, y: 70 }, {}],
])('a box comes in line with %s', (_, centre, at, lines) => {
  expect(guided(centre, { x: 20, y: 6 }, others, reach)).toEqual({ centre: at, lines })
})

test('a box stands beside another one with room for what their design draws around them', () => {
  // The left edge is at 27.8. The neighbour ends at 25, and 3 of room makes 28, so the box moves
  // by 0.2.
  const beside = guided({ x: 37.8, y: 70 }, { x: 20, y: 6 }, others, reach, { x: 3, y: 5 })
  expect(beside).toEqual({ centre: { x: 38, y: 70 }, lines: { x: 28 } })
})
