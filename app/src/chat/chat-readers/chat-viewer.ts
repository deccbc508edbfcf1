import type { StreamWords } from '../chat-rules/stream-words.ts'
import type { Viewer } from '../chat-rules/viewer.ts'
import { type Named, shownName } from './chat-display-name.ts'
import type { ChatLine } from './chat-message.ts'

/** What of a line tells who wrote it. */
export type WrittenBy = Named & Pick<ChatLine, 'platform' | 'authorId' | 'authorHandle' | 'publishedAt'>

/** Who wrote a line, for whoever asks about them later. */
export function chatViewer(line: WrittenBy): Viewer {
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

/** The judge of viewers who are kept with the service's time. Removals and support have this computer's. */
export function wordsByServiceTime(
  words: Pick<StreamWords, 'name' | 'isRemoved'>,
  { here }: { here(moment: number): number },
): Pick<StreamWords, 'name' | 'isRemoved'> {
  const ours = ({ at, ...viewer }: Viewer): Viewer => {
    const moment = here(Date.parse(at ?? ''))
    return Number.isNaN(moment) ? viewer : { ...viewer, at: new Date(moment).toISOString() }
  }
  return {
    isRemoved: (viewer) => words.isRemoved(ours(viewer)),
    name: (viewer) => words.name(typeof viewer === 'string' ? viewer : ours(viewer)),
  }
}
