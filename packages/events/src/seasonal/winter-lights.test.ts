/*
 * Pins the colours that vivid gives for bulbs, the flake counts that snowflakes gives for a snow
 * setting, and what installSeasonalScene does when there is no scene to show.
 */
import { expect, test, vi } from 'vitest'
import { installSeasonalScene } from '../seasonal-scene.ts'
import { snowflakes } from './snowfall.ts'
import { vivid } from './string-lights.ts'

test.each([
  ['#a8e7ff', '#1ac0ff'],
  ['#ffe2a1', '#ffb81a'],
  ['#ff0000', '#ff1a1a'],
  ['#808080', '#ffb21f'],
  [undefined, '#2b7bff'],
])('a bulb of the colour %s shines in %s', (colour, full) => {
  expect(vivid(colour, '#2b7bff')).toBe(full)
})

test('more snow is many more flakes', () => {
  // Halfway up gives 231 flakes, a third of the 700 at the top, so the count does not rise in step
  // with the setting.
  expect([0, 10, 50, 80, 100].map(snowflakes)).toEqual([0, 18, 231, 490, 700])
})

test('a design without a scene has none, and ends the one before it', () => {
  const destroy = vi.fn()
  const host = Object.assign(document.createElement('div'), {
    qivSeasonal: { pulse() {}, picture() {}, setOrigin() {}, destroy },
  })
  const options = { level: 'light', motion: true, controls: {} } as const
  expect(installSeasonalScene(host, { ...options, collection: 'neon-pulse' })).toBeNull()
  expect(installSeasonalScene(host, { ...options, collection: 'winter-lights', enabled: false })).toBeNull()
  // The fake stays on the host after destroy, so the second call finds it again and the count is
  // two.
  expect([destroy.mock.calls.length, host.childElementCount]).toEqual([2, 0])
})
