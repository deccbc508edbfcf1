/*
 * Words the figures of a sponsor report for people, without any markup. The report's tiles, parts
 * and table rows each have a function here that returns plain strings in reading order, and
 * platforms follow the order of the ledger's list. Escaping is left to whoever builds a page from
 * them.
 */
import { platformNames } from '../../base/core/platforms.ts'
import { sponsorPlatforms } from './sponsor-ledger.ts'
import type { PlatformCounts, SponsorReport, SponsorReportStream } from './sponsor-report.ts'

/** A day as people write it. A day without a time is one where the creator lives. */
export function formatDate(value: string): string {
  // A bare day would be read as midnight UTC and show as the day before west of Greenwich. With a
  // time added it is read as local. Text that is no date comes back as it was.
  const date = new Date(value.length === 10 ? `${value}T00:00` : value)
  if (Number.isNaN(date.getTime())) return value
  return date.toLocaleDateString('en-US', { year: 'numeric', month: 'short', day: 'numeric' })
}

function peakWords(counts: PlatformCounts, between: string): string {
  // A peak of 0 is known and is listed; only a missing one is left out.
  const known = sponsorPlatforms.filter((platform) => counts[platform] !== undefined)
  return known.map((platform) => `${platformNames[platform]} ${counts[platform]}`).join(between)
}

export type ReportFigure = [figure: string, counts: string]

/** What a sponsor asks for first. `formats` may say how the minutes fall to the formats. */
export function reportFigures({ totals }: SponsorReport, formats = ''): ReportFigure[] {
  return [
    [String(totals.minutes), `minutes on screen${formats}`],
    [String(totals.shown), 'times shown'],
    [String(totals.commandTotal), 'chat command uses'],
  ]
}

export const goalWords = ({ name, current, target }: NonNullable<SponsorReport['goal']>) =>
  `${name}: ${current} of ${target}`

export const commandsHeading = 'Chat command uses by platform'

export const reportRange = ({ from, to }: SponsorReport) =>
  `${from ? formatDate(from) : 'All time'} – ${formatDate(to)}`

/** What stands beneath the figures: each part under its heading. */
export function reportParts({
  totals,
  goal,
  peakViewers,
  peaksForgotten,
}: SponsorReport): [heading: string, words: string][] {
  const uses = sponsorPlatforms.map((platform) => `${platformNames[platform]}: ${totals.commands[platform] ?? 0}`)
  // Undefined without a goal, but then it isn't used. An empty reward adds nothing to the line.
  const reward = goal?.reward && ` · Reward: ${goal.reward}`
  const known = peakWords(peakViewers, ' · ')
  // Peaks that are still known come first, then the note that others are gone.
  const peak = peaksForgotten
    ? `${known && `${known}. `}Viewer counts from more than 30 days ago are no longer known.`
    : known || 'Not reported by the connected platforms for these streams.'
  const parts: [string, string][] = [[commandsHeading, uses.join(' · ')]]
  if (goal) parts.push(['Sponsor goal', `${goalWords(goal)} (${goal.percent}%)${reward}`])
  return [...parts, ['Peak viewers', peak]]
}

export const streamHeads = ['Date', 'Stream', 'Minutes', 'Times shown', 'Command uses', 'Peak viewers']

/** A stream's row beneath `streamHeads`. */
export function streamCells(stream: SponsorReportStream, dateWords = formatDate): string[] {
  const { startedAt, title, minutes, shown, commands, peakViewers } = stream
  // In the order of the heads above: a count moved here has to move there too.
  const counts = [minutes, shown, commands].map(String)
  return [dateWords(startedAt), title || 'Stream', ...counts, peakWords(peakViewers, ', ') || '—']
}
