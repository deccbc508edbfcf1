/*
 * Drives the panel with questions that the test answers by hand, under fake timers, to check when
 * it asks, which answers it drops and what its tiles say. The last test mounts it in a fake
 * window, to see that an expired connection stops it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import type { LiveViewerSnapshot, ViewerReading } from '../viewer-readings.ts'
import { mountLiveViewers } from './index.ts'
import { createLiveViewerPanel } from './viewer-panel.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function open() {
  // Each question stays open until the test calls its answer; without a snapshot it fails.
  const asked: { creatorId: string; answer(snapshot?: LiveViewerSnapshot): Promise<void> }[] = []
  const read = (creatorId: string) =>
    new Promise<LiveViewerSnapshot>((tell, fail) => {
      const answer = async (snapshot?: LiveViewerSnapshot) => {
        if (snapshot) tell(snapshot)
        else fail(new Error('No answer.'))
        // Lets the waiting promise callbacks run, so the panel has merged and drawn the answer
        // before the test goes on.
        await vi.advanceTimersByTimeAsync(0)
      }
      asked.push({ creatorId, answer })
    })
  const panel = createLiveViewerPanel(read, { connections: vi.fn() })
  // Reads only the tiles that aren't hidden, by the label that a screen reader gets.
  const tiles = () =>
    [...panel.root.querySelectorAll<HTMLElement>('.viewerTile:not([hidden])')].map((tile) =>
      tile.getAttribute('aria-label'),
    )
  return { panel, asked, tiles }
}
const twitch = (viewers: number, creatorId = 'ada'): LiveViewerSnapshot => {
  const reading: ViewerReading = { platform: 'twitch', status: 'live', viewers, checkedAt: new Date().toISOString() }
  return { creatorId, readings: [reading] }
}

test('asks every 15 seconds while it is open, one question at a time, and keeps the last count when one fails', async () => {
  const { panel, asked, tiles } = open()
  panel.setContext('ada', ['twitch'])
  expect(asked).toHaveLength(0)
  panel.setActive(true)
  // The first question is still open, so this second call must not start another.
  panel.setContext('ada', ['twitch'])
  await asked[0]!.answer(twitch(120))
  expect(tiles()).toEqual(['Twitch: 120 viewers'])
  // Now the next question is already planned, so the same context again asks nothing; the second
  // one comes only after the 15 seconds.
  panel.setContext('ada', ['twitch'])
  await vi.advanceTimersByTimeAsync(15_000)
  expect(asked).toHaveLength(2)
  await asked[1]!.answer()
  expect(tiles()).toEqual(['Twitch: 120 viewers, last known'])
  expect(panel.root.textContent).toContain('Could not refresh viewer counts.')
  panel.setActive(false)
  // Four periods pass without a question, because closing the panel clears its timer.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveLength(2)
})

test('shows nothing of the creator who was here before', async () => {
  const { panel, asked, tiles } = open()
  panel.setContext('', [])
  expect(panel.root.textContent).toContain('Connect this computer')
  panel.setContext('ada', ['twitch', 'tiktok'])
  expect(panel.root.textContent).not.toContain('Connect this computer')
  panel.setActive(true)
  // Asks for Ben at once, although Ada's question is still open.
  panel.setContext('ben', ['twitch'])
  // Ada's late answer belongs to an earlier generation and is dropped, so Ben's tile still has no
  // count.
  await asked[0]!.answer(twitch(120))
  expect(tiles()).toEqual(['Twitch: viewer count unavailable'])
  await asked[1]!.answer(twitch(3, 'ben'))
  expect(tiles()).toEqual(['Twitch: 3 viewers'])
  panel.setContext('', [])
  expect(panel.root.textContent).toContain('Connect this computer')
})

test('shows TikTok’s count at once when its page tells it', () => {
  const { panel, tiles } = open()
  panel.setContext('ada', ['tiktok'])
  panel.setActive(true)
  const reading: ViewerReading = {
    platform: 'tiktok',
    source: 'direct-tiktok',
    status: 'live',
    displayText: '1.2K',
    checkedAt: new Date().toISOString(),
  }
  // The panel shows Ada, so a reading that belongs to Ben changes nothing.
  panel.pushReading('ben', reading)
  expect(tiles()).toEqual(['TikTok: viewer count unavailable'])
  panel.pushReading('ada', reading)
  expect(tiles()).toEqual(['TikTok: 1.2K viewers'])
})

test('a computer whose connection has expired says so, and asks for nothing', async () => {
  const { shell, push } = openFakeWindow()
  const live = fakeLiveScreen(shell)
  const liveViewers = vi.fn(async (creatorId: string) => twitch(120, creatorId))
  mountLiveViewers(shell, { liveViewers, onViewerReading: () => () => {} }, { live })
  push({ paired: true, creatorId: 'ada', connectedPlatforms: ['twitch'] })
  shell.navigation.openSidebarRoute('live')
  await vi.advanceTimersByTimeAsync(0)
  const card = document.getElementById('liveViewersCard')!
  expect(card.textContent).toContain('120')
  // The lost connection empties the context and clears the timer, so the minute that follows
  // brings no second question.
  push({ paired: false })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(card.textContent).toContain('Connect this computer to view your platform readings.')
  expect(card.querySelector<HTMLElement>('.viewerTiles')!.hidden).toBe(true)
  expect(liveViewers).toHaveBeenCalledOnce()
})
