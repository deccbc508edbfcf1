import { expect, test, vi } from 'vitest'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createAlertCard } from './alert-card.ts'
import { alertRoom } from './alert-room.ts'

function canvasWith(...widgets: readonly [widget: string, top: number][]): HTMLElement {
  const canvas = document.createElement('main')
  canvas.getBoundingClientRect = () => new DOMRect(0, 0, 1080, 1920)
  for (const [widget, top] of widgets) {
    const box = document.createElement('div')
    box.dataset.widget = widget
    box.getBoundingClientRect = () => new DOMRect(0, top, 500, 200)
    canvas.append(box)
  }
  document.body.append(canvas)
  return canvas
}

test('what an alert would cover gives way on both pages until it has gone, and sponsors stay', async () => {
  const stage = { format: 'portrait', width: 1080, height: 1920, preview: false } as const
  const canvas = canvasWith(['poll', 300], ['chat', 1500])
  const other = alertRoom.widget.create({ ...stage, canvas: canvasWith(['goal', 500], ['sponsor', 400]) } as Stage)
  const card = createAlertCard({ ...stage, canvas })
  canvas.lastElementChild!.getBoundingClientRect = () => new DOMRect(60, 200, 950, 500)
  const gaveWay = () => [...document.querySelectorAll<HTMLElement>('.underAlert')].map(({ dataset }) => dataset.widget)
  card.enter({ title: 'River followed' } as never, undefined)
  await vi.waitFor(() => expect(gaveWay()).toEqual(['poll', 'goal']))
  card.remove()
  await vi.waitFor(() => expect(gaveWay()).toEqual([]))
  other.dispose()
})
