/*
 * Selects and orders reports for a list, and puts a report's completeness and its moments into
 * plain text. Markers and clips are the moments that count throughout: for the filter, for the
 * search and for the planning text. Searching keeps each report's lowercased text by object
 * identity, so a changed report has to be a new object to be found by its new words. Gaps in
 * collection are told apart by length alone, as sleep or as brief stops.
 */
import { counted } from '../../base/core/counted.ts'
import { localDay } from '../../base/core/local-day.ts'
import { momentKind, momentOffset, reviewableMoments } from './moment-review.ts'
import { wasAsleep } from './recap-session.ts'
import { recapStreamTitle } from './recap-title.ts'
import type { StreamRecap } from './stream-recap.ts'

export const recapFilters = ['all', 'moments', 'ended', 'unfinished'] as const
export type RecapFilter = (typeof recapFilters)[number]

export interface RecapBrowseInput {
  query: string
  /** The first and the last day of the computer's calendar, as YYYY-MM-DD; empty for no bound. */
  from: string
  to: string
  filter: RecapFilter
}

/**
 * The record type demands an entry for each filter name, so a new name in the list won't compile
 * without its rule. A paused report without an end counts as unfinished.
 */
const keeps: Readonly<Record<RecapFilter, (recap: StreamRecap) => boolean>> = {
  all: () => true,
  moments: (recap) => reviewableMoments(recap).length > 0,
  ended: ({ endedAt }) => Boolean(endedAt),
  unfinished: ({ endedAt }) => !endedAt,
}

/** Reports never change in place, and a search asks for all of them with every letter. */
const words = new WeakMap<StreamRecap, string>()

/**
 * The fields become one string, so a query can match across the border of two fields. The set
 * keeps a title that many readings repeat from being added again and again.
 */
function searchableText(recap: StreamRecap): string {
  const known = words.get(recap)
  if (known !== undefined) return known
  const text = [
    recapStreamTitle(recap),
    recap.name,
    ...new Set((recap.analytics?.audience ?? []).map(({ title = '' }) => title)),
    ...recap.platforms,
    ...reviewableMoments(recap).map(({ title = '' }) => title),
  ]
    .join(' ')
    .toLocaleLowerCase()
  words.set(recap, text)
  return text
}

/** The reports that were asked for, the newest first. */
export function browseRecaps(recaps: readonly StreamRecap[], input: RecapBrowseInput): StreamRecap[] {
  const { from, to, filter } = input
  const query = input.query.trim().toLocaleLowerCase()
  return recaps
    .filter((recap) => {
      // A filter name without a rule gives undefined here, which drops the report instead of
      // throwing.
      if (!keeps[filter]?.(recap)) return false
      const day = localDay(recap.startedAt)
      // Days in the form YYYY-MM-DD sort as text in calendar order. Both bounds are inclusive:
      // from and to of 2026-10-06 keep that one day.
      if ((from && day < from) || (to && day > to)) return false
      return !query || searchableText(recap).includes(query)
    })
    .sort((one, other) => Date.parse(other.startedAt) - Date.parse(one.startedAt))
}

/**
 * The order decides: a pause outranks a running session, and a running session outranks a recorded
 * end.
 */
function standing({ collectionPausedAt, endedAt }: StreamRecap, active: boolean): string {
  if (collectionPausedAt) return 'Collection is paused; no new audience readings are being collected.'
  if (active) return 'Session in progress; counts may change.'
  if (endedAt) return 'Session end recorded; collection may still be partial.'
  return 'No session end recorded; duration and collection may be incomplete.'
}

/** How complete a report is. `active`: its session runs now. */
export function recapCollectionNote(recap: StreamRecap, active = false): string {
  const { analytics, totals, endedAt } = recap
  // recapEndNow can place the end of a report at the start of its last sleep. That gap then lies
  // behind the report and must not be told as a part of it.
  const collectionGaps = (recap.collectionGaps ?? []).filter(({ startedAt }) => startedAt !== endedAt)
  const sentences = [standing(recap, active)]
  if (!analytics?.collectedFrom) {
    sentences.push('Historical recap: timeline and distinct chatter counts were not recorded.')
  }
  if (totals.connection > 0) {
    sentences.push(
      'Connection changes were recorded. Review connection history; these do not prove an outage or measure lost messages.',
    )
  }
  // One sentence covers several sleeps, while brief stops are counted below. A gap of exactly ten
  // minutes is still brief.
  if (collectionGaps.some(wasAsleep)) {
    sentences.push('This computer was asleep for a while. What happened then isn’t in this report.')
  }
  const brief = collectionGaps.filter((gap) => !wasAsleep(gap))
  if (brief.length > 0) {
    const stops = counted(brief.length, 'brief stop')
    sentences.push(
      `${stops} kept in this report using the ten-minute reconnect gap. Uncollected activity is not filled in.`,
    )
  }
  sentences.push('Missing audience data means not recorded, rather than zero.')
  return sentences.join(' ')
}

/** What of the moments may be shared: times and the creator's own labels. */
export function recapPlanningMoments(recap: Pick<StreamRecap, 'startedAt' | 'moments'>): string {
  const lines = reviewableMoments(recap).map((moment) => {
    // Line breaks and tabs become spaces so that a moment stays on one line. Details and attached
    // file names are left out here, unlike in momentReviewText.
    const title = (moment.title || 'Untitled moment').replace(/[\r\n\t]/g, ' ')
    return [momentOffset(recap.startedAt, moment.occurredAt), momentKind(moment), title].join(' | ')
  })
  if (lines.length === 0) lines.push('No marked moments or clip commands retained.')
  return [
    'Marked moments and clip commands (retained notes)',
    'Times since Dazivo Dirududov started; align with your recording manually.',
    ...lines,
  ].join('\n')
}
