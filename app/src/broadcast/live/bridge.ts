import { notice, push, request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastLiveState } from '../shared/live-state.ts'
import type { BroadcastLivePhase } from '../shared/live-words.ts'

export interface BroadcastLiveStart {
  planId: string
  /** The creator has seen what will be sent, and said yes. */
  consent: boolean
  /** Only this canvas, also beside the other one that is live. */
  canvas?: BroadcastCanvas
}

/** Sent after every change of the live output. */
export interface BroadcastLiveStateEvent {
  creatorId: string
  sessionId: string
  lifecycleId: string
  attempt: number
  phase: BroadcastLivePhase
  live: boolean
  /** Nothing of it runs any more, surely. */
  ended: boolean
}

/** What viewers of the assistant's own stream see: the scenes that were made ready, as they were then. */
export interface BroadcastOnAir {
  projects: OverlayStudioConfig
  formats: readonly BroadcastCanvas[]
}

export interface BroadcastLiveConnectedEvent {
  creatorId: string
  sessionId: string
}

/**
 * What became of the stream that a creator sent in the app's last run. Platforms still call them live for a while after
 * one that is over.
 */
export type EarlierBroadcast = 'none' | 'over' | 'broken'

export const liveBridge = {
  startBroadcastLive: request<[start: BroadcastLiveStart], BroadcastLiveState>('broadcast:live:start'),
  /** Rejects when nobody knows whether every program has ended. */
  stopBroadcastLive: request<[], void>('broadcast:live:stop'),
  stopBroadcastCanvas: request<[canvas: BroadcastCanvas], void>('broadcast:live:stop-canvas'),
  /** Nothing while none runs. */
  broadcastOnAir: request<[], BroadcastOnAir | undefined>('broadcast:live:on-air'),
  takeBroadcastLive: request<[sceneId: string, canvas?: BroadcastCanvas], void>('broadcast:live:take'),
  earlierBroadcast: request<[], EarlierBroadcast>('broadcast:live:earlier'),
  brokenBroadcastSeen: notice<[]>('broadcast:live:broken-seen'),
  onBroadcastLiveState: push<BroadcastLiveStateEvent>('broadcast:live-state'),
  onBroadcastLiveConnected: push<BroadcastLiveConnectedEvent>('broadcast:live-connected'),
}
