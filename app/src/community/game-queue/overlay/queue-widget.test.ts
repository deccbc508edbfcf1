import { expect, test } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { queueWidget } from './queue-widget.ts'

test('whoever plays takes the room of those who wait, so that the queue grows over nothing', () => {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = queueWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('queue', 'landscape')]
  widget.update({ widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' } as unknown as StudioState)
  const modules = [{ id: 'queue', enabled: true, revision: '1', changedAt: null }]
  const players = (count: number) =>
    Array.from({ length: count }, (_, index) => ({
      name: `Viewer ${index + 1}`,
      platform: 'twitch',
      position: index + 1,
    }))
  const waitingBeside = (playing: number) => {
    const queue = { ...queueSample, count: 9, called: players(playing), waiting: players(5) }
    widget.show({ modules, [STREAM_QUEUE]: queue })
    return [canvas.querySelectorAll('.queueWaiting > li').length, canvas.querySelector('.queueFoot')!.textContent]
  }
  expect(waitingBeside(0)).toEqual([5, 'Type !join to join · 4 more waiting'])
  expect(waitingBeside(1)).toEqual([3, 'Type !join to join · 6 more waiting'])
  // A party of five stands side by side.
  expect(waitingBeside(5)).toEqual([1, 'Type !join to join · 8 more waiting'])
  widget.dispose()
})
