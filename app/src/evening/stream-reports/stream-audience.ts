import { isCount, isMoment, isRecord, text, visibleText } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
import { type StreamStatus, streamStatuses } from '../stream-session/platform-streams.ts'
import { recapEnd } from './recap-session.ts'
import { type AudienceObservation, type CollectionGap, recapPlatforms, type StreamRecap } from './stream-recap.ts'

const MOST_SAMPLES = 6000
const LONGEST_STREAM_ID = 200
const LONGEST_TITLE = 160
const FARTHEST_AHEAD = 5000
/** A sample speaks for this long, and no longer. */
const FRESH_MS = 90_000

/** One broadcast of a platform, as the samples show it. Times are in epoch milliseconds. */
export interface AudienceEpisode {
  id: string
  start: number
  /** Its last live sample. */
  last: number
  /** The platform itself said when it began. */
  providerStart: boolean
  /** The first offline sample after its last live one. */
  offline?: number
}

export interface AudienceMetrics {
  /** Over the time that samples cover. */
  average?: number
  peak?: number
  coveredSeconds: number
  liveSeconds?: number
  /** The covered share of the live time. */
  coverage?: number
  samples: number
  episodes: AudienceEpisode[]
  latest?: AudienceObservation
  fresh: boolean
}

export interface ChatRateComparison {
  /** Messages a minute. */
  currentRate?: number
  previousRate?: number
  comparable: boolean
  /** In percent. */
  change?: number
}

const canonical = (moment: string) => new Date(moment).toISOString()

function words(value: unknown): string | undefined {
  return typeof value === 'string' ? text(visibleText(value), LONGEST_TITLE) : undefined
}

/** Written without helpers: a month of reports has a hundred thousand of them, and a session waits until they are read. */
function parseObservation(value: unknown): AudienceObservation | undefined {
  if (!isRecord(value)) return undefined
  const { platform, status, checkedAt, streamId, startedAt, endedAt, viewers } = value
  if (!isPlatform(platform) || !streamStatuses.includes(status as never) || !isMoment(checkedAt)) return undefined
  const sample: AudienceObservation = { platform, checkedAt: canonical(checkedAt), status: status as StreamStatus }
  if (platform === 'tiktok' && value.source === 'tikfinity') sample.source = value.source
  if (typeof streamId === 'string' && streamId.length <= LONGEST_STREAM_ID) sample.streamId = streamId
  if (isMoment(endedAt)) sample.endedAt = endedAt
  if (status !== 'live') return sample
  if (!sample.streamId) return undefined
  if (isMoment(startedAt) && Date.parse(startedAt) <= Date.parse(checkedAt)) sample.startedAt = canonical(startedAt)
  if (isCount(viewers)) sample.viewers = viewers
  const [title, category] = [words(value.title), words(value.category)]
  if (title !== undefined) sample.title = title
  if (category !== undefined) sample.category = category
  return sample
}

export function parseAudienceObservations(stored: unknown): AudienceObservation[] {
  if (!Array.isArray(stored)) return []
  return stored.slice(-MOST_SAMPLES).flatMap((entry) => parseObservation(entry) ?? [])
}

/** A report is asked for many figures at a time, and its readings never change in place. */
const parsed = new WeakMap<object, AudienceObservation[]>()

function samplesOf(series: unknown): AudienceObservation[] {
  if (!Array.isArray(series)) return []
  const samples = parsed.get(series) ?? parseAudienceObservations(series)
  parsed.set(series, samples)
  return samples
}

const byTime = (one: AudienceObservation, other: AudienceObservation) =>
  Date.parse(one.checkedAt) - Date.parse(other.checkedAt)
const keyOf = ({ platform, checkedAt }: AudienceObservation) => `${platform}:${checkedAt}`

/** Adds new readings. The service repeats a reading until it has a newer one, so each counts once. */
export function appendAudienceObservations(
  current: readonly AudienceObservation[] | undefined,
  readings: unknown,
  from: string,
  now = Date.now(),
): AudienceObservation[] {
  const samples = [...(current ?? [])]
  const known = new Set(samples.map(keyOf))
  for (const reading of parseAudienceObservations(readings)) {
    const at = Date.parse(reading.checkedAt)
    if (at < Date.parse(from) || at > now + FARTHEST_AHEAD || known.has(keyOf(reading))) continue
    known.add(keyOf(reading))
    samples.push(reading)
  }
  return samples.sort(byTime).slice(-MOST_SAMPLES)
}

function overlaps(gap: CollectionGap, from: number, to: number): boolean {
  return Date.parse(gap.startedAt) < to && Date.parse(gap.endedAt) > from
}

/** Whether the viewers between two samples that follow each other are known. */
function covers(
  before: AudienceObservation | undefined,
  sample: AudienceObservation,
  gaps: readonly CollectionGap[],
): before is AudienceObservation {
  if (before?.status !== 'live' || before.streamId !== sample.streamId) return false
  if (before.viewers === undefined || sample.viewers === undefined) return false
  const [from, to] = [Date.parse(before.checkedAt), Date.parse(sample.checkedAt)]
  return to > from && to - from <= FRESH_MS && !gaps.some((gap) => overlaps(gap, from, to))
}

