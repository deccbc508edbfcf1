/*
 * Changes the winner's name in the middle of a draw and checks what viewers and alerts notice of
 * it. The feeds are read by hand and the fake clock is moved between reads, so each step works
 * with the page and claim that were set just before. The log of alert interruptions must gain no
 * second start from the new name, and the canvas must show that name until the claim is taken.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { createStage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { LIVE_MODULES, studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { onAlertInterrupted } from '../../../support/alerts/overlay/alert-interruptions.ts'
import { giveawayWidget } from './giveaway-widget.ts'

beforeEach(() => {
  vi.useFakeTimers()
  // The reveal panel goes through this list when a reveal completes or is cancelled; an empty one
  // leaves it nothing to freeze.
  Element.prototype.getAnimations = () => []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['while the draw goes on', 2000, []],
  ['while the winner claims', 15_000, ['begins again']],
])('a name that changes %s breaks off no alert, and the claim still ends the draw', async (_, passed, before) => {
  let page: object = {}
  let claim: object = {}
  // Both variables are looked up at each request, so assigning one changes what the next read
  // gets.
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(address.startsWith('/wheel-events') ? page : address === '/claim-state' ? claim : {}),
  )
  const stage = createStage(new URLSearchParams())
  const widget = giveawayWidget.create(stage)
  onTestFinished(() => widget.dispose())
  widget.update({
    ...studioState(normalizeOverlayStudioConfig({}), 'live', 'landscape'),
    widgets: [defaultOverlayWidgetPlacement('wheel', 'landscape')],
  })
  // Nothing plays until the widget has both the state from `update` and the modules from here.
  widget.show({ [LIVE_MODULES]: [{ id: 'giveaways', enabled: true }] })
  const alerts: string[] = []
  const player = onAlertInterrupted(() => {
    alerts.push('gives way')
    return () => alerts.push('begins again')
  })
  onTestFinished(player.end)
  const read = async () => {
    for (const feed of widget.feeds!) await feed.read()
  }

  const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString()
  const times = { claimOpensAt: at(6), claimDeadline: at(66) }
  const open = { winner: 'A viewer', opensAt: times.claimOpensAt, deadline: times.claimDeadline }
  const draw = { showSeed: 'a', createdAt: Date.now(), spinDurationSeconds: 6, revealStyle: 'simple', ...times }
  page = { events: [{ ...draw, id: 1, entrants: ['Ada', 'Ben'], winner: 'Ada' }], nextAfter: 1, hiddenThrough: 0 }
  await read()
  await vi.advanceTimersByTimeAsync(passed)
  expect(alerts).toEqual(['gives way', ...before])

  const names = { entrants: ['A viewer', 'A viewer'], winner: 'A viewer' }
  page = { events: [{ ...draw, id: 2, ...names }], nextAfter: 2, hiddenThrough: 1 }
  claim = open
  await read()
  // The clock now stands at 17 s or 30 s, past the reveal at 6 s and before the deadline at 66 s,
  // so both cases must give the same log.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(alerts).toEqual(['gives way', 'begins again'])
  expect(stage.canvas.querySelector('.revealName')!.textContent).toBe('A viewer')

  // Draw 2 isn't hidden, and by the lifecycle's times it would stay until 72 s, so the claimed
  // status has to end it.
  page = { events: [], nextAfter: 2, hiddenThrough: 1 }
  claim = { ...open, status: 'claimed' }
  await read()
  await vi.advanceTimersByTimeAsync(1000)
  expect(stage.canvas.querySelector('.revealName')).toBeNull()
})
