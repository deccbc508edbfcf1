/*
 * Checks how DonorLine paces its requests and when it first has something to show. A stubbed fetch
 * hands out three prepared answers, and the captured feed is read by hand, so no timer drives the
 * polling. Each pass draws, notes the pause and reads; only the third answer counts as read, after
 * which the pause grows from 400 to 10,000 ms.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Feed } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { createStage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { normalizeDonorScroller } from '../../fundraiser/donor-scroller.ts'
import { DonorLine } from './donor-line.ts'

afterEach(() => vi.unstubAllGlobals())

test('donors are asked for until they are known, and then now and then', async () => {
  const answers = [
    { events: [], providerRead: false },
    { status: 'loading', version: 'none', lines: [] },
    { status: 'complete', version: 'all', lines: ['Ada gave $5'] },
  ]
  // Each request uses up one answer, so the loop must read exactly as often as there are answers.
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(answers.shift())))
  const feeds: Feed[] = []
  const line = new DonorLine({
    stage: createStage(new URLSearchParams()),
    redraw() {},
    follow: (feed) => void feeds.push(feed),
  })
  const state = studioState(normalizeOverlayStudioConfig({}), 'live', 'landscape')
  const donorScroller = normalizeDonorScroller({ enabled: true })
  const shown = { ...state, charityGoal: { kind: 'participant', reference: '123', display: { donorScroller } } }
  const drawn: boolean[] = []
  const pauses: number[] = []
  for (const _ of [1, 2, 3]) {
    drawn.push(line.draw(shown))
    // everyMs is a getter, so it is looked up anew in each pass; a copy taken once would never
    // show the change.
    pauses.push(feeds[0]!.everyMs)
    await feeds[0]!.read()
  }
  drawn.push(line.draw(shown))
  expect(drawn).toEqual([false, false, false, true])
  expect([...new Set(pauses)]).toEqual([400])
  expect(feeds[0]!.everyMs).toBe(10_000)
})
