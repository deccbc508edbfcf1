import { type BridgeOf, notice, push, request } from '../../base/core/bridge-table.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'

/** The configuration as the window gets it, with the addresses of the pages that show what is open. */
export interface OverlayStudioClientConfig extends OverlayStudioConfig {
  /** Which state this is. An edit that names it is laid over what has changed since; see `with-edit.ts`. */
  revision: number
  overlayUrl: string
  alertUrl: string
  /** Always empty: nothing outside the app switches projects. */
  combinedUrl: ''
  sceneSwitchBaseUrl: ''
  sceneSwitchToken: ''
}

export interface ChooseAsset {
  imageOnly?: boolean
  /** Hidden from the start and in no project, so that it never shows on the stream by itself. */
  reserved?: boolean
  /** The formats of the open project in which it is placed. */
  showLandscape?: boolean
  showPortrait?: boolean
}

/** One earlier state of a project, with both of its formats. */
export interface OverlayRestorePoint {
  /** ISO text. */
  createdAt: string
  scene: OverlayStudioScene
}

export interface RestorePointRequest {
  action: 'save' | 'read'
  projectId: string
  expectedCreatorId: string
  /** "starter" is the one that is taken by itself before a look is applied. */
  kind?: 'manual' | 'starter'
}

/** Stands for the latest preview of one frame that the creator has reviewed. Good for one save. */
export interface LocalDesignReceipt {
  reviewId: string
  proposalId: string
}

export const overlayProjectsBridge = {
  /** With an expected creator it answers nothing of another one. */
  overlayStudioConfig: request<[expectedCreatorId?: string], OverlayStudioClientConfig>('overlay-studio:config'),
  /**
   * Lays the edited fields over the saved configuration. With an expected creator it saves nothing once another one is
   * in force. A design that was reviewed names its review, and is saved only if it still is what was reviewed.
   */
  saveOverlayStudio: request<
    [
      edit: Partial<OverlayStudioConfig>,
      expectedCreatorId?: string,
      internalReview?: string,
      localReceipt?: LocalDesignReceipt,
    ],
    OverlayStudioClientConfig
  >('overlay-studio:save'),
  /** Lets the creator choose a picture or a video and adds it to their assets. Nothing when they choose none. */
  chooseOverlayStudioAsset: request<[ChooseAsset], OverlayStudioAsset | undefined>('overlay-studio:choose-asset'),
  deleteOverlayStudioAsset: request<[id: string], OverlayStudioClientConfig>('overlay-studio:delete-asset'),
  overlayRestorePoint: request<[RestorePointRequest], OverlayRestorePoint | undefined>('overlay-studio:restore-point'),
  /** Whether changes are open that will save by themselves. */
  overlayEditsOpen: notice<[open: boolean]>('overlay-studio:edits-open'),
  /** The app is about to end: what is open has to be saved now. */
  onSaveOverlayEdits: push<void>('overlay-studio:save-edits'),
}

export type OverlayProjectsBridge = BridgeOf<typeof overlayProjectsBridge>
