import type { PlatformId } from '../../base/core/platforms.ts'
import type { ProjectLayout } from '../overlay-projects/layout-record.ts'
import type { OverlayStudioAsset } from '../overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'
import type { KeptEdges } from './kept-inside.ts'

/**
 * What the window, a private preview and the pages in it tell each other. The window talks to the preview's document,
 * which hands everything on to the output pages.
 */
export interface PreviewMessages {
  /** How the open project looks at this moment, saved or not. Fields that are absent stay as they are. */
  'qiv-project-placements': ProjectDraft
  /** Plays a sample, for the creator alone. With a `moment`, such as "raid", that happens while an alert is shown. */
  'qiv-project-test': {
    kind: string
    alert?: unknown
    moment?: string
    revealStyle?: string
    /** How long the call to enter a giveaway stays, or its wheel spins. */
    seconds?: number
    /** How many viewers enter a pretend giveaway. */
    entrants?: number
  }
  'qiv-sponsor-next': object
  /** Lets the sponsor on screen come in again. */
  'qiv-sponsor-entrance': object
  /** Lets one piece of the scene answer a moment, such as "gift". */
  'qiv-scene-kit-test': { pieceId: string; moment: string }
  /** A moment of the stream, such as "raid", for all that decorates the project. */
  'qiv-spooky-test': { kind: string }
  /** What a goal does when it gets so far, in percent. */
  'qiv-goal-celebration-test': { target: 'goal' | 'charity'; milestone: number }
  /** What an Extra Life design answers, such as "donation". */
  'qiv-extra-life-test': { kind: string }
  'qiv-scene-media-preview-active': { active: boolean }
  /** A page has drawn itself. */
  'qiv-project-preview-ready': {
    href: string
    visibility: Partial<Record<OverlayStudioWidgetId, boolean>>
    edges: Partial<Record<OverlayStudioWidgetId, KeptEdges>>
  }
  /** How large a widget came out, in pixels of the canvas. */
  'qiv-project-widget-size': { href: string; id: OverlayStudioWidgetId; width: number; height: number }
  /** The preview's own report to the window. */
  'qiv-project-preview-status': PreviewStatus
}

export type PreviewMessage = {
  [Type in keyof PreviewMessages]: { type: Type } & PreviewMessages[Type]
}[keyof PreviewMessages]

/** Feature fields of the layout (`sceneKit`, `design`, …) travel along under their own names. */
export interface ProjectDraft extends Partial<ProjectLayout> {
  assets?: OverlayStudioAsset[]
  accentColor?: string
  mediaActive?: boolean
  hasSponsors?: boolean
  /** The sponsor that is being edited, which the preview shows whoever's turn it is. */
  sponsorPreviewId?: string
  /** The preview stands for a broadcast: places for the camera, the game and sponsors don't show. */
  hideCaptureGuides?: boolean
  hideSponsorGuide?: boolean
  /** Where the sample of chat is written: the creator's own platform. */
  samplePlatform?: PlatformId
  /** One of many pictures: what would roll without an end stands still. */
  still?: boolean
}

export interface PreviewStatus {
  /** Of the document that reports; the window drops what an older one still says. */
  generation: number
  state: string
  layers: { id: string; state: string; retries: number }[]
  visibility: Partial<Record<OverlayStudioWidgetId, boolean>>
  bounds: Partial<Record<OverlayStudioWidgetId, { width: number; height: number }>>
  edges: Partial<Record<OverlayStudioWidgetId, KeptEdges>>
}
