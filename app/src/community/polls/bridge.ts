/*
 * Defines two requests for a creator's shared poll: one reads it, the other acts on it, and both
 * answer with its view or null.
 */
import { request } from '../../base/core/bridge-table.ts'
import type { PollSettings, PollView } from './shared-poll.ts'

export type PollAction = { creatorId: string } & (
  | { action: 'close' | 'hide' | 'show' }
  | ({ action: 'start' } & PollSettings)
)

export const pollsBridge = {
  sharedPoll: request<[creatorId: string], PollView | null>('shared-poll:get'),
  sharedPollAction: request<[action: PollAction], PollView | null>('shared-poll:action'),
}
