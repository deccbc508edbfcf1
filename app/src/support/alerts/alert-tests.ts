import type { PlatformId } from '../../base/core/platforms.ts'
import { type AlertTarget, alertCards } from './alert-cards.ts'
import type { TestAlertRequest } from './bridge.ts'
import type { LocalAlertConfig } from './local-alert-config.ts'

/** An event that has no alert of its own in any configuration. */
const UNKNOWN_EVENT = 'event'

/**
 * The event that plays an alert on stream. The default alert is tried with one that falls back on it; gifted subs fall
 * back on the gift alert first.
 */
export function testOf(
  { platform, eventType, detail, giftId }: AlertTarget & { giftId?: string },
  config: LocalAlertConfig,
  /** Where an alert for every platform is tried. */
  usual: PlatformId = 'twitch',
): TestAlertRequest {
  if (platform !== 'all' || eventType !== 'all')
    return { platform: platform === 'all' ? usual : platform, eventType, detail, ...(giftId && { giftId }) }
  const borrowing = alertCards(config).find(
    (card) => card.platform === 'all' && !['all', 'gifted-sub'].includes(card.eventType) && !card.rule,
  )
  return { platform: usual, eventType: borrowing?.eventType ?? UNKNOWN_EVENT }
}
