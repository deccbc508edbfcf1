/*
 * Runs the countdown widget on fake timers and reads the figures it draws. The computer's clock is
 * moved in the middle of a countdown, which must go on evenly, and then a second countdown is
 * started.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import type { StudioState } from '../../overlay-widgets/studio-state.ts'
import { countdownWidget } from './countdown-widget.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the countdown goes on when the computer sets its clock, and the next one begins by the new clock', () => {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = countdownWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('countdown', 'landscape')]
  const minutesFromNow = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
  const start = (minutes: number) =>
    widget.update({
      widgets,
      hiddenWidgetIds: [],
      accentColor: '#8b3dff',
      countdownEnabled: true,
      countdownEndsAt: minutesFromNow(minutes),
    } as unknown as StudioState)
  widget.show({ modules: [{ id: 'countdown', enabled: true, revision: '1', changedAt: null }] })
  const reads = () => canvas.querySelector('.countdownTime')?.textContent

  start(30)
  expect(reads()).toBe('30:00')
  for (const [hours, left] of [
    [1, '29:59'],
    [-1, '29:58'],
  ] as const) {
    // Moves Date but not performance.now(), on which countdownNow relies once it knows the end.
    vi.setSystemTime(Date.now() + hours * 3_600_000)
    // Slightly over a second, so the redraw timer has fired: 30:00 less 1.01 seconds is 29:58.99,
    // shown as 29:59.
    vi.advanceTimersByTime(1010)
    expect(reads()).toBe(left)
  }
  // A different end makes countdownNow read the computer's clock again.
  start(5)
  expect(reads()).toBe('05:00')
  widget.dispose()
})
