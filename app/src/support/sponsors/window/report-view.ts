/*
 * Turns a finished sponsor report into page elements, and neither loads nor keeps anything.
 * `drawReport` puts the parts in order: the range, the figures, the command bars and the streams.
 * The small functions above it choose the wording, above all where a value is missing, so that a
 * gap reads differently from a zero.
 */
import { counted } from '../../../base/core/counted.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { sponsorPlatforms } from '../sponsor-ledger.ts'
import type { SponsorReport, SponsorReportStream } from '../sponsor-report.ts'
import {
  commandsHeading,
  formatDate,
  goalWords,
  type ReportFigure,
  reportFigures,
  streamCells,
  streamHeads,
} from '../sponsor-report-words.ts'

const nothingCounted =
  'No streams counted in this period yet. Counting starts when Dazivo Dirududov is running and your Foreground & Sponsors source is open.'

const shortDate = (value: string) => new Date(value).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })

/**
 * A report without a start covers everything, so its range begins with "All time" in place of a
 * date.
 */
function rangeWords({ from, to, streams }: SponsorReport): string {
  return `${from ? shortDate(from) : 'All time'} – ${formatDate(to)} · ${counted(streams.length, 'stream')}`
}

/**
 * The split is worth telling only when both formats were on screen: 90 and 30 give " (90
 * landscape, 30 portrait)", while 120 and 0 give nothing. The leading space lets it follow other
 * words.
 */
function formatMinutes({ totals: { minutesLandscape, minutesPortrait } }: SponsorReport): string {
  return minutesLandscape > 0 && minutesPortrait > 0
    ? ` (${minutesLandscape} landscape, ${minutesPortrait} portrait)`
    : ''
}

/**
 * Only `undefined` counts as unknown, so a platform that reported 0 is still named. The result is
 * the highest single peak, not a sum: 40 on one platform and 25 on another give "40" with both
 * names behind it. When older peaks were forgotten, the caption says which days the number covers.
 */
function peakFigure({ peakViewers: peaks, peaksForgotten }: SponsorReport): ReportFigure {
  const known = sponsorPlatforms.filter((platform) => peaks[platform] !== undefined)
  const counts = peaksForgotten ? 'peak viewers of the last 30 days' : 'peak viewers'
  if (known.length === 0) return [peaksForgotten ? 'Not known' : 'Not reported', counts]
  const highest = Math.max(...known.map((platform) => peaks[platform]!))
  return [String(highest), `${counts} (${known.map((platform) => platformNames[platform]).join(', ')})`]
}

/**
 * The goal and the peak keep their places even when there is nothing to show, with words instead
 * of a number.
 */
function figuresOf(report: SponsorReport): ReportFigure[] {
  const { goal } = report
  return [
    ...reportFigures(report, formatMinutes(report)),
    goal ? [`${goal.percent}%`, goalWords(goal)] : ['No goal', 'goal progress'],
    peakFigure(report),
  ]
}

/** A platform without uses is listed too: nobody has to wonder whether its chat was counted. */
function drawCommands({ totals: { commands } }: SponsorReport): HTMLElement {
  // At least 1, so that a report without any uses draws empty bars instead of dividing by zero.
  // Otherwise the busiest platform fills its bar: with 8 as the most, 2 uses give 25%.
  const most = Math.max(1, ...Object.values(commands))
  const rows = sponsorPlatforms.map((platform) => {
    const uses = commands[platform] ?? 0
    const filled = element('span')
    filled.style.width = `${(uses / most) * 100}%`
    return element(
      'li',
      { 'data-platform': platform },
      element('span', { text: platformNames[platform] }),
      element('span', { class: 'sponsorBar', 'aria-hidden': 'true' }, filled),
      element('b', { text: String(uses) }),
    )
  })
  return element('ul', { class: 'sponsorCommands', 'aria-label': commandsHeading }, ...rows)
}

/**
 * An empty period gets an explanation instead of a table with only a head. Otherwise each stream
 * becomes one row, and the cells from `streamCells` have to keep the order of `streamHeads`.
 */
function drawStreams(streams: readonly SponsorReportStream[]): HTMLElement {
  if (streams.length === 0) return element('p', { class: 'help', text: nothingCounted })
  const row = (tag: 'th' | 'td', cells: readonly string[]) =>
    element('tr', {}, ...cells.map((text) => element(tag, { dir: 'auto', text })))
  const rows = streams.map((stream) => row('td', streamCells(stream, shortDate)))
  const table = element(
    'table',
    { class: 'table' },
    element('thead', {}, row('th', streamHeads)),
    element('tbody', {}, ...rows),
  )
  return element('div', { class: 'sponsorStreams' }, table)
}

/** What a sponsor got, as its creator sees it. */
export function drawReport(report: SponsorReport): HTMLElement[] {
  const figures = figuresOf(report).map(([figure, caption]) =>
    element('div', {}, element('b', { text: figure }), element('span', { dir: 'auto', text: caption })),
  )
  return [
    element('p', { class: 'caption', text: rangeWords(report) }),
    element('div', { class: 'sponsorFigures' }, ...figures),
    element('strong', { text: commandsHeading }),
    drawCommands(report),
    drawStreams(report.streams),
  ]
}
