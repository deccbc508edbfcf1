import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { OverlayAlert } from '../overlay-alert.ts'

/** The alert without names and words that the creator keeps off the stream. Whoever gave something is thanked all the same. */
export function fitForStream(alert: OverlayAlert, words: StreamWords): OverlayAlert {
  const { title, message, senderName, viewerName, source, arcadeGame } = alert
  const placements = arcadeGame?.placements?.map((place) => ({ ...place, name: words.name(String(place.name)) }))
  return {
    ...alert,
    ...(title && { title: words.sentence(title) }),
    // What TikTok's page shows says there whom it is about.
    ...(message && { message: source === 'direct-tiktok' ? words.sentence(message) : words.message(message) }),
    ...(senderName && { senderName: words.name(senderName) }),
    ...(placements && { arcadeGame: { ...arcadeGame!, placements } }),
    ...(viewerName && { viewerName: words.name(viewerName) }),
  }
}
