import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import { eventViewer } from '../../stream-events/event-viewer.ts'
import type { OverlayAlert } from '../overlay-alert.ts'

/**
 * The alert as it may stand on stream now; nothing of a viewer who was removed. Names and words that the creator keeps off
 * the stream are left out of it, and whoever gave something is thanked all the same.
 */
export function fitForStream(alert: OverlayAlert, words: StreamWords): OverlayAlert | undefined {
  const { title, message, senderName, viewerName, source, arcadeGame } = alert
  const viewer = eventViewer(alert)
  if (words.isRemoved(viewer)) return undefined
  const placements = arcadeGame?.placements?.map((place) => ({ ...place, name: words.name(String(place.name)) }))
  return {
    ...alert,
    ...(title && { title: words.sentence(title, viewer) }),
    ...(message && {
      message: source === 'direct-tiktok' ? words.sentence(message, viewer) : words.message(message, viewer),
    }),
    ...(senderName && { senderName: words.name(viewer) }),
    ...(placements && { arcadeGame: { ...arcadeGame!, placements } }),
    ...(viewerName && { viewerName: words.name(viewer) }),
  }
}
