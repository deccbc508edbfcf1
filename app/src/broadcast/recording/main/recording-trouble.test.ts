/*
 * Plays sequences of recording phases into `tellOfRecording` through a real `Listeners` object and
 * a fake core. Each row gives the text that the status should hold after the last phase, and again
 * after the studio has reported that it was seen.
 */
import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { BroadcastRecordingPhase } from '../../shared/recording-state.ts'
import { recordingBridge } from '../bridge.ts'
import { tellOfRecording } from './recording-trouble.ts'

const stopped = 'Your recording has stopped.'
const unstarted = 'Your recording didn’t start.'
const unconfirmed = 'Nobody knows yet whether your recording has ended. Keep Tavrin open.'

// In the third row the second 'starting' forgets that the first attempt ever recorded, so the next
// failure reads as one that didn't start. In the last row seeing changes nothing, because an
// unconfirmed recording doesn't count as ended.
test.each<[BroadcastRecordingPhase[], string, string]>([
  [['starting', 'recording', 'finalizing', 'completed'], '', ''],
  [['starting', 'recording', 'failed'], stopped, ''],
  [['starting', 'recording', 'failed', 'starting', 'failed'], unstarted, ''],
  [['starting', 'recording', 'failed', 'starting'], '', ''],
  [['starting', 'recording', 'unconfirmed'], unconfirmed, unconfirmed],
])(
  '%j: what the window is told of it, before and after its creator has seen it in the studio',
  async (phases, before, after) => {
    const core = await createFakeCore()
    const changed = new Listeners<BroadcastRecordingPhase>()
    tellOfRecording(core, { changed })
    for (const phase of phases) await changed.tell(phase)
    expect(core.status.status().recordingTrouble).toBe(before)
    core.notify(recordingBridge.broadcastRecordingSeen)
    expect(core.status.status().recordingTrouble).toBe(after)
  },
)
