/*
 * Runs followLive against a fake window shell and a small bridge, and checks what it tells the
 * header, the session and the overlay widgets. follow() keeps one status object that the bridge
 * hands out; become() first writes a phase and its outputs there and then sends the live event,
 * while event() sends the event alone. Since followLive reads the status asynchronously, checks of
 * the header's words after a failure wait for them.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastLiveStateEvent } from '../../live/bridge.ts'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { followLive } from './follow-live.ts'
import { readyStatus } from './ready-status.ts'

const onAir = { projects: {} as OverlayStudioConfig, formats: ['landscape'] } as const

/**
 * With live set, the status is live from the beginning and no event says so, as after a reload in
 * mid-stream. The session storage is cleared first, so that nothing from an earlier test is found
 * there.
 */
function follow(live = false) {
  sessionStorage.clear()
  const { shell, push } = openFakeWindow()
  const now = readyStatus()
  now.live = { ...now.live, live, liveSince: live ? 0 : null, phase: live ? 'live' : 'idle' }
  const request = vi.fn()
  let tell = (_event: BroadcastLiveStateEvent) => {}
  const bridge = {
    broadcastOutputStatus: async () => now,
    broadcastOnAir: async () => onAir,
    onBroadcastLiveState(listener: typeof tell) {
      tell = listener
    },
  }
  const stream = { followBroadcast: request }
  const setOnAir = vi.fn()
  const news = followLive(shell, bridge, { stream, onStream: { setOnAir }, openStudio() {}, changed() {} })
  push({ paired: true, creatorId: 'nina' })
  // 'starting' and 'stopping' are neither live nor ended, so followLive doesn't pass them on to
  // the session.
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
  /** What the header says; the studio says it itself. */
  const told = () => document.querySelector('#headerTrouble span')!.textContent
  // The third argument, the stillSo callback, is left out so that the calls can be compared as
  // plain pairs.
  const asked = () => request.mock.calls.map(([creator, wanted]) => [creator, wanted])
  /** Goes on to this phase, with these outputs. */
  const become = (phase: BroadcastLivePhase, phases: Record<string, BroadcastLivePhase> = {}) => {
    const outputs = Object.entries(phases).map(([name, own]) => {
      const reconnect = phase === 'live' && own === 'starting' ? { state: 'connecting' } : null
      return {
        name,
        canvas: name === 'YouTube' ? 'landscape' : 'portrait',
        phase: own,
        live: own === 'live',
        reconnect,
        diagnostic: { stage: 'live' },
      } as BroadcastLiveOutputState
    })
    // Once live, the time stays through 'stopping' and 'failed', so the status still shows that
    // the stream had been on air. A first start that fails has null.
    const liveSince = phase === 'live' ? 0 : now.live.liveSince
    now.live = { ...now.live, live: phase === 'live', liveSince, phase, outputs }
    // The status must be written by now, because followLive answers a live event, or the failure
    // of a running stream, by reading it.
    event(phase)
  }
  const trouble = (words: string) => vi.waitFor(() => expect(told()).toBe(words))
  const stillSo = () => (request.mock.lastCall![2] as () => Promise<boolean>)()
  return { shell, push, news, setOnAir, bridge, event, asked, stillSo, become, trouble, told }
}

/**
 * Gives pending status reads a turn to finish. Without it, a check that nothing is told could pass
 * before anything had the chance to be.
 */
const settled = () => wait(0)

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

test('whoever has ended the session alone is told on every page that viewers still see them, and led to the end', () => {
  const { shell, push, news, event } = follow()
  const header = document.querySelector<HTMLElement>('#headerTrouble')!
  const told = () => (header.hidden ? '' : header.textContent)
  const session = (on: boolean) => {
    shell.session.requestStreamAssistant(on)
    push()
  }
  session(true)
  event('live')
  expect(told()).toBe('')
  session(false)
  expect(told()).toBe('You are still live. Viewers see your stream until you end it.Open Broadcast Studio')
  news.setInStudio(true)
  expect(told()).toBe('')
  news.setInStudio(false)
  // Stopping isn't the end yet: wasLive falls only with 'idle' here, so the words stay until then.
  event('stopping')
  expect(told()).not.toBe('')
  event('idle')
  expect(told()).toBe('')
})

test('whoever edits alerts or overlays reads that the stream on air keeps those that it began with', () => {
  const { news, event } = follow()
  const note = news.createEditingNote()
  const seen = (['starting', 'live', 'idle'] as const).map((phase) => {
    event(phase)
    return !note.hidden
  })
  expect(seen).toEqual([true, true, false])
})

