import { isFromRemovedViewer, type RemovedViewer } from '../../../chat/chat-rules/removed-viewer.ts'
import { alertHeadline } from './alert-headline.ts'
import type { PageAlert } from './page-alert.ts'

const UNNAMED = 'A viewer'

/** Those of the removed viewers whom the card names. */
function namedOn(alert: PageAlert, removed: readonly RemovedViewer[]): RemovedViewer[] {
  const { _givers: givers = [] } = alert
  const events =
    givers.length > 1 ? givers.map((senderName) => ({ ...alert, senderName, senderUsername: '' })) : [alert]
  return removed.filter((viewer) => events.some((event) => isFromRemovedViewer(viewer, event)))
}

export function namesRemovedViewer(alert: PageAlert, removed: readonly RemovedViewer[]): boolean {
  return namedOn(alert, removed).length > 0
}

/**
 * Takes a removed viewer's name, words and picture off a card that has yet to be shown. Answers whether it is still
 * shown: what others gave is, and support whose message alone was removed.
 */
export function withoutRemovedViewers(alert: PageAlert, removed: readonly RemovedViewer[]): boolean {
  const named = namedOn(alert, removed)
  if (named.length === 0) return true
  if (named.some(({ banned }) => banned) && (alert._givers?.length ?? 1) < 2) return false
  const { before, after } = alertHeadline(alert)
  const ownPicture = alert.visualUrl === alert.profileImageUrl
  Object.assign(alert, {
    title: `${before}${UNNAMED}${after}`,
    senderName: UNNAMED,
    _givers: [UNNAMED],
    message: '',
    profileImageUrl: '',
    ...(ownPicture && { visualUrl: '' }),
  })
  for (const field of ['senderUsername', 'viewerId', 'viewerLogin', 'viewerName'] as const) delete alert[field]
  return true
}
