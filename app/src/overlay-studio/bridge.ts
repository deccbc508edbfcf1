import { request } from '../core/bridge-table.ts'
import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'

export const overlayStudioBridge = {
  overlayStudioConfig: request<[], OverlayStudioConfig>('overlay-studio:config'),
  /**
   * Lays the edited fields over the saved configuration. With an expected creator it saves nothing once another one is
   * in force.
   */
  saveOverlayStudio: request<[edit: Partial<OverlayStudioConfig>, expectedCreatorId?: string], OverlayStudioConfig>(
    'overlay-studio:save',
  ),
  /**
   * Lets the creator choose a picture and adds it to their assets. A reserved one is hidden from the start and stands in
   * no project, so that it never shows on the stream by itself.
   */
  chooseOverlayStudioAsset: request<[{ imageOnly: true; reserved: true }], OverlayStudioAsset | undefined>(
    'overlay-studio:choose-asset',
  ),
}
