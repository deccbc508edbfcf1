import { request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import type { DesignPackStatus } from './design-pack.ts'

export interface PackedProject {
  creatorId: string
  projectId: string
  format: OverlayStudioCanvasFormat
}

type Cancelled = { cancelled: true }

/** Each names the creator whom the window shows, and is refused once another one is in force. */
export const designPacksBridge = {
  designPackStatus: request<[creatorId: string], DesignPackStatus>('design-packs:status'),
  installDesignPack: request<[creatorId: string], DesignPackStatus>('design-packs:install'),
  /** From a file that the creator chooses. */
  importDesignPack: request<[creatorId: string], Cancelled | DesignPackStatus>('design-packs:import'),
  /** To a new file of the creator's choice. */
  exportDesignPack: request<[creatorId: string], Cancelled | { exported: true }>('design-packs:export'),
  removeDesignPack: request<[creatorId: string], DesignPackStatus>('design-packs:remove'),
  /** Gives the countdown of one project the installed look, in one format. */
  applyDesignPack: request<[PackedProject], void>('design-packs:apply'),
}
