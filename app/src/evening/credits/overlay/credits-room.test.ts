import { expect, test, vi } from 'vitest'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createCreditsRoom, creditsRoomWidget } from './credits-room.ts'

function boxAt(widget: string, left: number, top: number): HTMLElement {
  const box = document.createElement('div')
  box.dataset.widget = widget
  box.getBoundingClientRect = () => new DOMRect(left, top, 400, 200)
  return box
}

function canvasWith(...boxes: HTMLElement[]): HTMLElement {
  const canvas = document.createElement('main')
  canvas.getBoundingClientRect = () => new DOMRect(0, 0, 1920, 1080)
  canvas.append(...boxes)
  document.body.append(canvas)
  return canvas
}

test('what covers the names leaves both pages while they pass, and an alert stays', async () => {
  const credits = boxAt('credits', 700, 400)
  const [chat, timer, goal, alert] = [
    boxAt('chat', 600, 400),
    boxAt('subathon', 900, 500),
    boxAt('goal', 0, 0),
    boxAt('alert', 800, 400),
  ]
  const room = createCreditsRoom(canvasWith(chat, credits), credits, false)
  const other = creditsRoomWidget.create({ canvas: canvasWith(timer, goal, alert), preview: false } as Stage)
  const left = () => [chat, timer, goal, alert].filter((box) => box.classList.contains('underCredits'))
  room(true)
  await vi.waitFor(() => expect(left()).toEqual([chat, timer]))
  room(false)
  await vi.waitFor(() => expect(left()).toEqual([]))
  other.dispose()
})
