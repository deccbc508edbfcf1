/*
 * Runs the real queue widget on a bare canvas and counts the names it draws for parties of
 * different sizes. The helper gives it a placement first, then a queue for each party size, and
 * the tests read the result from the document. Both tests check the same sum: rows taken by the
 * party and its heading are taken from those who wait.
 */
import { expect, test } from 'vitest'
import {
  canvasSizes,
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { queueSample, STREAM_QUEUE } from '../queue-on-stream.ts'
import { queueWidget } from './queue-widget.ts'

function openQueue(format: OverlayStudioCanvasFormat) {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = queueWidget.create({ format, ...canvasSizes[format], canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('queue', format)]
  widget.update({ widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' } as unknown as StudioState)
  const modules = [{ id: 'queue', enabled: true, revision: '1', changedAt: null }]
  const players = (count: number) =>
    Array.from({ length: count }, (_, index) => ({
      name: `Viewer ${index + 1}`,
      platform: 'twitch',
      position: index + 1,
    }))
  const play = (playing: number) => {
    // Five waiting players are always handed over and the count stays at 9, so each name the
    // widget cuts must turn up in the foot.
    const queue = { ...queueSample, count: 9, called: players(playing), waiting: players(5) }
    widget.show({ modules, [STREAM_QUEUE]: queue })
  }
  return { canvas, widget, play }
}

test('whoever plays takes the room of those who wait, so that the queue grows over nothing', () => {
  const { canvas, widget, play } = openQueue('landscape')
  const waitingBeside = (playing: number) => {
    play(playing)
    return [canvas.querySelectorAll('.queueWaiting > li').length, canvas.querySelector('.queueFoot')!.textContent]
  }
  // With nobody playing all five names fit, which leaves 9 - 5 = 4. One player costs a row and the
  // heading another: 5 - 1 - 1 = 3 names, 6 more.
  expect(waitingBeside(0)).toEqual([5, 'Type !join to join · 4 more waiting'])
  expect(waitingBeside(1)).toEqual([3, 'Type !join to join · 6 more waiting'])
  // A party of five stands side by side.
  expect(waitingBeside(5)).toEqual([1, 'Type !join to join · 8 more waiting'])
  widget.dispose()
})

// Landscape puts four players into 2 rows, so 5 - 1 - 2 = 2 names wait below. Portrait keeps four
// in one column, and 4 - 1 - 4 falls below zero and is held at 0. Five take 3 rows there, which
// leaves 4 - 1 - 3 = 0.
test.each([
  ['landscape', 4, true, 2],
  ['portrait', 4, false, 0],
  ['portrait', 5, true, 0],
] as const)('in %s, a party of %i stands side by side: %s', (format, playing, sideBySide, waiting) => {
  const { canvas, widget, play } = openQueue(format)
  play(playing)
  expect(canvas.querySelector('.queueParty') !== null).toBe(sideBySide)
  expect(canvas.querySelectorAll('.queueWaiting > li')).toHaveLength(waiting)
  widget.dispose()
})
