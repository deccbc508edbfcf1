import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { pollSample, STREAM_POLL } from '../poll-on-stream.ts'
import { pollWidget } from './poll-widget.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the time to vote counts every second, whenever news of the votes come', () => {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = pollWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('poll', 'landscape')]
  const project = { canvasFormat: 'landscape', widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' }
  widget.update(project as unknown as StudioState)
  const modules = [{ id: 'poll', enabled: true, revision: '1', changedAt: null }]
  const endsAt = Date.now() + 8300
  const read = new Set<string | null>()
  for (let passed = 0; passed < 8300; passed += 50) {
    if (passed % 2050 === 0) widget.show({ modules, [STREAM_POLL]: { ...pollSample, endsAt } })
    read.add(canvas.querySelector('.pollTime')!.textContent)
    vi.advanceTimersByTime(50)
  }
  expect([...read]).toEqual(['0:09', '0:08', '0:07', '0:06', '0:05', '0:04', '0:03', '0:02', '0:01'])
  // The result may wait for the chats, and whoever votes meanwhile is too late.
  vi.advanceTimersByTime(1000)
  expect(canvas.querySelector('.pollFoot')!.textContent).toBe('Counting the votes…')
  widget.dispose()
})
