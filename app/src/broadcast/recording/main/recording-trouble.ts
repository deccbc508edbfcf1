import type { Core } from '../../../base/core/main/index.ts'
import { recordingBridge } from '../bridge.ts'
import type { BroadcastRecordingService } from './recording-service.ts'

/** Lets every page say that a recording has ended before its time, until the creator has seen that in the studio. */
export function tellOfRecording(
  { status, bridge }: Pick<Core, 'status' | 'bridge'>,
  { changed }: Pick<BroadcastRecordingService, 'changed'>,
): void {
  let trouble = ''
  let hasEnded = false
  let hadBegun = false
  status.provide({ recordingTrouble: () => trouble })
  changed.add((phase) => {
    hasEnded = phase === 'failed'
    if (phase === 'starting') hadBegun = false
    if (phase === 'recording') hadBegun = true
    if (phase === 'unconfirmed') trouble = 'Nobody knows yet whether your recording has ended. Keep Tavrin open.'
    else if (hasEnded) trouble = hadBegun ? 'Your recording has stopped.' : 'Your recording didn’t start.'
    else trouble = ''
    status.emit()
  })
  bridge.on(recordingBridge.broadcastRecordingSeen, () => {
    if (hasEnded) trouble = ''
    status.emit()
  })
}
