import { expect, test } from 'vitest'
import { type Bounds, compactWindowController } from './compact-window.ts'

/** A window that does what it is told, and remembers it. */
function resizable(bounds: Bounds, maximized = false) {
  const told: unknown[] = []
  const state = { bounds, maximized, minimum: [760, 680] }
  return {
    told,
    getNormalBounds: () => state.bounds,
    isMaximized: () => state.maximized,
    getMinimumSize: () => state.minimum,
    maximize() {
      state.maximized = true
      told.push('maximize')
    },
    unmaximize() {
      state.maximized = false
      told.push('unmaximize')
    },
    setMinimumSize(width: number, height: number) {
      state.minimum = [width, height]
      told.push(`at least ${width} × ${height}`)
    },
    setBounds(next: Bounds) {
      state.bounds = next
      told.push(next)
    },
  }
}

test('becomes a column and returns to what it was, once each', () => {
  const window = resizable({ x: 1500, y: 100, width: 1180, height: 860 }, true)
  const workArea = { x: 0, y: 0, width: 1920, height: 1080 }
  const setCompact = compactWindowController()
  setCompact(window, false, workArea)
  setCompact(window, true, workArea)
  setCompact(window, true, workArea)
  setCompact(window, false, workArea)
  setCompact(window, false, workArea)
  expect(window.told).toEqual([
    'unmaximize',
    'at least 420 × 540',
    { x: 1400, y: 0, width: 520, height: 1080 },
    'at least 760 × 680',
    { x: 1500, y: 100, width: 1180, height: 860 },
    'maximize',
  ])
})

test.each([
  [
    'a display to the left',
    { x: -800, y: 0, width: 800, height: 600 },
    { x: -800, y: 0, width: 520, height: 600 },
    'at least 420 × 540',
  ],
  [
    'a very small display',
    { x: 0, y: 20, width: 400, height: 500 },
    { x: 0, y: 20, width: 400, height: 500 },
    'at least 400 × 500',
  ],
])('fits %s', (_name, workArea, expected, minimum) => {
  const window = resizable({ x: -1200, y: 40, width: 1180, height: 860 })
  compactWindowController()(window, true, workArea)
  expect(window.told).toEqual([minimum, expected])
})
