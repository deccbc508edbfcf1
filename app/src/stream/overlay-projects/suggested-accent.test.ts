/*
 * Checks the accent worked out from hand-made pixels, with mixed, skipped and absent ones. Each
 * case lists pixels as groups of four, flattened into one run of bytes.
 */
import { expect, test } from 'vitest'
import { suggestedAccent } from './suggested-accent.ts'

const red = [220, 20, 20, 255]
const grey = [128, 128, 128, 255]

test.each([
  ['one lively colour', [red], '#dc1414'],
  ['lively pixels before grey ones', [red, grey], '#cd2525'],
  ['black, white and clear ones left out', [[0, 0, 0, 255], [255, 255, 255, 255], [0, 0, 255, 100], red], '#dc1414'],
  ['nothing that counts', [[0, 0, 0, 255]], '#a855f7'],
  ['no pixels', [], '#a855f7'],
])('%s', (_, pixels, accent) => {
  expect(suggestedAccent(pixels.flat())).toBe(accent)
})