/** The episode that a live sample belongs to: the open one, as the sample changes it, or another. */
function episodeOf(open: AudienceEpisode | undefined, { streamId = '', checkedAt, startedAt }: AudienceObservation) {
  const at = Date.parse(checkedAt)
  const began = startedAt === undefined ? undefined : Date.parse(startedAt)
  if (open?.id !== streamId) {
    return { id: streamId, start: began ?? at, last: at, providerStart: began !== undefined }
  }
  if (!open.providerStart && began !== undefined && began <= open.start) {
    Object.assign(open, { start: began, providerStart: true })
  }
  delete open.offline
  open.last = at
  return open
}

/** What is known of one platform's viewers. What wasn't observed stays missing. `end` is in epoch milliseconds. */
export function audienceMetrics(
  series: unknown,
  platform: PlatformId,
  end = Date.now(),
  gaps: readonly CollectionGap[] = [],
): AudienceMetrics {
  const samples = samplesOf(series)
    .filter((sample) => sample.platform === platform && Date.parse(sample.checkedAt) <= end)
    .sort(byTime)
  const episodes: AudienceEpisode[] = []
  const counts: number[] = []
  let coveredSeconds = 0
  let weighted = 0
  for (const [index, sample] of samples.entries()) {
    const open = episodes.at(-1)
    if (sample.status === 'offline' && open) open.offline ??= Date.parse(sample.checkedAt)
    if (sample.status !== 'live') continue
    const episode = episodeOf(open, sample)
    if (episode !== open) episodes.push(episode)
    if (sample.viewers !== undefined) counts.push(sample.viewers)
    const before = samples[index - 1]
    if (!covers(before, sample, gaps)) continue
    const seconds = (Date.parse(sample.checkedAt) - Date.parse(before.checkedAt)) / 1000
    coveredSeconds += seconds
    weighted += before.viewers! * seconds
  }

  const latest = samples.at(-1)
  const fresh = latest?.status === 'live' && end - Date.parse(latest.checkedAt) <= FRESH_MS
  const open = episodes.at(-1)
  const sinceLast = fresh && open && open.offline === undefined ? Math.max(0, end - open.last) : 0
  const live = episodes.reduce((sum, { start, last }) => sum + Math.max(0, last - start), sinceLast) / 1000
  return {
    ...(coveredSeconds > 0 && { average: weighted / coveredSeconds }),
    ...(counts.length > 0 && { peak: Math.max(...counts) }),
    coveredSeconds,
    ...(open && { liveSeconds: live }),
    ...(live > 0 && { coverage: Math.min(1, coveredSeconds / live) }),
    samples: counts.length,
    episodes,
    ...(latest && { latest }),
    fresh,
  }
}

export interface Span {
  start: number
  end: number
}

/** How long at least one of the spans lasted. Those that touch count as one. */
export function mergedLength(spans: readonly Span[]): number {
  let total = 0
  let reached = Number.NEGATIVE_INFINITY
  for (const { start, end } of spans.toSorted((one, other) => one.start - other.start)) {
    total += Math.max(0, end - Math.max(start, reached))
    reached = Math.max(reached, end)
  }
  return total
}

/** For how many seconds the stream was seen live, on all platforms or on one. */
export function observedLiveDuration(
  series: unknown,
  end = Date.now(),
  platform: PlatformId | 'all' = 'all',
): number | undefined {
  const platforms = platform === 'all' ? recapPlatforms : [platform]
  const spans = platforms.flatMap((name) => {
    const { episodes, fresh } = audienceMetrics(series, name, end)
    return episodes.map(({ start, last, offline }, index): Span => {
      const goesOn = fresh && offline === undefined && index === episodes.length - 1
      return { start, end: goesOn ? end : last }
    })
  })
  return spans.length > 0 ? mergedLength(spans) / 1000 : undefined
}

function chatRate(recap: StreamRecap, now: number): number | undefined {
  const start = Date.parse(recap.analytics?.collectedFrom || recap.startedAt)
  const end = recapEnd(recap, now)
  const missed = (recap.collectionGaps ?? []).map((gap) => {
    return Math.max(0, Math.min(end, Date.parse(gap.endedAt)) - Math.max(start, Date.parse(gap.startedAt)))
  })
  const minutes = (end - start - missed.reduce((sum, gap) => sum + gap, 0)) / 60_000
  return minutes > 0 ? recap.totals.chat / minutes : undefined
}

/** How lively the chat was beside an earlier stream on the same platforms. */
export function chatRateComparison(
  current: StreamRecap,
  previous: StreamRecap | undefined,
  now = Date.now(),
): ChatRateComparison {
  const selection = ({ platforms }: StreamRecap) => [...new Set(platforms)].sort().join(',')
  const currentRate = chatRate(current, now)
  const previousRate = previous && chatRate(previous, now)
  const comparable =
    previous !== undefined &&
    selection(current) === selection(previous) &&
    currentRate !== undefined &&
    previousRate !== undefined
  return {
    ...(currentRate !== undefined && { currentRate }),
    ...(previousRate !== undefined && { previousRate }),
    comparable,
    ...(comparable && previousRate > 0 && { change: (currentRate / previousRate - 1) * 100 }),
  }
}
