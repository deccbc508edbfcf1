import type { CrowdView } from '@qiv/events/crowd/tavrin-looks'
import { request } from '../../base/core/bridge-table.ts'
import type { CrowdSettings } from './crowd-settings.ts'

/** The crowd as its page in the window knows it. */
export interface CrowdSnapshot {
  creatorId: string
  settings: CrowdSettings
  /** Of the saved settings. A change names the one that it was made from. */
  revision: string
  view: CrowdView
  /** How the last answer to a viewer's question went; missing while there was none. */
  helpDelivery?: string
}

export type CrowdOrder =
  | { action: 'settings'; revision: string; settings: Partial<CrowdSettings> }
  | { action: 'clear' }
  | { action: 'remove'; slot: number }

export type CrowdAction = { creatorId: string } & CrowdOrder

export const viewerCrowdBridge = {
  viewerTavrinsStatus: request<[creatorId: string], CrowdSnapshot>('viewer-tavrins:get'),
  viewerTavrinsAction: request<[action: CrowdAction], CrowdSnapshot>('viewer-tavrins:action'),
  exportViewerTavrins: request<[creatorId: string], { saved: boolean; count: number }>('viewer-tavrins:export'),
  importViewerTavrins: request<[creatorId: string], { imported: boolean; added: number; total: number }>(
    'viewer-tavrins:import',
  ),
}
