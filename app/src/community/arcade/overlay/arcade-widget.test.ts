/*
 * Puts the arcade widget on a fake canvas and feeds it what the overlay would: first `update` with
 * the studio's state, then `show` with each answer. `update` only stores the state, so it has to
 * come first, or `show` would find no place to draw in. The tests then read the page itself, its
 * text, hidden places and classes.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { canvasWith, givingWay } from '../../../stream/overlay-widgets/overlay/fake-canvas.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { arcadeWidget } from './arcade-widget.ts'

afterEach(() => {
  vi.useRealTimers()
  document.body.replaceChildren()
})

test('who was banned while a result waits isn’t named in it', () => {
  const canvas = canvasWith(['monthly', 1400, 100])
  const widget = arcadeWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  // The month's points are the only widget in the state, so the game takes their place.
  const widgets = [defaultOverlayWidgetPlacement('monthly', 'landscape')]
  widget.update({ widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' } as unknown as StudioState)
  const result = (alertAuditId: string, ...names: string[]) => {
    const placements = names.map((name, place) => ({ place: place + 1, name }))
    return { alertAuditId, arcadeGame: { title: 'Crowd race', placements } }
  }
  // `\s` also matches the no-break space that the widget puts into names to keep them on one line.
  const names = () => canvas.textContent.match(/Ada|Troll|A\sviewer/g) ?? []
  widget.show({ events: [result('one', 'Troll', 'Ada')], revised: [], providerRead: true })
  expect(names()).toEqual(['Troll', 'Ada'])
  // The result is already on the stage here. Revisions are applied before the next drawing, so the
  // new name replaces the old one without a second event.
  widget.show({ events: [], revised: [result('one', 'A viewer', 'Ada')], providerRead: true })
  expect(names()).toEqual(['A\u00a0viewer', 'Ada'])
  widget.show({ events: [], revised: [{ alertAuditId: 'one', gone: true }], providerRead: true })
  expect(canvas.querySelector('.arcadePlace')).toHaveProperty('hidden', true)
  widget.dispose()
})

test('the month’s points make room for the game that stands in their place, and are back after it', () => {
  vi.useFakeTimers()
  const canvas = canvasWith(['monthly', 1400, 100], ['events', 1400, 600])
  const widget = arcadeWidget.create({ format: 'landscape', width: 1920, height: 1080, canvas, preview: false })
  const widgets = [defaultOverlayWidgetPlacement('monthly', 'landscape')]
  widget.update({ widgets, hiddenWidgetIds: [], accentColor: '#8b3dff' } as unknown as StudioState)
  // Read after the timers are faked, and used for both moments below, so the two clocks agree and
  // the round has its full 30 seconds.
  const now = Date.now()
  const arcadeRound = { status: 'open', command: '!drop', closesAt: now + 30_000, serverNow: now }
  widget.show({ events: [], arcadeRound, providerRead: true })
  expect(givingWay('underGame')).toEqual(['monthly'])
  widget.show({ events: [], arcadeRound: null, providerRead: true })
  expect(givingWay('underGame')).toEqual([])
  widget.dispose()
})
