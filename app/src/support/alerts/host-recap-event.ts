import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { eventViewer } from '../stream-events/event-viewer.ts'
import { alertWorth } from './alert-worth.ts'

/** Support or a raid, as the open stream report keeps it. */
export interface HostRecapEvent {
  type: 'raid' | 'supporter'
  platform: string
  eventType: string
  title: string
  occurredAt: string
  /** The event's id: the report may hear of it twice. */
  referenceId: string
  /** How much it matters, roughly in cents. */
  worth: number
  viewer: Viewer
  giftName?: string
  giftQuantity?: number
  giftImageUrl?: string
}

const REPORTED = /follow|raid|host|sub|member|gift|donat|tip|cheer|bit|super.?chat|rant|kicks/i

/** The event for the stream report; nothing for what a report doesn't count. */
export function hostRecapEvent(event: AlertEvent): HostRecapEvent | undefined {
  const { platform = '', eventType = '', title = '', createdAt = '', giftName, giftQuantity, giftImageUrl } = event
  if (!REPORTED.test(eventType)) return undefined
  return {
    type: /raid|host/i.test(eventType) ? 'raid' : 'supporter',
    platform,
    eventType,
    title,
    occurredAt: createdAt,
    referenceId: String(event.id),
    worth: alertWorth(event),
    viewer: eventViewer(event),
    ...(giftName !== undefined && { giftName }),
    ...(giftQuantity !== undefined && { giftQuantity }),
    ...(giftImageUrl !== undefined && { giftImageUrl }),
  }
}
