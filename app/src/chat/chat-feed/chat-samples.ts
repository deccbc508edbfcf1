/*
 * Builds a short, fixed list of made-up chat lines for one platform. TikTok gets one more, whose
 * text is the marker that `createChatRow` draws as a viewer who joined.
 */
import { type PlatformId, previewPlatforms } from '../../base/core/platforms.ts'
import type { ChatWidgetLine } from './chat-widget-line.ts'

/** The oldest first. */
export function chatSamples(platform: PlatformId): ChatWidgetLine[] {
  const said: Omit<ChatWidgetLine, 'id' | 'platform'>[] = [
    { authorName: 'Sample viewer', message: `Hello from ${previewPlatforms[platform]}! 💜` },
    {
      authorName: 'River',
      role: 'moderator',
      message: 'This is a longer sample message. Thank you for making everyone feel welcome in your stream!',
    },
    ...(platform === 'tiktok' ? [{ authorName: 'Skyler', message: '[QIV_VIEWER_JOIN]' }] : []),
  ]
  // The ids come from the place in the list, so repeated calls give the same ones.
  return said.map((line, place) => ({ id: `sample-${place}`, platform, ...line }))
}
