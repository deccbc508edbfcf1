import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { canvasesOf } from '../devices/broadcast-plan.ts'
import type { BroadcastLivePhase } from '../shared/live-words.ts'
import { type BroadcastReadyInput, broadcastReadyCheck, broadcastReadyScope } from './ready-check.ts'
import { type BroadcastReadyItem, broadcastReadyFailureItem } from './ready-item.ts'
import type { BroadcastSetupFlags } from './setup-steps.ts'
import { shownCaptures } from './shown-captures.ts'
import type { BroadcastStartState } from './start-guidance.ts'

/**
 * How ready the studio is. It is computed once for each change; the steps (`broadcastSetupSteps`), the sentences beside
 * the start buttons (`broadcastStartGuidance`) and the list of what to mend only show it, so they never disagree.
 */
export interface BroadcastReadiness extends BroadcastSetupFlags, BroadcastStartState {
  /** Going live waits until the list is empty. */
  items: readonly BroadcastReadyItem[]
}

/** What the studio's page knows. */
export interface BroadcastStudioState
  extends Pick<BroadcastReadyInput, 'mode' | 'sceneIds' | 'audioIds' | 'inventory' | 'media'> {
  /** Null until the creator's projects are loaded. */
  config: OverlayStudioConfig | null
  /** The project that is being edited. */
  sceneId: string
  /** Nothing until the first one has come. */
  status?:
    | {
        runtimeReady: boolean
        encoder: unknown
        routes?: NonNullable<BroadcastReadyInput['live']>['routes'] | undefined
        videoSettings: NonNullable<BroadcastReadyInput['live']>['video']
        live?: { phase: BroadcastLivePhase } | null | undefined
        recording?: { phase: string } | null | undefined
      }
    | undefined
  /** There is sound, or the creator said that none is wanted. */
  soundReady: boolean
  consent: boolean
  busy: boolean
  /** What a preview or a start has failed of, until somebody looks again. */
  failure?: BroadcastReadyInput['previous']
  /** The only canvas that would be started. */
  canvas?: NonNullable<BroadcastReadyInput['live']>['canvas']
}

const liveWhile: readonly BroadcastLivePhase[] = ['starting', 'live', 'stopping', 'unconfirmed']
const recordingWhile: readonly string[] = ['starting', 'recording', 'finalizing', 'unconfirmed']

/** Every canvas that would be seen shows a camera or a screen. */
function hasSources({ config, sceneId, mode }: BroadcastStudioState): boolean {
  const scene = config?.scenes.find(({ id }) => id === sceneId)
  return (
    scene !== undefined && canvasesOf(mode).every((canvas) => shownCaptures(scene.formatLayouts[canvas]).length > 0)
  )
}

function itemsOf({ config, status, failure, canvas, ...state }: BroadcastStudioState): BroadcastReadyItem[] {
  if (!config) return []
  const { additional, ...scope } = broadcastReadyScope({ ...state, canvas, livePhase: status?.live?.phase })
  const live = { routes: status?.routes ?? null, video: status?.videoSettings ?? null, ...(canvas && { canvas }) }
  const items = broadcastReadyCheck({ mode: state.mode, config, ...scope, live, previous: failure ?? null })
  // The check itself knows when refused desktop sound no longer matters.
  const confirmed = !additional && failure && failure.reason !== 'sound-display' && broadcastReadyFailureItem(failure)
  return confirmed && items.every(({ reason }) => reason !== confirmed.reason) ? [...items, confirmed] : items
}

export function broadcastReadiness(state: BroadcastStudioState): BroadcastReadiness {
  const { status, mode, canvas, soundReady, consent, busy } = state
  const canvases = canvas ? [canvas] : canvasesOf(mode)
  return {
    sourcesReady: hasSources(state),
    soundReady,
    runtimeReady: status?.runtimeReady ?? false,
    streamSetup: Boolean(status?.encoder),
    routeReady: status?.routes?.some((route) => route.enabled && canvases.includes(route.canvas)) ?? false,
    consent,
    mode,
    liveActive: liveWhile.some((phase) => phase === status?.live?.phase),
    recordActive: recordingWhile.includes(status?.recording?.phase ?? ''),
    busy,
    items: itemsOf(state),
  }
}
