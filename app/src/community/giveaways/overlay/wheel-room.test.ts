import { expect, test, vi } from 'vitest'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createGiveawayBox } from './giveaway-box.ts'
import { wheelRoom } from './wheel-room.ts'

function canvasWith(...widgets: readonly [widget: string, left: number, top: number][]): HTMLElement {
  const canvas = document.createElement('main')
  canvas.getBoundingClientRect = () => new DOMRect(0, 0, 1920, 1080)
  for (const [widget, left, top] of widgets) {
    const box = document.createElement('div')
    box.dataset.widget = widget
    box.getBoundingClientRect = () => new DOMRect(left, top, 400, 200)
    canvas.append(box)
  }
  document.body.append(canvas)
  return canvas
}

test('a list that the wheel hides for the most part leaves until the wheel has gone, and one that it touches stays', async () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, preview: false } as const
  const other = wheelRoom.widget.create({
    ...stage,
    canvas: canvasWith(['goal', 800, 400], ['chat', 100, 500]),
  } as Stage)
  const box = createGiveawayBox({ ...stage, canvas: canvasWith(['queue', 900, 60], ['poll', 150, 300]) })
  box.dial.root.getBoundingClientRect = () => new DOMRect(520, 100, 880, 880)
  const left = () => [...document.querySelectorAll<HTMLElement>('.underWheel')].map(({ dataset }) => dataset.widget)
  box.showWheel(true)
  await vi.waitFor(() => expect(left()).toEqual(['goal', 'queue']))
  box.showWheel(false)
  await vi.waitFor(() => expect(left()).toEqual([]))
  other.dispose()
})
