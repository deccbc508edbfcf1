import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastRecordingState } from '../shared/recording-state.ts'
import type { BroadcastCommand, BroadcastCommandResult } from './command.ts'

export const recordingBridge = {
  broadcastState: request<[], BroadcastRecordingState>('broadcast:state'),
  broadcastCommand: request<[command: BroadcastCommand], BroadcastCommandResult>('broadcast:command'),
  openBroadcastRecordings: request<[], void>('broadcast:recordings:open'),
}
