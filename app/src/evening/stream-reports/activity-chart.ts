/*
 * Turns counts kept per minute and platform into the bars of a chart. `countsOf` adds up one
 * minute for the chosen platform or for all of them. `activityChart` lays those sums out from
 * minute 0, notes the busiest minute and gathers neighbouring minutes into at most 90 bars.
 */
import type { PlatformId } from '../../base/core/platforms.ts'
import { MOST_MINUTES } from './stream-analytics.ts'
import type { MinuteCounts, StreamAnalytics } from './stream-recap.ts'

const MOST_BINS = 90

export type ChartPlatform = PlatformId | 'all'

/** One bar: the minutes from `from` up to but not including `to`. */
export interface ActivityBin {
  from: number
  to: number
  messages: number
  /** Support and raids. */
  support: number
}

export interface ActivityChart {
  lastMinute: number
  bins: ActivityBin[]
  busiest: { minute: number; messages: number }
}

function countsOf(minute: Partial<Record<PlatformId, MinuteCounts>> = {}, platform: ChartPlatform) {
  const shown = platform === 'all' ? Object.values(minute) : [minute[platform]]
  const sum = { messages: 0, support: 0 }
  for (const counts of shown) {
    sum.messages += counts?.chat ?? 0
    sum.support += (counts?.support ?? 0) + (counts?.raid ?? 0)
  }
  return sum
}

/** What happened by the minute, in as many bars as can be told apart; nothing when nothing was recorded. */
export function activityChart(
  minutes: StreamAnalytics['minutes'] | undefined,
  elapsedSeconds: number,
  platform: ChartPlatform = 'all',
): ActivityChart | undefined {
  const recorded = Object.keys(minutes ?? {}).map(Number)
  if (!minutes || recorded.length === 0) return undefined
  // Both the elapsed time and the records can set the end: 125 seconds give minute 2, but a record
  // at minute 5 makes it 5.
  const lastMinute = Math.max(Math.min(Math.floor(elapsedSeconds / 60), MOST_MINUTES - 1), ...recorded)
  const counts = Array.from({ length: lastMinute + 1 }, (_, minute) => countsOf(minutes[minute], platform))
  const busiest = { minute: 0, messages: 0 }
  for (const [minute, { messages }] of counts.entries()) {
    // Only a higher count replaces the leader, so a tie keeps the earlier minute.
    if (messages > busiest.messages) Object.assign(busiest, { minute, messages })
  }
  const count = Math.min(MOST_BINS, counts.length)
  // With 200 minutes and 90 bars the edges run 0, 2, 4, 6, 8, 11, so widths differ by at most one
  // minute and no bar is empty.
  const edge = (bin: number) => Math.floor((bin * counts.length) / count)
  const bins = Array.from({ length: count }, (_, bin): ActivityBin => {
    const held = counts.slice(edge(bin), edge(bin + 1))
    const sum = (what: 'messages' | 'support') => held.reduce((all, minute) => all + minute[what], 0)
    return { from: edge(bin), to: edge(bin + 1), messages: sum('messages'), support: sum('support') }
  })
  return { lastMinute, bins, busiest }
}
