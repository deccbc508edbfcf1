/*
 * Draws the widget on a bare page with fake timers and feeds it the two kinds of answers it tells
 * apart: those without `events`, which bring modules and host, and those with `events`, which
 * bring standings, notices and revisions. `openPage` sends the first kind at once, because no game
 * is taken before the host is known. Games enter through `keeps`, and the tests then read the text
 * of the canvas.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MODULE_IDS } from '../../../base/core/service-contract.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { monthlyWidget } from './monthly-widget.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // Requests get an empty answer, so nothing leaves the test.
  vi.stubGlobal('fetch', async () => new Response())
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const wheel = {
  id: 1,
  platform: 'QIV Control',
  eventType: 'Points Wheel',
  title: 'The bonus wheel stopped',
  rewardGame: { kind: 'wheel', labels: ['10', 'Double points'], selectedIndex: 1 },
}
const standings = { month: '2026-12', rows: [{ viewer: 'Robin', platform: 'Twitch', rank: 1, score: 4200 }] }

function openPage(pointGameHost: string, hiddenWidgetIds: string[] = []) {
  const canvas = document.createElement('main')
  document.body.replaceChildren(canvas)
  const widget = monthlyWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
  const widgets = [defaultOverlayWidgetPlacement('monthly', 'landscape')]
  widget.update({ widgets, hiddenWidgetIds, accentColor: '#8b3dff' } as unknown as StudioState)
  widget.show({ modules, pointGameHost })
  return { widget, said: () => canvas.textContent }
}

test('a wheel turns among the standings that the same answer brings, and then leaves', () => {
  const { widget, said } = openPage('monthly')
  widget.show({ standings, events: [wheel], pointGameNotices: [], providerRead: true })
  expect(widget.keeps!(wheel)).toBe(true)
  expect(said()).toContain('Double points')
  expect(said()).toContain('December · best viewers1Robin4,200')
  // Tests of the creator's bring no standings.
  widget.show({ events: [], pointGameNotices: [], providerRead: false })
  // A game stays for 7000 ms. The board outlasts it, since an answer without `providerRead: true`
  // leaves the ranking alone.
  vi.advanceTimersByTime(7000)
  expect(said()).not.toContain('Double points')
  expect(said()).toContain('Robin')
})

test.each([
  ['monthly', wheel, true],
  ['none', wheel, true],
  ['alert', wheel, false],
  ['monthly', { ...wheel, eventType: 'Mystery Card' }, false],
])('with the host "%s" the alerts miss what is played or refused here', (host, event, kept) => {
  const { widget, said } = openPage(host)
  // True means that the event is taken here: played at 'monthly', only refused at 'none'.
  expect(widget.keeps!(event)).toBe(kept)
  expect(said()?.includes('Double points')).toBe(kept && host === 'monthly')
})

test('while the standings are hidden, the wheel turns nowhere', () => {
  const { widget, said } = openPage('none', ['monthly'])
  expect([widget.keeps!(wheel), said()]).toEqual([true, ''])
})

test('a game that waits goes with the viewer who was banned', () => {
  const { widget, said } = openPage('monthly')
  const game = (alertAuditId: string, title: string) => ({ ...wheel, alertAuditId, title })
  for (const event of [game('a', 'Ada’s wheel'), game('b', 'Troll’s wheel')]) widget.keeps!(event)
  // Ada's game is on show and the other waits behind it. The revision no longer reads as a game,
  // so nothing follows when Ada's time is up.
  widget.show({ events: [], revised: [{ alertAuditId: 'b', gone: true }], providerRead: true })
  expect(said()).toContain('Ada’s wheel')
  vi.advanceTimersByTime(7000)
  expect(said()).not.toContain('wheel')
})

test('a notice is read once', () => {
  const { widget, said } = openPage('monthly')
  const show = () =>
    widget.show({ events: [], pointGameNotices: [{ id: 'a', message: 'Sam can drop again in 3 minutes.' }] })
  show()
  expect(said()).toContain('3 minutes')
  // The notice leaves after 5000 ms, and the same id in the next answer is already known.
  vi.advanceTimersByTime(6000)
  show()
  expect(said()).not.toContain('3 minutes')
})
