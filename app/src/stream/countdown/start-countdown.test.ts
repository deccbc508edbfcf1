import { expect, test } from 'vitest'
import { activateOverlayStudioScene, normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { startCountdown } from './start-countdown.ts'

const now = Date.parse('2026-10-17T12:00:00Z')

test.each([
  [2, '12:02'],
  ['abc', '12:05'],
  [0, '12:05'],
  [0.5, '12:01'],
  [-3, '12:01'],
  [2.9, '12:02'],
  [241, '16:00'],
])('a countdown of %s minutes ends at %s', (minutes, end) => {
  const before = activateOverlayStudioScene({}, 'brb')
  const after = normalizeOverlayStudioConfig({ ...before, ...startCountdown(before, minutes, now) })
  const { formatLayouts } = after.scenes.find(({ id }) => id === 'brb')!
  const { landscape, portrait } = formatLayouts
  expect([after, landscape, portrait].map(({ countdownEndsAt }) => countdownEndsAt.slice(11, 16))).toEqual([
    end,
    end,
    end,
  ])
  expect([landscape, portrait].map(({ countdownEnabled }) => countdownEnabled)).toEqual([true, false])
  expect(after.scenes.filter(({ countdownEndsAt }) => countdownEndsAt)).toHaveLength(1)
})
