/*
 * Limits how many moments a recap keeps and lets the creator rename a marked one. Both work on
 * copies: the arrays and recaps handed in stay as they were, so callers must use what is returned.
 */
import { text } from '../core/normalize.ts'
import type { RecapMoment, StreamRecap } from './stream-recap.ts'

export const MOST_MARKERS = 100
const MOST_ATTACHED = 100
const MOST_MOMENTS = 200
const LONGEST_TITLE = 120

/** The title of a marked moment; empty when nothing was typed. */
export function momentTitle(title: unknown): string {
  return typeof title === 'string' ? text(title.trim(), LONGEST_TITLE) : ''
}

/** Plain moments give way first; those that the creator marked or tied a video to stay. */
export function retainMoments(moments: readonly RecapMoment[]): RecapMoment[] {
  // Up to 100 moments can't exceed any of the limits, so they are only copied.
  if (moments.length <= MOST_MARKERS) return [...moments]
  const markers = moments.filter(({ type }) => type === 'marker').slice(-MOST_MARKERS)
  const attached = moments.filter(({ type, clipFile }) => type !== 'marker' && clipFile).slice(-MOST_ATTACHED)
  // With 30 markers, 20 attached and 400 others, room is 150 and the last 150 others stay. At 100
  // and 100 it is 0, and `slice(-0)` would keep them all, hence the check below.
  const room = MOST_MOMENTS - markers.length - attached.length
  const others = moments.filter(({ type, clipFile }) => type !== 'marker' && !clipFile)
  const kept = new Set([...markers, ...attached, ...(room > 0 ? others.slice(-room) : [])])
  // Filtering the original list keeps its order, which the three joined groups would lose.
  return moments.filter((moment) => kept.has(moment))
}

export function renameStreamMoment(
  recap: StreamRecap,
  creatorId: string,
  referenceId: string,
  title: unknown,
): StreamRecap {
  if (!creatorId || recap.creatorId !== creatorId) throw new Error('This recap belongs to another creator.')
  const renamed = momentTitle(title)
  if (!renamed) throw new Error('Enter a label for this moment.')
  // Other moments may carry the same reference, so the type counts too.
  const isIt = (moment: RecapMoment) => moment.type === 'marker' && moment.referenceId === referenceId
  if (!recap.moments.some(isIt)) throw new Error('That marked moment is no longer available. Refresh recaps.')
  return { ...recap, moments: recap.moments.map((moment) => (isIt(moment) ? { ...moment, title: renamed } : moment)) }
}
