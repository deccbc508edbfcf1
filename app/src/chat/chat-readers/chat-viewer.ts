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

/** What decides whether a viewer, and a line of theirs, may stand on stream. */
export type ViewerJudge = Pick<StreamWords, 'name' | 'isRemoved' | 'line'>

/** A viewer who is known with the service's time, by this computer's. */
export function byOurTime(viewer: Viewer, clock: { here(moment: number): number }): Viewer {
  const { at, ...others } = viewer
  // This computer reads TikTok's chat by itself, and by its own clock.
  const moment = others.platform === 'tiktok' ? Date.parse(at ?? '') : clock.here(Date.parse(at ?? ''))
  return Number.isNaN(moment) ? others : { ...others, at: new Date(moment).toISOString() }
}

/** The judge of viewers who are kept with the service's time. Removals and support have this computer's. */
export function wordsByServiceTime(words: ViewerJudge, clock: { here(moment: number): number }): ViewerJudge {
  const ours = (viewer: Viewer) => byOurTime(viewer, clock)
  return {
    isRemoved: (viewer) => words.isRemoved(ours(viewer)),
    line: (line, viewer) => words.line(line, ours(viewer)),
    name: (viewer) => words.name(typeof viewer === 'string' ? viewer : ours(viewer)),
  }
}
