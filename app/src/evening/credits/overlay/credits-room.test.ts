/*
 * Checks which widgets give way to rolling credits, on the page of the credits and on others that
 * share the room. Word passes between pages with a delay, so the results are waited for.
 */
import { expect, test, vi } from 'vitest'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { createCreditsRoom, creditsRoomWidget } from './credits-room.ts'

test('what covers the names leaves both pages while they pass, and an alert stays', async () => {
  const foreground = canvasWith(['chat', 600, 400], ['credits', 700, 400])
  // The goal at 0, 0 is out of the roll's way, while the alert is spared for its kind.
  const alerts = canvasWith(['subathon', 900, 500], ['goal', 0, 0], ['alert', 800, 400], ['wheel', 600, 500])
  const room = createCreditsRoom(foreground, foreground.querySelector('[data-widget=credits]')!, false)
  const other = creditsRoomWidget.create({ canvas: alerts, preview: false } as Stage)
  room(true)
  await vi.waitFor(() => expect(givingWay('underCredits')).toEqual(['chat', 'subathon', 'wheel']))
  room(false)
  await vi.waitFor(() => expect(givingWay('underCredits')).toEqual([]))
  other.dispose()
})

test('the credits of a preview make room in that preview alone', async () => {
  // Each room is made under its own address, which tells the two previews apart.
  const others = ['?view=1', '?view=2', ''].map((search) => {
    history.replaceState(null, '', location.pathname + search)
    const canvas = canvasWith(['poll', 600, 400])
    return { canvas, room: creditsRoomWidget.create({ canvas, preview: search !== '' } as Stage) }
  })
  // Back to the first address, so that the credits belong to the first preview.
  history.replaceState(null, '', `${location.pathname}?view=1`)
  const foreground = canvasWith(['credits', 700, 400])
  createCreditsRoom(foreground, foreground.querySelector('[data-widget=credits]')!, true)(true)
  await vi.waitFor(() => expect(givingWay('underCredits')).toEqual(['poll']))
  // Counted by canvas, since the list above does not say whose poll gave way.
  expect(others.map(({ canvas }) => canvas.querySelectorAll('.underCredits').length)).toEqual([1, 0, 0])
  for (const { room } of others) room.dispose()
})
