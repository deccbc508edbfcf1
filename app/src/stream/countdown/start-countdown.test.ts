/*
 * Checks what startCountdown and restartCountdown give to save, by merging it into a config and
 * normalizing that as a whole. The first test covers how minutes are rounded and limited, the
 * second when a project that comes on air begins anew and when it is left alone.
 */
import { expect, test } from 'vitest'
import { activateOverlayStudioScene, normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'
import { restartCountdown, startCountdown } from './start-countdown.ts'

const noon = Date.parse('2026-10-17T12:00:00Z')
/**
 * Both clocks agree here; `seconds` counts from noon.
 */
const at = (seconds: number) => ({ now: noon + seconds * 1000, startedAt: noon + seconds * 1000 })

// Text and 0 fall back to the usual 5 minutes. 0.5 is cut to 0 and then raised to 1, -3 is raised
// to 1 as well, and 241 is held at 240, four hours after noon.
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
  const after = normalizeOverlayStudioConfig({ ...before, ...startCountdown(before, minutes, at(0)) })
  const { formatLayouts } = after.scenes.find(({ id }) => id === 'brb')!
  const { landscape, portrait } = formatLayouts
  // Characters 11 to 16 of an ISO time are its hours and minutes, in UTC.
  expect([after, landscape, portrait].map(({ countdownEndsAt }) => countdownEndsAt.slice(11, 16))).toEqual([
    end,
    end,
    end,
  ])
  // Both formats got the end, but only the open one was made to show the countdown.
  expect([landscape, portrait].map(({ countdownEnabled }) => countdownEnabled)).toEqual([true, false])
  expect(after.scenes.filter(({ countdownEndsAt }) => countdownEndsAt)).toHaveLength(1)
})

test('a project that comes on air counts down anew, in both formats, when it is meant to', () => {
  const saved = normalizeOverlayStudioConfig({})
  const wants = { countdownMinutes: 2, countdownStartOnScene: true, countdownEnabled: true }
  const config = normalizeOverlayStudioConfig({ ...saved, ...withLayoutFields(saved, 'brb', 'landscape', wants) })
  // The countdown is enabled in landscape only; one format that shows it is enough for a page of
  // the other to start it.
  const target = { project: 'brb', format: 'portrait' } as const
  const after = normalizeOverlayStudioConfig({ ...config, ...restartCountdown(config, target, at(0), true) })
  const { formatLayouts, ...own } = after.scenes.find(({ id }) => id === 'brb')!
  const ends = [own, formatLayouts.landscape, formatLayouts.portrait].map(({ countdownEndsAt }) => countdownEndsAt)
  expect(ends).toEqual(Array(3).fill('2026-10-17T12:02:00.000Z'))
  expect(after.activeScene).toBe(config.activeScene)
  // A page that is loaded a second time leaves it alone; a scene that is opened again doesn't.
  expect(restartCountdown(after, target, at(2), true)).toBeUndefined()
  expect(restartCountdown(after, target, at(2))).toBeDefined()
  // Two minutes from noon are over after 120 seconds, so at 121 even a first load starts it again.
  expect(restartCountdown(after, target, at(121), true)).toBeDefined()
  // Either switch alone is enough to prevent the start.
  for (const off of [{ countdownStartOnScene: false }, { countdownEnabled: false }]) {
    const other = { ...config, ...withLayoutFields(config, 'brb', 'landscape', off) }
    expect(restartCountdown(other, target, at(0))).toBeUndefined()
  }
  expect(restartCountdown(config, { ...target, project: 'gone' }, at(0))).toBeUndefined()
})
