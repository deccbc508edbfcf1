import { afterEach, expect, test, vi } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { arcadeWidget } from './arcade-widget.ts'

afterEach(() => vi.useRealTimers())

test('the month’s points make room for the game that stands in their place, and are back after it', () => {
  vi.useFakeTimers()
  const canvas = canvasWith(['monthly', 1400, 100], ['events', 1400, 600])
  const widget = arcadeWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('monthly', 'landscape')]
  widget.update({ widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' } as unknown as StudioState)
  const now = Date.now()
  const arcadeRound = { status: 'open', command: '!drop', closesAt: now + 30_000, serverNow: now }
  widget.show({ events: [], arcadeRound, providerRead: true })
  expect(givingWay('underGame')).toEqual(['monthly'])
  widget.show({ events: [], arcadeRound: null, providerRead: true })
  expect(givingWay('underGame')).toEqual([])
  widget.dispose()
})
