import { request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'

export interface CreditsControl {
  project: string
  format: OverlayStudioCanvasFormat
  action: 'play' | 'stop'
}

export const creditsBridge = {
  /** Lets the ending credits of a project roll from the start, or takes them off the stream. */
  creditsControl: request<[control: CreditsControl], true>('credits:control'),
}
