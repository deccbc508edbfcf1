import { type AlertEvent, CONTROL_PLATFORM } from './alert-event.ts'

/**
 * A word of the service itself, or news of viewers whom the assistant reads on TikTok's own page and knows from there:
 * whoever counts or shows viewers leaves these rows of the feed out.
 */
export function isToldElsewhere({ platform }: Pick<AlertEvent, 'platform'>, tiktokDirect: boolean): boolean {
  return platform === CONTROL_PLATFORM || (tiktokDirect && platform?.toLowerCase() === 'tiktok')
}
