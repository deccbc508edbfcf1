/*
 * Checks which widgets make room while an alert card is up, on the card's own page and on a second
 * page that has only the room widget.
 */
import { expect, test, vi } from 'vitest'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createAlertCard } from './alert-card.ts'
import { alertRoom } from './alert-room.ts'

test('what an alert would cover gives way on both pages until it has gone; sponsors stay, and a timer beside it', async () => {
  const stage = { format: 'landscape', width: 1920, height: 1080, preview: false } as const
  const canvas = canvasWith(['poll', 700, 300], ['chat', 0, 800], ['subathon', 115, 250])
  const others = canvasWith(['goal', 900, 500], ['sponsor', 800, 400])
  const other = alertRoom.widget.create({ ...stage, canvas: others } as Stage)
  const card = createAlertCard({ ...stage, canvas })
  // Set before the card enters, so that its place is known: 500 to 1400 across and 200 to 700
  // down. The sponsor's position falls inside too, yet it stays.
  canvas.lastElementChild!.getBoundingClientRect = () => new DOMRect(500, 200, 900, 500)
  card.enter({ title: 'River followed' } as never, undefined)
  await vi.waitFor(() => expect(givingWay('underAlert')).toEqual(['poll', 'goal']))
  card.remove()
  await vi.waitFor(() => expect(givingWay('underAlert')).toEqual([]))
  other.dispose()
})
