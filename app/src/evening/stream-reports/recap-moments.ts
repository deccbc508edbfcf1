import { text } from '../../base/core/normalize.ts'
import type { RecapMoment, StreamRecap } from './stream-recap.ts'

export const MOST_MARKERS = 100
const MOST_ATTACHED = 100
const MOST_MOMENTS = 200
const LONGEST_TITLE = 120

/** The title of a marked moment; empty when nothing was typed. */
export function momentTitle(title: unknown): string {
  return typeof title === 'string' ? text(title.trim(), LONGEST_TITLE) : ''
}

/** For moments that don't say how much they matter. A lively chat brings questions and removals by the hundred. */
const usualWorth: Partial<Record<RecapMoment['type'], number>> = {
  clip: Number.POSITIVE_INFINITY,
  raid: 5000,
  giveaway: 5000,
  question: -1,
  moderation: -1,
}

const worthOf = ({ type, worth }: RecapMoment) => worth ?? usualWorth[type] ?? 0

/** Of equal worth, the newest. */
function greatest(moments: readonly RecapMoment[], most: number): RecapMoment[] {
  const byWorth = moments.toReversed().sort((one, other) => worthOf(other) - worthOf(one))
  return byWorth.slice(0, Math.max(0, most))
}

/** Those that the creator marked or tied a video to stay. Of the others, the small ones give way to what is great. */
export function retainMoments(moments: readonly RecapMoment[]): RecapMoment[] {
  if (moments.length <= MOST_MARKERS) return [...moments]
  const kept = new Set<RecapMoment>()
  const keep = (kind: (moment: RecapMoment) => boolean, most: number) => {
    for (const moment of moments.filter(kind).slice(-most)) kept.add(moment)
  }
  const isMarker = ({ type }: RecapMoment) => type === 'marker'
  const isPlain = (moment: RecapMoment) => !isMarker(moment) && !moment.clipFile
  keep(isMarker, MOST_MARKERS)
  keep((moment) => !isMarker(moment) && moment.clipFile !== undefined, MOST_ATTACHED)
  for (const moment of greatest(moments.filter(isPlain), MOST_MOMENTS - kept.size)) kept.add(moment)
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
  const isIt = (moment: RecapMoment) => moment.type === 'marker' && moment.referenceId === referenceId
  if (!recap.moments.some(isIt)) throw new Error('That marked moment is no longer available. Refresh recaps.')
  return { ...recap, moments: recap.moments.map((moment) => (isIt(moment) ? { ...moment, title: renamed } : moment)) }
}
