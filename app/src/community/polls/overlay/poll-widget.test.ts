import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { pollSample, STREAM_POLL } from '../poll-on-stream.ts'
import { pollWidget } from './poll-widget.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const project = {
  canvasFormat: 'landscape',
  widgets: [defaultOverlayWidgetPlacement('poll', 'landscape')],
  hiddenWidgetIds: [],
  accentColor: '#8b3dff',
} as unknown as StudioState
const modules = [{ id: 'poll', enabled: true, revision: '1', changedAt: null }]

test('the time to vote counts every second, whenever news of the votes come', () => {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = pollWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  widget.update(project)
  // The 8.3 seconds round up to 0:09, and news comes every 2050 ms, out of step with the full
  // seconds. A countdown that moved only with the news would skip figures.
  const endsAt = Date.now() + 8300
  const read = new Set<string | null>()
  for (let passed = 0; passed < 8300; passed += 50) {
    if (passed % 2050 === 0) widget.show({ modules, [STREAM_POLL]: { ...pollSample, endsAt } })
    read.add(canvas.querySelector('.pollTime')!.textContent)
    vi.advanceTimersByTime(50)
  }
  // A `Set` keeps the order of first appearance, so this also proves that no figure came out of
  // turn.
  expect([...read]).toEqual(['0:09', '0:08', '0:07', '0:06', '0:05', '0:04', '0:03', '0:02', '0:01'])
  // The result may wait for the chats, and whoever votes meanwhile is too late.
  vi.advanceTimersByTime(1000)
  expect(canvas.querySelector('.pollFoot')!.textContent).toBe('Counting the votes…')
  widget.dispose()
})

test('what the vote hides for the most part leaves until the vote has gone, and whoever pays stays', async () => {
  const canvas = canvasWith(['queue', 900, 90], ['subathon', 800, 90], ['sponsor', 900, 90], ['goal', 100, 90])
  const widget = pollWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  // The vote's box is set by hand and spans 790 to 1290 across. The sponsor has the same numbers
  // as the queue, so it stays for what it is, not for where it stands.
  canvas.querySelector('.poll')!.getBoundingClientRect = () => new DOMRect(790, 80, 500, 310)
  widget.update(project)
  const vote = { modules, [STREAM_POLL]: { ...pollSample, endsAt: Date.now() + 60_000 } }
  widget.show(vote)
  // The neighbours are looked at a microtask later, so the test lets one pass before it asks.
  await Promise.resolve()
  expect(givingWay('underVote')).toEqual(['queue', 'subathon'])
  // The app has gone, and its vote with it.
  widget.lost()
  await Promise.resolve()
  expect(givingWay('underVote')).toEqual([])
  widget.show(vote)
  await Promise.resolve()
  widget.show({ modules })
  await Promise.resolve()
  expect(givingWay('underVote')).toEqual([])
  widget.dispose()
})
