import { notice, request } from '../../base/core/bridge-table.ts'
import type { AssistantActivity } from './stream-session-activity.ts'

export const streamSessionBridge = {
  /** Tells what the window runs for its creator, whenever that changes. */
  reportAssistantActivity: notice<[activity: AssistantActivity]>('stream-session:activity'),
  /** Runs the main process's steps of a start or an end. Answers a sentence for each that failed. */
  changeStreamSession: request<[change: 'start' | 'end', creatorId: string], string[]>('stream-session:change'),
}
