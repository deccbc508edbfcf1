/*
 * Pins that `createDecoration` writes the design's secondary colour inline as `--two` for a
 * palette or `midnight-halloween`; for the other collections it sets nothing, and an unset
 * property reads as an empty string.
 */
import { expect, test } from 'vitest'
import { streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { alertDecorationPlan } from '../alert-decoration.ts'
import { createDecoration } from './alert-decoration-pieces.ts'

test.each([
  ['new-year', ''],
  ['winter-lights', ''],
  ['midnight-halloween', '#7b3ff2'],
  ['neon-pulse', '#22d3ee'],
])('the lights of %s have the colours that the creator was told', (collection, second) => {
  const design = streamDesignForCollection(collection)
  const { style } = createDecoration(alertDecorationPlan({ on: true }, design, false)!, design, 'follow')
  expect(style.getPropertyValue('--two')).toBe(second)
})
