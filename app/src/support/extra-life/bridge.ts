import { request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import type { LocalAlertAsset } from '../alerts/local-alert-config.ts'
import type { ExtraLifeMediaId } from './extra-life-media.ts'

export interface ClipImport {
  id: ExtraLifeMediaId
  /** For the creator's alerts, or for their projects. */
  purpose: 'alert' | 'studio'
  creatorId: string
}

export interface MomentRequest {
  creatorId: string
  projectId: string
  format: OverlayStudioCanvasFormat
}

export interface CommunityMoment {
  /** In which formats the project's pages celebrate it. */
  formats: OverlayStudioCanvasFormat[]
}

export const extraLifeBridge = {
  /** Adds a packaged clip to the creator's own media. It switches nothing on, and no project shows it yet. */
  importExtraLifeMedia: request<[ClipImport], LocalAlertAsset | OverlayStudioAsset>('extra-life:import-media'),
  /** Celebrates a moment with everybody on the project's open pages. Nothing is posted or counted. */
  extraLifeCommunityCue: request<[MomentRequest], CommunityMoment>('extra-life:community-cue'),
}
