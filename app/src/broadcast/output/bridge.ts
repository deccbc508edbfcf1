import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastMediaAsset } from '../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastChoice } from '../devices/broadcast-plan.ts'
import type { BroadcastCompositionInput } from '../devices/composition-input.ts'
import type { BroadcastRecordingState } from '../shared/recording-state.ts'
import type { MediaAction } from './media-status.ts'
import type { BroadcastOutputStatus, BroadcastPreviewState } from './output-status.ts'
import type { FrozenGraphics } from './prepared-graphics.ts'
import type { BroadcastProgramFrame } from './program-frame.ts'
import type { BroadcastSceneEdit } from './scene-edit.ts'

/** The projects that a broadcast is made of, and where their pages are served. */
export interface BroadcastWorkspaceData {
  creatorId: string
  origin: string
  config: OverlayStudioConfig
}

export interface PreparedBroadcast extends BroadcastRecordingState {
  preparedPlanId: string
}

export interface PreparedBroadcastGraphics {
  /** The run's. */
  id: string
  planId: string
  composition: BroadcastCompositionInput
  graphics: FrozenGraphics[]
}

export const outputBridge = {
  /** Freezes the chosen projects. Nothing is opened for it. */
  prepareBroadcast: request<[choice: BroadcastChoice], PreparedBroadcast>('broadcast:prepare'),
  /** Makes a plan ready to go on air, with these sounds. Later edits don't reach it. */
  prepareBroadcastGraphics: request<[asked: { planId: string; audioIds?: string[] }], PreparedBroadcastGraphics>(
    'broadcast:graphics:prepare',
  ),
  releaseBroadcastGraphics: request<[runId: string], { closed: true }>('broadcast:graphics:release'),
  broadcastOutputStatus: request<[], BroadcastOutputStatus>('broadcast:output:status'),
  /** Nothing while no output is open. */
  broadcastProgramFrame: request<[], BroadcastProgramFrame | undefined>('broadcast:program:frame'),
  startBroadcastPreview: request<[asked: { planId: string; consent: boolean }], BroadcastPreviewState>(
    'broadcast:preview:start',
  ),
  stopBroadcastPreview: request<[], void>('broadcast:preview:stop'),
  broadcastMedia: request<[], { creatorId: string; assets: BroadcastMediaAsset[] }>('broadcast:media:list'),
  /** Nothing when the creator chose no file. */
  importBroadcastMedia: request<[kind: 'audio' | 'video'], BroadcastMediaAsset | undefined>('broadcast:media:import'),
  controlBroadcastMedia: request<[asked: { id: string; action: MediaAction }], void>('broadcast:media:control'),
  saveBroadcastScene: request<[edit: BroadcastSceneEdit], BroadcastWorkspaceData>('broadcast:scene:save'),
  broadcastWorkspace: request<[], BroadcastWorkspaceData>('broadcast:workspace'),
}
