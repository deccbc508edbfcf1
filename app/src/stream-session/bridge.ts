import { notice } from '../core/bridge-table.ts'
import type { AssistantActivity } from './stream-session-activity.ts'

export const streamSessionBridge = {
  /** Tells what the window runs for its creator, whenever that changes. */
  reportAssistantActivity: notice<[activity: AssistantActivity]>('stream-session:activity'),
}
