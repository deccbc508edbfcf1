import { notice, request } from '../../base/core/bridge-table.ts'
import type { BroadcastRecordingState } from '../shared/recording-state.ts'
import type { BroadcastCommand, BroadcastCommandResult } from './command.ts'

export const recordingBridge = {
  broadcastState: request<[], BroadcastRecordingState>('broadcast:state'),
  broadcastCommand: request<[command: BroadcastCommand], BroadcastCommandResult>('broadcast:command'),
  /** How many recordings, cut off by a sudden end of the app, were completed. Each is told once. */
  completedBroadcastRecordings: request<[], number>('broadcast:recordings:completed'),
  /** The creator is where the studio says how their recording ended. */
  broadcastRecordingSeen: notice<[]>('broadcast:recording:seen'),
  openBroadcastRecordings: request<[], void>('broadcast:recordings:open'),
}
