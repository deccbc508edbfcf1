import { push, request } from '../../base/core/bridge-table.ts'
import type { GameQueueState } from './game-queue.ts'
import type { QueueAction } from './queue-actions.ts'

/** The creator's queue as the window has it. */
export interface QueueView {
  creatorId: string
  state?: GameQueueState
  /** Its own browser source. */
  overlayUrl?: string
  /** What went wrong with a viewer's command. */
  error?: string
}

export const gameQueueBridge = {
  gameQueue: request<[creatorId: string], QueueView>('game-queue:get'),
  gameQueueAction: request<[action: QueueAction & { creatorId: string }], QueueView>('game-queue:action'),
  onGameQueue: push<QueueView>('game-queue:changed'),
}
