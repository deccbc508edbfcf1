import type { Iso } from '../../base/core/service-contract.ts'

/** The steps of an alert that leave a trail. */
export const deliveryActions = [
  'rule_matching',
  'sound_asset',
  'visual_asset',
  'browser_source',
  'audio_playback',
] as const
export type DeliveryAction = (typeof deliveryActions)[number]

export const deliveryStatuses = ['pending', 'delivered', 'failed', 'skipped'] as const
export type ReliabilityDeliveryStatus = (typeof deliveryStatuses)[number]

/** What a browser source posts to `/alert-delivery`, once for each alert that its card stands for. */
export interface AlertDeliveryReport {
  /** The alert's `alertAuditId`. */
  id: string
  action: DeliveryAction
  status: ReliabilityDeliveryStatus
  /** One fixed sentence; never a viewer's words. */
  detail?: string
  updatedAt?: Iso
}

export interface LocalAlertReliabilityDelivery {
  /** The service's own trails name further actions. */
  action: DeliveryAction | (string & {})
  status: ReliabilityDeliveryStatus
  detail: string
  updatedAt: Iso
}

export const reliabilityStates = ['needs_attention', 'delivered', 'received', 'skipped'] as const
export type ReliabilityState = (typeof reliabilityStates)[number]

/** One alert's trail. */
export interface LocalAlertReliabilityEvent {
  id: string
  type: string
  platform: string
  occurredAt: Iso
  state: ReliabilityState
  /** Oldest first. */
  deliveries: LocalAlertReliabilityDelivery[]
}

export interface ReliabilityActivity {
  checkedAt: Iso
  summary: { total: number; needsAttention: number; delivered: number; received: number; skipped: number }
  /** Newest first. */
  activity: LocalAlertReliabilityEvent[]
}

/** Under which name an event's trail is kept on this computer. */
export function auditIdOf(id: string | number): string {
  return `alert-${String(id).replace(/[^A-Za-z0-9-]/g, '')}`.slice(0, 70)
}
