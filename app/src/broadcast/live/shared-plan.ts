import {
  type BroadcastVideoSettings,
  broadcastVideoProfile,
  validateBroadcastVideoSettings,
} from '../encoding/video-settings.ts'
import {
  type BroadcastCanvas,
  type BroadcastVideoProfile,
  isBroadcastCanvas,
  MAX_BROADCAST_OUTPUTS,
} from '../shared/canvas.ts'

export interface PlannedRoute {
  readonly id: string
  readonly canvas: BroadcastCanvas
  readonly enabled?: boolean
}

/** The outputs of one canvas: one encoder feeds them all. */
export interface BroadcastPlanGroup {
  readonly canvas: BroadcastCanvas
  readonly routeIds: readonly string[]
  readonly profile: BroadcastVideoProfile
}

export interface BroadcastSharedPlan {
  readonly groups: readonly BroadcastPlanGroup[]
  /** Each output is sent its own copy. */
  readonly mediaKbps: number
  readonly estimatedUploadKbps: number
  readonly overheadPercent: 8
  /** Nothing is claimed about the connection. */
  readonly capacity: 'unknown'
}

/** Which encoders a start needs, and what the connection will carry. */
export function broadcastSharedPlan(
  routes: readonly PlannedRoute[],
  settings: BroadcastVideoSettings,
): BroadcastSharedPlan {
  const checked = validateBroadcastVideoSettings(settings)
  const enabled = routes.filter((route) => route.enabled !== false)
  const ids = new Set(enabled.map(({ id }) => id))
  const countFits = enabled.length > 0 && enabled.length <= MAX_BROADCAST_OUTPUTS
  if (
    !countFits ||
    ids.size < enabled.length ||
    ids.has('') ||
    !enabled.every(({ canvas }) => isBroadcastCanvas(canvas))
  )
    throw new Error('Choose up to six distinct output canvases.')

  const canvases = [...new Set(enabled.map(({ canvas }) => canvas))]
  const groups = canvases.map((canvas) => ({
    canvas,
    routeIds: enabled.filter((route) => route.canvas === canvas).map(({ id }) => id),
    profile: broadcastVideoProfile(checked, canvas),
  }))
  const mediaKbps = groups.reduce(
    (sum, { routeIds, profile }) => sum + routeIds.length * (profile.videoKbps + profile.audioKbps),
    0,
  )
  // Counted in whole numbers, so that no fraction rounds the estimate up by one.
  const estimatedUploadKbps = Math.ceil((mediaKbps * 108) / 100)
  return { groups, mediaKbps, estimatedUploadKbps, overheadPercent: 8, capacity: 'unknown' }
}
