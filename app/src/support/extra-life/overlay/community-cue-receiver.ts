import { record } from '../../../base/core/normalize.ts'
import { isFresh, REACTION_EVENT, type ReactionSignal } from '../reaction-signal.ts'
import { isPrivatePage } from './private-page.ts'

export interface CueReceiver {
  /** Takes the cue of every answer, also when there is none. */
  receive(cue: unknown): void
}

/** Celebrates each new moment of the community once. What a page finds when it opens is history. */
export function createExtraLifeCueReceiver(page: Document = document): CueReceiver {
  let isFirst = true
  let last: unknown
  return {
    receive(cue) {
      const { id, at } = record(cue)
      const isNews = !isFirst && typeof id === 'string' && id !== '' && id !== last
      if (isFirst || isNews) last = id
      isFirst = false
      if (!isNews || isPrivatePage() || page.hidden || !isFresh(at, Date.now())) return
      const detail = { type: REACTION_EVENT, kind: 'community', id, at } as ReactionSignal
      page.dispatchEvent(new CustomEvent(REACTION_EVENT, { detail }))
    },
  }
}
