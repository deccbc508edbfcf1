/*
 * Checks whose canvas mode wins when a program frame arrives after the creator has chosen another:
 * the creator's during a preview, the frame's during a live stream. The frame's scene is taken
 * over in both cases.
 */
import { expect, test } from 'vitest'
import type { BroadcastProgramFrame } from '../../output/program-frame.ts'
import { openFakeStudio } from './fake-studio.ts'
import { OutputWatch } from './output-watch.ts'
import { readyStatus } from './ready-status.ts'

test.each([
  ['a late picture of the old preview turns no canvas back', { preview: { active: true, ready: true } }, 'dual'],
  [
    'a page that is loaded anew learns which canvas is on air',
    { live: { ...readyStatus().live, phase: 'live', live: true } as const },
    'landscape',
  ],
])('%s', async (_, running, mode) => {
  const { studio, bridge } = openFakeStudio()
  studio.set({ status: readyStatus(running) })
  // Held open so that the mode can be changed between the request and its answer.
  const late = Promise.withResolvers<BroadcastProgramFrame>()
  const watch = new OutputWatch({
    studio,
    bridge: { ...bridge, broadcastProgramFrame: () => late.promise },
    show() {},
    watched: () => true,
  })
  const asked = watch.refreshProgram()
  studio.chooseMode('dual')
  late.resolve({ mode: 'landscape', sceneIds: ['live'], sceneId: 'live', canvasScenes: {} } as BroadcastProgramFrame)
  await asked
  // Clears the timer that the finished refresh has set for the next frame.
  watch.stop()
  expect([studio.now.mode, studio.now.monitoredScene]).toEqual([mode, 'live'])
})
