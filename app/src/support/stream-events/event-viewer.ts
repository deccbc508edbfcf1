import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import type { AlertEvent } from './alert-event.ts'

/** The last deed of a sentence: whoever calls themselves "Ada followed" goes by all of it. */
const DEED =
  /^(.+)\s(?:—|(?:re)?subscribed\b|(?:followed|gifted|cheered|sent|redeemed|bought|donated|raided|became|just|is (?:raiding|hosting))\b)/isu

type Named = Pick<
  AlertEvent,
  'platform' | 'title' | 'senderName' | 'senderUsername' | 'viewerName' | 'viewerLogin' | 'viewerId' | 'createdAt'
>

/** Who caused an event. Some rows don't say, and those that earlier versions saved: there it is who their title begins with. */
export function eventViewer(event: Named): Viewer {
  const { platform = '', title = '', senderName, senderUsername, viewerName, viewerLogin, viewerId, createdAt } = event
  const account = senderUsername || viewerLogin
  return {
    name: senderName || viewerName || (DEED.exec(title)?.[1] ?? title),
    platform: platform.toLowerCase(),
    ...(viewerId && { id: viewerId }),
    ...(account && { account }),
    ...(createdAt && { at: createdAt }),
  }
}
