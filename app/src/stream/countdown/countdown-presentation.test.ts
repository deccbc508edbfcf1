/*
 * Holds a table of countdowns against one fixed moment, so the real clock plays no part. A row
 * gives end, start, the feature's switch, whether it is a preview, and the text expected, or
 * undefined where nothing may show.
 */
import { expect, test } from 'vitest'
import { countdownPresentation } from './countdown-presentation.ts'

const now = Date.parse('2026-10-17T12:00:00Z')
const at = (seconds: number) => new Date(now + seconds * 1000).toISOString()
const on = { enabled: true, changedAt: null }

test.each([
  ['runs', at(1), at(-60), on, false, '00:01'],
  ['runs for hours', at(14_400), at(0), on, false, '240:00'],
  ['has ended', at(0), at(-60), on, false, undefined],
  ['never ran', '', '', on, false, undefined],
  ['is switched off', at(9), at(-60), { ...on, enabled: false }, false, undefined],
  ['began as its feature was switched', at(9), at(-60), { ...on, changedAt: at(-60) }, false, undefined],
  ['began after that', at(9), at(-60), { ...on, changedAt: at(-61) }, false, '00:09'],
  ['is a sample', '', '', undefined, true, '05:00'],
])('a countdown that %s', (_, countdownEndsAt, countdownStartedAt, module, preview, text) => {
  const countdown = { countdownEnabled: true, countdownEndsAt, countdownStartedAt }
  const { visible, text: said } = countdownPresentation(countdown, module, preview, now)
  // A hidden countdown still has a text, such as "00:00", so the text counts only when it is
  // visible.
  expect(visible ? said : undefined).toBe(text)
  // The layout's own switch outranks the rest: even the sample disappears.
  expect(countdownPresentation({ ...countdown, countdownEnabled: false }, module, preview, now).visible).toBe(false)
})
