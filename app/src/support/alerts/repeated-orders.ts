import { forgetOldest } from '../../base/core/forget-oldest.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { localEventFamily } from './alert-family.ts'

const MOST_ORDERS = 1000

/** An order without a number is only the same when nothing tells two rows apart, their time included. */
function orderOf({ platform, orderId, title, message, senderName, createdAt }: AlertEvent): string {
  return JSON.stringify(orderId ? [platform, orderId] : [platform, title, message, senderName, createdAt])
}

/** Shops report an order again when they doubt that it arrived. It is celebrated once. */
export class KnownOrders {
  /** The row that came first, by its order. */
  readonly #rows = new Map<string, AlertEvent['id']>()

  /** Whether an event is news. The same row is, however often it is read. */
  isNews(creatorId: string, event: AlertEvent): boolean {
    if (localEventFamily(event.eventType) !== 'purchase') return true
    const order = `${creatorId} ${orderOf(event)}`
    if (!this.#rows.has(order)) this.#rows.set(order, event.id)
    forgetOldest(this.#rows, MOST_ORDERS)
    return this.#rows.get(order) === event.id
  }
}
