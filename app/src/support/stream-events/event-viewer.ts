import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import type { AlertEvent } from './alert-event.ts'

/** The last deed of a sentence: whoever calls themselves "Ada followed" goes by all of it. */
const DEED =
  /^(.+)\s(?:—|(?:re)?subscribed\b|(?:followed|gifted|cheered|sent|redeemed|bought|donated|raided|became|just|is (?:raiding|hosting))\b)/isu

type Named = Pick<
  AlertEvent,
  | 'platform'
  | 'title'
  | 'message'
  | 'source'
  | 'senderName'
  | 'senderUsername'
  | 'viewerName'
  | 'viewerLogin'
  | 'viewerId'
  | 'createdAt'
>

/**
 * Who caused an event. Some rows don't say, and those that earlier versions saved: there it is who their sentence begins
 * with. What TikTok's page shows has that sentence in its message.
 */
export function eventViewer(event: Named): Viewer {
  const { platform = '', senderName, senderUsername, viewerName, viewerLogin, viewerId, createdAt } = event
  const sentence = (event.source === 'direct-tiktok' && event.message) || (event.title ?? '')
  const account = senderUsername || viewerLogin
  return {
    name: senderName || viewerName || (DEED.exec(sentence)?.[1] ?? sentence),
    platform: platform.toLowerCase(),
    ...(viewerId && { id: viewerId }),
    ...(account && { account }),
    ...(createdAt && { at: createdAt }),
  }
}
