import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'
import type { BroadcastDestinationSummary, BroadcastRouteSummary, BroadcastRouteUpdate } from './routes.ts'

export const destinationsBridge = {
  updateBroadcastRoute: request<[change: BroadcastRouteUpdate], BroadcastRouteSummary[]>('broadcast:routes:update'),
  /** Nothing in the app calls it yet. */
  saveBroadcastDestination: request<[destination: BroadcastDestination], BroadcastDestinationSummary>(
    'broadcast:destination:save',
  ),
}
