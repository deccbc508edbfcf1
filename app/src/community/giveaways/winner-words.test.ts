/*
 * Checks what is said and noted of a winner with a claim window, without one, and as a sole
 * survivor. Each case overrides some fields of `notice`, and the time is passed in as 5, which
 * makes the reference id predictable.
 */
import { expect, test } from 'vitest'
import { winnerWords } from './winner-words.ts'

/**
 * The blank prize name and the zero seconds bring out the fallbacks: 'the giveaway prize' and 30
 * seconds.
 */
const notice = { winner: 'xX_Robin_Xx', prizeName: ' ', claimSeconds: 0, claimless: false, soleSurvivor: false }

test.each([
  [
    { soleSurvivor: true, claimSeconds: 45, prizeName: 'a mug' },
    'The wheel landed on Robin. Robin won a mug! You have 45 seconds to type anything in chat and claim it.',
    'xX_Robin_Xx was drawn',
    'a mug · 45-second claim window',
  ],
  [
    {},
    'The wheel landed on Robin. Robin won the giveaway prize! You have 30 seconds to type anything in chat and claim it.',
    'xX_Robin_Xx was drawn',
    'the giveaway prize · 30-second claim window',
  ],
  [
    { claimless: true },
    'Robin won the giveaway prize! No claim needed.',
    'xX_Robin_Xx won',
    'the giveaway prize · no claim needed',
  ],
  [
    { claimless: true, soleSurvivor: undefined },
    'Robin is the Sole Survivor and won the giveaway prize! No claim needed.',
    'xX_Robin_Xx won Sole Survivor',
    'the giveaway prize · no claim needed',
  ],
])('a winner with %o is told of', (change, said, title, detail) => {
  expect(winnerWords({ ...notice, ...change }, 'Robin', 5)).toEqual({
    said,
    note: { type: 'giveaway', title, detail, referenceId: 'giveaway:xX_Robin_Xx:5' },
  })
})
