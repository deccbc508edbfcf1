/*
 * Builds what a sponsor is told about one period from the ledger's counts and the recaps of single
 * streams. The period becomes a window of time, the streams that started within it are added up,
 * and each is joined to its recap by id for a title and peak viewers. Times and counts come from
 * the ledger alone, so a stream whose recap is gone still counts. The ledger itself isn't changed.
 */
import type { PlatformId } from '../../base/core/platforms.ts'
import { audienceMetrics } from '../../evening/stream-reports/stream-audience.ts'
import type { StreamRecap } from '../../evening/stream-reports/stream-recap.ts'
import type { OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { normalizeSponsorBanner } from './sponsor-banner.ts'
import { normalizeSponsorDetails, type SponsorDetails, sponsorGoalAmount } from './sponsor-details.ts'
import {
  addSponsorStats,
  emptySponsorStats,
  type SponsorLedger,
  type SponsorStreamStats,
  sponsorGoalTotal,
  sponsorPlatforms,
} from './sponsor-ledger.ts'

export const sponsorReportPeriods = [
  { value: '30d', label: 'Last 30 days' },
  { value: 'campaign', label: 'This campaign' },
  { value: '7d', label: 'Last 7 days' },
] as const
export type SponsorReportPeriod = (typeof sponsorReportPeriods)[number]['value']

/**
 * A platform whose number isn't known is missing here, which is not the same as 0.
 */
export type PlatformCounts = Partial<Record<PlatformId, number>>

export interface SponsorReportStream {
  id: string
  startedAt: string
  title: string
  minutes: number
  shown: number
  commands: number
  peakViewers: PlatformCounts
}

/** What a sponsor got in a period. */
export interface SponsorReport {
  sponsorId: string
  name: string
  period: SponsorReportPeriod
  /** Empty when the period has no start. */
  from: string
  to: string
  /** The newest first. */
  streams: SponsorReportStream[]
  totals: {
    minutes: number
    minutesLandscape: number
    minutesPortrait: number
    shown: number
    commands: PlatformCounts
    commandTotal: number
    goalAdded: number
  }
  peakViewers: PlatformCounts
  /** Among these streams are some so old that nobody knows any more how many watched. */
  peaksForgotten: boolean
  /**
   * Null when the goal is off or has no target. The amounts are already worded, so only the
   * percentage is a number.
   */
  goal: { enabled: true; name: string; reward: string; current: string; target: string; percent: number } | null
}

const DAY = 86_400_000
/** So long a stream's own report is kept, with its viewer counts. */
const REPORTS_KEPT = 30 * DAY
type Recap = Pick<StreamRecap, 'id' | 'name' | 'endedAt' | 'analytics'>

/**
 * The window in milliseconds, both ends included. 7 and 30 days are counted back from this moment,
 * not from midnight.
 */
function windowOf(period: SponsorReportPeriod, { campaignStart, campaignEnd }: SponsorDetails, now: number) {
  if (period === '7d') return { from: now - 7 * DAY, to: now }
  if (period === '30d') return { from: now - 30 * DAY, to: now }
  // Whatever else was asked for is answered with all that is known.
  if (period !== 'campaign') return { from: 0, to: now }
  // Campaign days have no zone and are read as local time, from the first second to the last. The
  // end is never later than now. For a campaign still to come, the start lies after the end, so no
  // stream fits.
  return {
    from: campaignStart ? Date.parse(`${campaignStart}T00:00:00`) : 0,
    to: campaignEnd ? Math.min(now, Date.parse(`${campaignEnd}T23:59:59`)) : now,
  }
}

/**
 * Rounded to tenths: 100 seconds are 16.67 tenths, so 17, which gives 1.7 minutes.
 */
const inMinutes = (seconds: number) => Math.round(seconds / 6) / 10
const secondsOf = ({ landscape, portrait }: SponsorStreamStats) => landscape.seconds + portrait.seconds
const shownOf = ({ landscape, portrait }: SponsorStreamStats) => landscape.shown + portrait.shown
const usesOf = ({ commands }: SponsorStreamStats) => Object.values(commands).reduce((sum, uses) => sum + uses, 0)

function peaksOf(recap: Recap | undefined, now: number): PlatformCounts {
  const audience = recap?.analytics?.audience
  if (!audience) return {}
  // A stream without an end is measured up to now.
  const end = recap.endedAt ? Date.parse(recap.endedAt) : now
  const peaks = sponsorPlatforms.map((platform) => [platform, audienceMetrics(audience, platform, end).peak] as const)
  return Object.fromEntries(peaks.filter(([, peak]) => typeof peak === 'number'))
}

/**
 * The goal's total runs on across periods, so a report on 7 days shows the same progress as one on
 * 30. A target of 0 has to leave early, as the percentage divides by it. 250 of 200 would be 125%,
 * and is shown as 100.
 */
function goalOf(ledger: SponsorLedger, id: string, { goal }: SponsorDetails): SponsorReport['goal'] {
  if (!goal.enabled || goal.target === 0) return null
  const current = sponsorGoalTotal(ledger, id, goal.unit)
  return {
    enabled: true,
    name: goal.name || 'Sponsor goal',
    reward: goal.reward,
    current: sponsorGoalAmount(goal, current),
    target: sponsorGoalAmount(goal, goal.target),
    percent: Math.min(100, Math.round((current / goal.target) * 100)),
  }
}

export function buildSponsorReport(
  ledger: SponsorLedger,
  asset: Pick<OverlayStudioAsset, 'id' | 'name'> & { sponsorBanner?: unknown; sponsorDetails?: unknown },
  recaps: readonly Recap[],
  period: SponsorReportPeriod,
  now: number,
): SponsorReport {
  const details = normalizeSponsorDetails(asset.sponsorDetails)
  const { from, to } = windowOf(period, details, now)
  const recapOf = new Map(recaps.map((recap) => [recap.id, recap]))
  // A fresh total, because adding up writes into it; the ledger's own entries are only read.
  const total = emptySponsorStats()
  const peakViewers: PlatformCounts = {}
  let peaksForgotten = false
  // This makes a new list, so sorting it below leaves the ledger's order, oldest first, as it is.
  const streams = ledger.streams.flatMap(({ id, startedAt, sponsors }): SponsorReportStream[] => {
    const stats = sponsors[asset.id]
    const started = Date.parse(startedAt)
    if (!stats || started < from || started > to) return []
    // An entry can exist with nothing counted in it. Such a stream gets no row.
    if (secondsOf(stats) + shownOf(stats) + usesOf(stats) + stats.goalAdded === 0) return []
    addSponsorStats(total, stats)
    const recap = recapOf.get(id)
    // Only a missing recap of a stream older than the time reports are kept counts as forgotten.
    // Once one is found, the report stays marked.
    peaksForgotten ||= !recap && started < now - REPORTS_KEPT
    const peaks = peaksOf(recap, now)
    for (const [platform, peak] of Object.entries(peaks) as [PlatformId, number][]) {
      // Peaks of different streams aren't added up: 40 and 65 give 65.
      peakViewers[platform] = Math.max(peakViewers[platform] ?? 0, peak)
    }
    const counts = { minutes: inMinutes(secondsOf(stats)), shown: shownOf(stats), commands: usesOf(stats) }
    return [{ id, startedAt, title: recap?.name ?? '', ...counts, peakViewers: peaks }]
  })
  // Rounded from the summed seconds, so rows needn't add up to it: two streams of 100 seconds show
  // 1.7 each, but 3.3 together.
  const minutesIn = (format: OverlayStudioCanvasFormat) => inMinutes(total[format].seconds)
  return {
    sponsorId: asset.id,
    name: normalizeSponsorBanner(asset.sponsorBanner).name || asset.name || 'Sponsor',
    period,
    from: from > 0 ? new Date(from).toISOString() : '',
    to: new Date(to).toISOString(),
    streams: streams.sort((one, other) => Date.parse(other.startedAt) - Date.parse(one.startedAt)),
    totals: {
      minutes: inMinutes(secondsOf(total)),
      minutesLandscape: minutesIn('landscape'),
      minutesPortrait: minutesIn('portrait'),
      shown: shownOf(total),
      commands: total.commands,
      commandTotal: usesOf(total),
      goalAdded: total.goalAdded,
    },
    peakViewers,
    peaksForgotten,
    goal: goalOf(ledger, asset.id, details),
  }
}
