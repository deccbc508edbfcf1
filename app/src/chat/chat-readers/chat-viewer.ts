import type { Viewer } from '../chat-rules/viewer.ts'
import { shownName } from './chat-display-name.ts'
import type { ChatLine } from './chat-message.ts'

/** Who wrote a line, for whoever asks about them later. */
export function chatViewer(line: ChatLine): Viewer {
  const { platform, authorId, authorUsername, authorHandle, publishedAt } = line
  const account = authorUsername || authorHandle
  return {
    name: shownName(line),
    platform,
    ...(authorId && { id: authorId }),
    ...(account && { account }),
    ...(publishedAt && { at: publishedAt }),
  }
}
