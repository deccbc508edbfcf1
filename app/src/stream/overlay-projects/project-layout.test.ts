import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from './overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from './project-layout.ts'

test('a change of one layout leaves the other one and the other projects alone', () => {
  const start = normalizeOverlayStudioConfig({})
  const changed = { ...start, ...withLayoutFields(start, 'brb', 'portrait', { theme: 'neon', countdownMinutes: 7 }) }
  const saved = normalizeOverlayStudioConfig(JSON.parse(JSON.stringify(changed)))
  expect(projectLayout(saved, 'brb', 'portrait')).toMatchObject({ theme: 'neon', countdownMinutes: 7 })
  // A countdown is the whole project's.
  expect(projectLayout(saved, 'brb', 'landscape')).toMatchObject({ theme: 'qiv-purple', countdownMinutes: 7 })
  expect(projectLayout(saved, 'live', 'portrait')).toEqual(projectLayout(start, 'live', 'portrait'))
})

test('a countdown that is stopped stays stopped in both formats', () => {
  const run = { countdownStartedAt: '2030-01-01T00:00:00Z', countdownEndsAt: '2030-01-01T00:05:00Z' }
  const start = normalizeOverlayStudioConfig({ scenes: [{ id: 'live', ...run }] })
  const stop = { countdownStartedAt: undefined, countdownEndsAt: '' }
  const saved = normalizeOverlayStudioConfig({ ...start, ...withLayoutFields(start, 'live', 'portrait', stop) })
  expect(projectLayout(saved, 'live', 'landscape').countdownEndsAt).toBe('')
})
