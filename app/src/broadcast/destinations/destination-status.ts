import type { BroadcastCanvas } from '../shared/canvas.ts'
import { broadcastServerIdentity } from './destination.ts'
import { type BroadcastPlatformId, savedBroadcastPlatform } from './platforms.ts'
import type { BroadcastDestinationSummary, BroadcastRouteSummary } from './routes.ts'

export const savedOutputsUnreadable =
  'Saved outputs could not be read. Your saved outputs were preserved; reopen setup to try again.'

/** What stands in the page's fields for one output. Its key is no part of it, only whether it was touched. */
export interface DestinationDraft {
  name: string
  platform: BroadcastPlatformId
  canvas: BroadcastCanvas
  server: string
  keyEdited: boolean
}

/** A save that the page has begun. */
export interface DestinationStatusAttempt {
  context: string
  routeId: string
  draftKey: string | null
  state: 'saving' | 'failed'
}

export interface DestinationStatusInput {
  /** Names the creator and the state of the page. */
  context: string
  routeId: string
  draft: DestinationDraft
  /** Null when they could not be read; absent while there is only the one output of older releases. */
  routes?: readonly Omit<BroadcastRouteSummary, 'enabled' | 'bandwidthTest'>[] | null | undefined
  legacy?: BroadcastDestinationSummary | undefined
  attempt?: DestinationStatusAttempt | undefined
}

/** Two drafts with the same key would be saved as the same output. */
export function broadcastDestinationDraftKey(draft: DestinationDraft): string | null {
  const { name, platform, canvas, keyEdited } = draft
  const server = broadcastServerIdentity(draft.server)
  return server ? JSON.stringify([name.trim(), platform, canvas, server, keyEdited]) : null
}

/** How it stands with the output that is being edited, in one sentence. */
export function broadcastDestinationStatus(input: DestinationStatusInput): string {
  const { context, routeId, draft, routes, legacy, attempt } = input
  if (routes === null) return savedOutputsUnreadable
  const route = routes?.find(({ id }) => id === routeId)
  const older = !routes && routeId === 'primary' && legacy?.configured ? legacy.server : undefined
  const saved = route?.server ?? older
  const draftKey = broadcastDestinationDraftKey(draft)
  const own = attempt?.context === context && attempt.routeId === routeId && attempt.draftKey === draftKey
  if (own && attempt.state === 'saving') return 'Saving this output’s destination…'
  if (own) {
    const rest = saved ? `Last known saved server · ${saved}` : 'Reopen this output to check its saved destination.'
    return `Destination save was not confirmed. ${rest}`
  }
  if (!routes && legacy?.issue === 'storage') {
    return 'Windows protected storage is unavailable. Existing saved destinations were preserved.'
  }
  if (!routes && legacy?.issue === 'saved') {
    return 'The saved destination could not be read. Your previous saved file was preserved.'
  }
  if (!saved) {
    return draft.server.trim()
      ? 'This output’s destination is not saved. Select Save stream destination.'
      : 'No destination saved for this output.'
  }
  const matches = route
    ? draftKey !== null && draftKey === savedKey(route)
    : !draft.keyEdited && broadcastServerIdentity(draft.server) === broadcastServerIdentity(saved)
  return matches
    ? `Destination saved for this output · ${saved}`
    : `Unsaved destination changes. Last known saved server · ${saved}`
}

const savedKey = (route: Omit<BroadcastRouteSummary, 'enabled' | 'bandwidthTest'>) =>
  broadcastDestinationDraftKey({
    ...route,
    platform: savedBroadcastPlatform(route.platform, route.server),
    keyEdited: false,
  })
