/*
 * Turns a recap into what the report shows: a list of figures, a sentence comparing its chat with
 * an earlier stream, and a table by platform. figuresOf and rowsOf gather the values, and
 * createFigures and createFiguresByPlatform make elements of them. Nothing is kept between calls.
 */
import { countText } from '../../../base/core/counted.ts'
import { localDay } from '../../../base/core/local-day.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { directTikTokViewerMetrics } from '../../../chat/tiktok/live-analytics.ts'
import { recapEnd } from '../recap-session.ts'
import { dayOf, giftsOnTikTok, streamedOn, supportOf } from '../recap-words.ts'
import { audienceMetrics, chatRateComparison } from '../stream-audience.ts'
import { recapPlatforms, type StreamRecap } from '../stream-recap.ts'
import { type PlatformRow, streamReportData } from '../stream-report.ts'
import { createPlatformTable } from './platform-table.ts'

export interface ShownReport {
  recap: StreamRecap
  /** The stream before it that can be compared with it. */
  previous: StreamRecap | undefined
  /** Its session runs now. */
  running: boolean
}

function createFigure([label, value]: readonly [string, string]): HTMLElement {
  return element('div', {}, element('dt', { text: label }), element('dd', { text: value }))
}

function figuresOf(recap: StreamRecap): [string, string][] {
  const { totals, analytics } = recap
  const end = recapEnd(recap)
  // TikTok's peak comes from its own direct metrics, the others from the audience. A platform
  // without a peak is left out, while a peak of 0 stays.
  const peaks = recapPlatforms.flatMap((platform) => {
    const { peak } =
      platform === 'tiktok'
        ? directTikTokViewerMetrics(analytics?.directTikTok, end)
        : audienceMetrics(analytics?.audience, platform, end)
    return peak === undefined ? [] : { platform, peak }
  })
  // Undefined when no platform has a peak. With equal peaks the one that comes first in
  // recapPlatforms wins, because sorting keeps their order.
  const [highest] = peaks.toSorted((one, other) => other.peak - one.peak)
  // Adds up the lengths of the lists, so somebody who is in two of them counts twice.
  const chatters = Object.values(analytics?.chatters ?? {}).reduce((sum, { length }) => sum + length, 0)
  const figures: [string, string][] = [
    ['Messages', countText(totals.chat)],
    ['Questions', countText(totals.question)],
    ['Support', countText(supportOf(recap))],
    ['Raids', countText(totals.raid)],
  ]
  // Goes in at index 1, right after the messages. When the lists were capped the number is a lower
  // bound, and 50 is written as 50+.
  if (chatters > 0)
    figures.splice(1, 0, ['People in chat', `${countText(chatters)}${analytics?.chattersCapped ? '+' : ''}`])
  // The platforms are read at different moments, so nobody knows how many watched everywhere at once.
  const place = peaks.length > 1 ? `Peak on ${platformNames[highest!.platform]}` : 'Most viewers at once'
  if (highest) figures.push([place, countText(highest.peak)])
  return figures
}

export function createFigures(recap: StreamRecap): HTMLElement[] {
  return figuresOf(recap).map(createFigure)
}

/** Only of a stream that is over: the first quiet minutes say nothing of an evening. */
export function comparisonOf({ recap, previous }: Pick<ShownReport, 'recap' | 'previous'>): string {
  // An empty text means that there is nothing to compare: the stream still runs, has no comparable
  // one before it, or the change is unknown.
  if (!recap.endedAt) return ''
  const { comparable, change } = chatRateComparison(recap, previous)
  if (!comparable || change === undefined || !previous) return ''
  const sameDay = localDay(previous.startedAt) === localDay(recap.startedAt)
  const day = sameDay ? 'earlier that day' : `on ${dayOf(previous.startedAt)}`
  // The change is in percent on top of the earlier rate, so 100 means twice as lively. It is
  // rounded to one decimal: 250 gives 25 + 10 = 35, and a tenth of that is 3.5 times.
  if (change >= 100) return `Chat was ${countText(Math.round(change / 10 + 10) / 10)} times as lively as ${day}.`
  const percent = Math.abs(Math.round(change))
  // Works on the rounded number: a change of 4.4 becomes 4 and counts as equal, while 4.6 becomes
  // 5 and is told as 5% livelier.
  if (percent < 5) return `Chat was as lively as ${day}.`
  return `Chat was ${percent}% ${change > 0 ? 'livelier' : 'quieter'} than ${day}.`
}

/** Only platforms that the stream was on are worth a look of their own. */
export function rowsOf(recap: StreamRecap): PlatformRow[] {
  const shown = streamedOn(recap)
  return streamReportData(recap)
    .filter(({ platform }) => shown.some((known) => known === platform))
    .map((row) => {
      // Null means not recorded and has to stay null, since adding to it would make a number of
      // it. Otherwise the gifts are added in a copy of the row: 3 supporters and 4 gifts give 7.
      if (row.platform !== 'tiktok' || row.supporters === null) return row
      return { ...row, supporters: row.supporters + giftsOnTikTok(recap.analytics) }
    })
}

export function createFiguresByPlatform(recap: StreamRecap): HTMLElement {
  // Keeps a count that was never taken apart from a real 0.
  const known = (count: number | null) => (count === null ? 'Not recorded' : countText(count))
  const rows = rowsOf(recap).map(({ platform, label, messages, questions, supporters, raids }) => ({
    platform,
    label,
    figures: [countText(messages), known(questions), known(supporters), known(raids)],
  }))
  // The headings follow the order in which the figures were put together above.
  return createPlatformTable(['Messages', 'Questions', 'Support', 'Raids'], rows)
}
