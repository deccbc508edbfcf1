import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastDestination } from '../shared/ingest.ts'
import type { BroadcastDestinationSummary, BroadcastRouteSummary, BroadcastRouteUpdate } from './routes.ts'

export const destinationsBridge = {
  updateBroadcastRoute: request<[change: BroadcastRouteUpdate], BroadcastRouteSummary[]>('broadcast:routes:update'),
  /** Begins with an empty list where the saved one can't be read. */
  renewBroadcastRoutes: request<[], void>('broadcast:routes:renew'),
  /** Nothing in the app calls it yet. */
  saveBroadcastDestination: request<[destination: BroadcastDestination], BroadcastDestinationSummary>(
    'broadcast:destination:save',
  ),
}
