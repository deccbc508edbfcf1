import { holdsRemovedWords, isTakenBack, type RemovedViewer } from '../../../chat/chat-rules/removed-viewer.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import { EVERY_REWARD } from '../../stream-events/reward-id.ts'
import { alertHeadline } from './alert-headline.ts'
import type { PageAlert } from './page-alert.ts'

/** Whether the card is a redemption of one of these rewards. A test, whose id is a text, is none. */
export function isSilenced({ eventType, giftId, id }: PageAlert, rewards: readonly string[]): boolean {
  if (eventType !== 'Channel Points' || typeof id === 'string') return false
  return rewards.includes(EVERY_REWARD) || (giftId !== undefined && rewards.includes(giftId))
}

/** Whether the card names somebody who is banned or timed out. */
export function namesBannedViewer(alert: PageAlert, removed: readonly RemovedViewer[]): boolean {
  const { _givers: givers = [] } = alert
  const events =
    givers.length > 1 ? givers.map(({ name }) => ({ ...alert, senderName: name, senderUsername: '' })) : [alert]
  return removed.some((viewer) => events.some((event) => isTakenBack(viewer, event)))
}

/** Whether the card shows a message that was removed. */
export function showsRemovedWords(alert: PageAlert, removed: readonly RemovedViewer[]): boolean {
  return removed.some((viewer) => holdsRemovedWords(viewer, alert))
}

/**
 * Takes removed words, and the names of banned viewers, off a card that has yet to be shown. Answers whether it is still
 * shown: only a banned viewer's own support isn't.
 */
export function withoutRemovedViewers(alert: PageAlert, removed: readonly RemovedViewer[]): boolean {
  if (showsRemovedWords(alert, removed)) alert.message = ''
  if (!namesBannedViewer(alert, removed)) return true
  if ((alert._givers?.length ?? 1) < 2) return false
  const { before, after } = alertHeadline(alert)
  const ownPicture = alert.visualUrl === alert.profileImageUrl
  Object.assign(alert, {
    title: `${before}${unnamedViewer}${after}`,
    senderName: unnamedViewer,
    _givers: [{ name: unnamedViewer, quantity: alert.giftQuantity ?? 1 }],
    message: '',
    profileImageUrl: '',
    ...(ownPicture && { visualUrl: '' }),
  })
  for (const field of ['senderUsername', 'viewerId', 'viewerLogin', 'viewerName'] as const) delete alert[field]
  return true
}
