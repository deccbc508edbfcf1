/*
 * Presses single buttons of OutputActions and checks the sentence in the studio's notice or the
 * request that was sent. Each test takes a fake studio, replaces the one request it is about and
 * passes only those parts that the pressed button reaches, hence the casts.
 */
import { expect, test, vi } from 'vitest'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { openFakeStudio } from './fake-studio.ts'
import { OutputActions, type OutputActionsOptions } from './output-actions.ts'
import { OutputWatch } from './output-watch.ts'
import { Preparation } from './preparation.ts'
import { readyStatus } from './ready-status.ts'

// Portrait that is live keeps running, so only the landscape outputs are said to have stopped.
// Portrait that has failed no longer counts as running, so stopping landscape ends the whole
// stream.
test.each<[BroadcastLivePhase, string]>([
  ['live', 'Landscape outputs stopped. Other outputs keep running.'],
  ['failed', 'Your stream has ended on every platform.'],
])('a canvas that is stopped says what goes on: portrait is %s', async (portrait, sentence) => {
  const { studio, main, bridge: requests } = openFakeStudio()
  const outputs = [
    { canvas: 'landscape', phase: 'live' },
    { canvas: 'portrait', phase: portrait },
  ] as BroadcastLiveOutputState[]
  // The same status goes to the main process and to the studio, because the end is worded after a
  // refresh. A liveSince of 0 is a time and not null, so it counts as having been live.
  main.status = readyStatus({ live: { ...readyStatus().live, phase: 'live', live: true, liveSince: 0, outputs } })
  studio.set({ status: main.status })
  const bridge = { ...requests, stopBroadcastCanvas: async () => readyStatus().live }
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  await new OutputActions({ studio, bridge, watch } as unknown as OutputActionsOptions).toggleCanvas('landscape')
  expect(studio.now.notice).toBe(sentence)
})

test('a stream that is stopped before it was live has not ended: nobody saw it begin', async () => {
  const { studio, bridge: requests } = openFakeStudio()
  // Only the studio knows of the starting phase; the refresh after the stop finds no time at which
  // it went live.
  studio.set({ status: readyStatus({ live: { ...readyStatus().live, phase: 'starting' } }) })
  const bridge = { ...requests, stopBroadcastLive: async () => {} }
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  await new OutputActions({ studio, bridge, watch } as unknown as OutputActionsOptions).toggleLive()
  expect(studio.now.notice).toBe('Your stream was stopped before it was live. Viewers saw nothing of it.')
})

test('a private preview that opens after its page was left closes at once', async () => {
  const { studio, bridge: requests } = openFakeStudio()
  // Left open by hand, so the page can be left while the start is still on its way.
  const opening = Promise.withResolvers<never>()
  const bridge = { ...requests, startBroadcastPreview: vi.fn(() => opening.promise) }
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const parts = { studio, bridge, watch, preparation: new Preparation(studio, bridge) }
  const toggled = new OutputActions(parts as unknown as OutputActionsOptions).togglePreview()
  // Leaving before the request is out would end the attempt earlier, and there would be nothing to
  // stop.
  await vi.waitFor(() => expect(bridge.startBroadcastPreview).toHaveBeenCalled())
  studio.set({ visible: false })
  opening.resolve(undefined as never)
  await toggled
  expect(bridge.stopBroadcastPreview).toHaveBeenCalledOnce()
})
