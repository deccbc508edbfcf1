import { type AlertTarget, alertCards } from './alert-cards.ts'
import type { TestAlertRequest } from './bridge.ts'
import type { LocalAlertConfig } from './local-alert-config.ts'

/** An event that has no alert of its own in any configuration. */
const UNKNOWN_EVENT = 'event'

/**
 * The event that plays an alert on stream. The default alert is tried with one that falls back on it; gifted subs fall
 * back on the gift alert first. An alert for every platform names none.
 */
export function testOf(
  { platform, eventType, detail, giftId }: AlertTarget & { giftId?: string },
  config: LocalAlertConfig,
): TestAlertRequest {
  if (platform !== 'all' || eventType !== 'all')
    return { ...(platform !== 'all' && { platform }), eventType, detail, ...(giftId && { giftId }) }
  const borrowing = alertCards(config).find(
    (card) => card.platform === 'all' && !['all', 'gifted-sub'].includes(card.eventType) && !card.rule,
  )
  return { eventType: borrowing?.eventType ?? UNKNOWN_EVENT }
}
