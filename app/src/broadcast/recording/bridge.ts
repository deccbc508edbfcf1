import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastChoice } from '../devices/broadcast-plan.ts'
import type { BroadcastCommand, BroadcastCommandResult } from './command.ts'
import type { BroadcastRecordingState } from './recording-state.ts'

export const recordingBridge = {
  broadcastState: request<[], BroadcastRecordingState>('broadcast:state'),
  /** Freezes the chosen projects, for a stream as for a recording. Nothing is opened for it. */
  prepareBroadcast: request<[choice: BroadcastChoice], BroadcastRecordingState & { preparedPlanId: string }>(
    'broadcast:prepare',
  ),
  broadcastCommand: request<[command: BroadcastCommand], BroadcastCommandResult>('broadcast:command'),
  openBroadcastRecordings: request<[], void>('broadcast:recordings:open'),
}