test('a stream that its creator ends takes the session along; one that breaks off, or ends with a sign-out, leaves it', async () => {
  const { bridge, become, stillSo } = follow()
  become('live', { Twitch: 'live', Kick: 'live' })
  expect(await stillSo()).toBe(true)
  become('failed', { Twitch: 'failed', Kick: 'failed' })
  expect(await stillSo()).toBe(false)
  become('live', { Twitch: 'live', Kick: 'failed' })
  // Twitch went idle in the regular way and Kick had failed before, so this counts as the
  // creator's end although the whole stream says 'failed'.
  become('failed', { Twitch: 'idle', Kick: 'failed' })
  expect(await stillSo()).toBe(true)
  // A read that fails leaves undefined, which equals neither true nor false, so the answer is
  // false and the session isn't ended on a guess.
  bridge.broadcastOutputStatus = () => Promise.reject(new Error('Connect this computer.'))
  expect(await stillSo()).toBe(false)
})

test('a stream that fails is told, and one that the creator ends is not', async () => {
  const { become, trouble, told } = follow()
  become('live', { Twitch: 'live' })
  become('stopping', { Twitch: 'stopping' })
  become('failed', { Twitch: 'failed' })
  await trouble('Your stream has stopped.')
  become('live', { Twitch: 'live', Kick: 'failed' })
  become('stopping', { Twitch: 'stopping', Kick: 'failed' })
  become('failed', { Twitch: 'idle', Kick: 'failed' })
  await settled()
  expect(told()).toBe('')
})

test('the header sends nobody to the studio who is there, and forgets what they have seen', async () => {
  const { news, become, trouble, told } = follow()
  become('starting')
  become('failed')
  await trouble('Your stream didn’t start.')
  news.setInStudio(true)
  expect(told()).toBe('')
  // This failure happens while the creator is in the studio, so it isn't told after they leave
  // either; the one after that is.
  become('starting')
  become('failed')
  await settled()
  expect(told()).toBe('')
  news.setInStudio(false)
  expect(told()).toBe('')
  become('starting')
  become('failed')
  await trouble('Your stream didn’t start.')
})

test('a platform that gets nothing while the others go on is told at once, and for as long as that lasts', async () => {
  const { shell, news, become, trouble, told } = follow()
  // With the session running, the words about still being live stay away and the header is free
  // for the platforms.
  shell.session.requestStreamAssistant(true)
  become('live', { Twitch: 'live', Kick: 'live' })
  // 'starting' within a live stream carries a reconnect in become(), which counts as not reaching
  // the platform.
  become('live', { Twitch: 'live', Kick: 'starting' })
  await trouble('Your stream doesn’t reach Kick.')
  become('live', { Twitch: 'live', Kick: 'live' })
  await trouble('')
  become('live', { Twitch: 'live', Kick: 'failed' })
  await trouble('Your stream doesn’t reach Kick.')
  news.setInStudio(true)
  expect(told()).toBe('')
  news.setInStudio(false)
  expect(told()).toBe('Your stream doesn’t reach Kick.')
  become('live', { Twitch: 'failed', Kick: 'failed', YouTube: 'live' })
  await trouble('Your stream doesn’t reach Twitch or Kick.')
  // The creator ends the portrait canvas.
  become('live', { Twitch: 'idle', Kick: 'failed', YouTube: 'live' })
  // Twitch and Kick share the portrait canvas, and Twitch being idle shows that it was ended on
  // purpose, so Kick's failure there no longer matters.
  await trouble('')
})

test('a stream that reaches nobody while it is being connected again says so, until it is back', async () => {
  const { shell, news, become, trouble } = follow()
  shell.session.requestStreamAssistant(true)
  become('live', { Twitch: 'starting', Kick: 'failed' })
  await trouble('Viewers see nothing at the moment. Tavrin is connecting your stream again.')
  expect(news.root.textContent).not.toContain('You are live')
  become('live', { Twitch: 'live', Kick: 'failed' })
  await trouble('Your stream doesn’t reach Kick.')
  expect(news.root.textContent).toContain('You are live')
})

test('a start that fails ends no session, and another creator’s stream is none of this one’s', () => {
  const { event, asked } = follow()
  event('starting')
  event('failed')
  // Dropped before anything else, since the event's creator isn't the one signed in. The failed
  // start before it is no news because wasLive was still false.
  event('live', 'omar')
  expect(asked()).toEqual([])
})

test('a window that was loaded anew while it was live knows what becomes of the stream', async () => {
  const { news, setOnAir, become, asked, trouble } = follow(true)
  await vi.waitFor(() => expect(news.root.hidden).toBe(false))
  // Before it knows, it must not forget what the stream began with.
  expect(setOnAir).toHaveBeenLastCalledWith(onAir)
  // No 'live' event was sent here; the failure counts as an end because catching up took wasLive
  // from the status.
  become('failed', { Twitch: 'failed' })
  expect(asked()).toEqual([['nina', false]])
  await trouble('Your stream has stopped.')
})
