import { request } from '../../base/core/bridge-table.ts'
import type { ReliabilityActivity } from './alert-delivery.ts'

export const reliabilityBridge = {
  reliabilityActivity: request<[], ReliabilityActivity>('reliability:activity'),
}
