import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { BroadcastLiveStateEvent } from '../../live/bridge.ts'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { followLive } from './follow-live.ts'
import { readyStatus } from './ready-status.ts'

function follow(live = false) {
  const { shell, push } = openFakeWindow()
  const now = readyStatus()
  now.live = { ...now.live, live, phase: live ? 'live' : 'idle' }
  const request = vi.fn(async (..._asked: unknown[]) => {})
  let tell = (_event: BroadcastLiveStateEvent) => {}
  const bridge = {
    broadcastOutputStatus: async () => now,
    onBroadcastLiveState(listener: typeof tell) {
      tell = listener
    },
  }
  const stream = { transition: { request } as never }
  const news = followLive(shell, bridge, { stream, openStudio() {}, changed() {} })
  push({ paired: true, creatorId: 'nina' })
  const event = (phase: BroadcastLivePhase, creatorId = 'nina') =>
    tell({
      creatorId,
      sessionId: 'session',
      lifecycleId: 'life',
      attempt: 1,
      phase,
      live: phase === 'live',
      ended: phase === 'idle' || phase === 'failed',
    })
  const asked = () => request.mock.calls.map(([creator, wanted]) => [creator, wanted])
  /** What becomes of each output while the stream is live. */
  const outputs = (phases: Record<string, BroadcastLivePhase>) => {
    const rows = Object.entries(phases).map(([name, phase]) => ({ name, phase }) as BroadcastLiveOutputState)
    now.live = { ...now.live, live: true, phase: 'live', outputs: rows }
    event('live')
  }
  return { news, event, asked, outputs }
}

test('the evening begins once the stream is live, and ends with it', () => {
  const { news, event, asked } = follow()
  event('starting')
  expect([asked(), news.root.hidden]).toEqual([[], false])
  event('live')
  event('stopping')
  event('idle')
  expect([asked(), news.root.hidden]).toEqual([
    [
      ['nina', true],
      ['nina', false],
    ],
    true,
  ])
})

test('only a stream that the creator hasn’t ended has stopped by itself', () => {
  const { news, event } = follow()
  for (const phase of ['starting', 'live', 'stopping', 'failed'] as const) event(phase)
  expect(news.trouble).toBe('')
  for (const phase of ['starting', 'live', 'failed'] as const) event(phase)
  expect(news.trouble).toContain('stopped by itself')
})

test('the header sends nobody to the studio who is there, and forgets what they have seen', () => {
  const { news, event } = follow()
  event('live')
  event('failed')
  expect(news.trouble).toBe('Your stream has stopped by itself. Open Broadcast Studio to see why.')
  news.setInStudio(true)
  expect(news.trouble).toBe('')
  event('starting')
  event('failed')
  expect(news.trouble).toBe('Your stream didn’t start.')
  news.setInStudio(false)
  expect(news.trouble).toBe('')
})

test('a platform that is lost while the others go on is told once, wherever the creator is', async () => {
  const { news, outputs } = follow()
  outputs({ Twitch: 'live', Kick: 'live' })
  outputs({ Twitch: 'live', Kick: 'failed' })
  await vi.waitFor(() => expect(news.trouble).toBe('Your stream doesn’t reach Kick. Open Broadcast Studio to see why.'))
  news.setInStudio(true)
  news.setInStudio(false)
  outputs({ Twitch: 'live', Kick: 'failed' })
  await new Promise((later) => setTimeout(later))
  expect(news.trouble).toBe('')
  outputs({ Twitch: 'failed', Kick: 'failed', YouTube: 'live' })
  await vi.waitFor(() => expect(news.trouble).toContain('doesn’t reach Twitch or Kick.'))
})

test('a start that fails ends no session, and another creator’s stream is none of this one’s', () => {
  const { news, event, asked } = follow()
  event('starting')
  event('failed')
  expect(news.trouble).toContain('didn’t start')
  event('live', 'omar')
  expect(asked()).toEqual([])
})

test('a window that was loaded anew while it was live ends the session with the stream', async () => {
  const { news, event, asked } = follow(true)
  await vi.waitFor(() => expect(news.root.hidden).toBe(false))
  event('failed')
  expect([asked(), news.trouble]).toEqual([[['nina', false]], expect.stringContaining('stopped by itself')])
})
