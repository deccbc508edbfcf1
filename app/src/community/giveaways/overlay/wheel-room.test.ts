/*
 * Checks which widgets give way to a giveaway's wheel, by leaving or by narrowing, and that they
 * return once it has gone. Each test puts named widgets on a fake canvas, sets the rectangle of
 * the wheel by hand and switches the box with `show`; a bare `show()` ends the reveal. The result
 * is read from `givingWay` or from the widgets' padding.
 */
import { expect, test, vi } from 'vitest'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createGiveawayBox } from './giveaway-box.ts'
import { wheelRoom } from './wheel-room.ts'

test('a list that the wheel hides for the most part leaves until the wheel has gone, and one that it touches stays', async () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, preview: false } as const
  const other = wheelRoom.widget.create({
    ...stage,
    canvas: canvasWith(['goal', 800, 400], ['chat', 100, 500], ['tavrins', 700, 300]),
  } as Stage)
  const box = createGiveawayBox({ ...stage, canvas: canvasWith(['queue', 900, 60], ['poll', 150, 300]) })
  // The wheel covers 520 to 1400 across and 100 to 980 down, so `chat` at 100 and `poll` at 150
  // stand mostly to its left.
  box.dial.root.getBoundingClientRect = () => new DOMRect(520, 100, 880, 880)
  box.show('wheel')
  // `goal` and `tavrins` are on the other canvas and learn of the wheel from this box, hence the
  // waiting.
  await vi.waitFor(() => expect(givingWay('underWheel')).toEqual(['goal', 'tavrins', 'queue']))
  box.show()
  await vi.waitFor(() => expect(givingWay('underWheel')).toEqual([]))

  // The wheel of an elimination is one of its own.
  box.root.getBoundingClientRect = () => new DOMRect(520, 100, 880, 880)
  box.show('elimination')
  await vi.waitFor(() => expect(givingWay('underWheel')).toHaveLength(3))
  // So low, the panel of any other reveal hides what stands in the middle.
  box.host.getBoundingClientRect = () => new DOMRect(580, 450, 760, 440)
  box.show('panel')
  await vi.waitFor(() => expect(givingWay('underWheel')).toEqual(['goal']))
  box.show()
  await vi.waitFor(() => expect(givingWay('underWheel')).toEqual([]))
  other.dispose()
})

test('viewers can vote and see whose turn it is to play while a giveaway takes entries, and see its draw alone', async () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, preview: false } as const
  const box = createGiveawayBox({
    ...stage,
    canvas: canvasWith(['queue', 900, 60], ['poll', 600, 300], ['goal', 800, 400]),
  })
  box.dial.root.getBoundingClientRect = () => new DOMRect(520, 100, 880, 880)
  box.show('open wheel')
  // `queue` and `poll` lie under the same wheel but stay: while entries are open, being covered
  // isn't enough to make them leave.
  expect(givingWay('underWheel')).toEqual(['goal'])
  box.show('wheel')
  expect(givingWay('underWheel')).toEqual(['queue', 'poll', 'goal'])
  box.show()
})

test('chat that the wheel touches is written beside it', () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, preview: false } as const
  const canvas = canvasWith(['chat', 200, 500], ['events', 1360, 500], ['goal', 200, 700])
  const box = createGiveawayBox({ ...stage, canvas })
  box.dial.root.getBoundingClientRect = () => new DOMRect(504, 100, 952, 880)
  const free = () => [...canvas.querySelectorAll<HTMLElement>('[data-widget]')].map(({ style }) => style.padding)
  box.show('open wheel')
  // The wheel spans 504 to 1456. `events` begins at 1360, so 96 pixels are covered, which is 5% of
  // 1920. `goal` gets no padding, as it isn't among the `narrowed` widgets.
  expect(free()).toEqual(['0px 5.0% 0px 0px', '0px 0px 0px 5.0%', ''])
  box.show()
  expect(free()).toEqual(['', '', ''])
})
