import { expect, test } from 'vitest'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import type { BroadcastLivePhase } from '../../shared/live-words.ts'
import { openFakeStudio } from './fake-studio.ts'
import { OutputActions, type OutputActionsOptions } from './output-actions.ts'
import { OutputWatch } from './output-watch.ts'
import { readyStatus } from './ready-status.ts'

test.each<[BroadcastLivePhase, string]>([
  ['live', 'Landscape outputs stopped. Other outputs keep running.'],
  ['failed', 'Your stream has ended on every platform.'],
])('a canvas that is stopped says what goes on: portrait is %s', async (portrait, sentence) => {
  const { studio, bridge: requests } = openFakeStudio()
  const outputs = [
    { canvas: 'landscape', phase: 'live' },
    { canvas: 'portrait', phase: portrait },
  ] as BroadcastLiveOutputState[]
  studio.set({ status: readyStatus({ live: { ...readyStatus().live, phase: 'live', live: true, outputs } }) })
  const bridge = { ...requests, stopBroadcastCanvas: async () => readyStatus().live }
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  await new OutputActions({ studio, bridge, watch } as unknown as OutputActionsOptions).toggleCanvas('landscape')
  expect(studio.now.notice).toBe(sentence)
})
