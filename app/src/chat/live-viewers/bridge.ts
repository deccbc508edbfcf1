/*
 * Declares the request by which a page gets one creator's viewer readings.
 */
import { request } from '../../base/core/bridge-table.ts'
import type { LiveViewerSnapshot } from './viewer-readings.ts'

export const liveViewersBridge = {
  liveViewers: request<[creatorId: string], LiveViewerSnapshot>('tavrin:live-viewers'),
}
