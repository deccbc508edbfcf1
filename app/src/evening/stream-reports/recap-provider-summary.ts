/*
 * Reduces a video's last reading to the small summary that a report keeps, and checks such a
 * summary from unknown data. Fresh readings pass through the same parser, so both ways obey the
 * same rules.
 */
import { isCount, isMoment, isRecord, record, withoutAbsent } from '../../base/core/normalize.ts'
import type { RecapProviderSummary } from './stream-recap.ts'

const statuses = ['available', 'unavailable', 'error'] as const

export function isYouTubeVideoId(value: unknown): value is string {
  return typeof value === 'string' && /^[\w-]{11}$/.test(value)
}

/**
 * An unusable count becomes undefined and is then left out, instead of spoiling the summary or
 * passing for zero.
 */
const count = (value: unknown) => (isCount(value) ? value : undefined)

export function parseRecapProviderSummary(value: unknown): RecapProviderSummary | undefined {
  const { videoId, checkedAt, status, endedAt, views, likes, comments } = record(value)
  // These three fields are required; the end and the counts may be missing.
  if (!isYouTubeVideoId(videoId) || !isMoment(checkedAt) || !statuses.includes(status as never)) return undefined
  return withoutAbsent({
    videoId,
    checkedAt,
    status,
    endedAt: isMoment(endedAt) ? endedAt : undefined,
    views: count(views),
    likes: count(likes),
    comments: count(comments),
  }) as RecapProviderSummary
}

/** What a report keeps of the service's last reading of a video. Only one that has ended has final totals. */
export function recapYouTubeSummary(
  videoId: string,
  finalYouTube: unknown,
  now = new Date().toISOString(),
): RecapProviderSummary {
  const nothing: RecapProviderSummary = { videoId, checkedAt: now, status: 'unavailable' }
  if (!isRecord(finalYouTube)) return nothing
  const { status, streamId, checkedAt = now, endedAt, videoStatistics } = finalYouTube
  if (status === 'error') return { ...nothing, status }
  // A reading of another video, or of one that isn't offline, must not supply final totals.
  if (streamId !== videoId || status !== 'offline') return nothing
  const { views, likes, comments } = record(videoStatistics)
  const summary = { videoId, checkedAt, status: 'available', endedAt, views, likes, comments }
  // If the parser refuses the reading, for example for its time, the report keeps "unavailable".
  return parseRecapProviderSummary(summary) ?? nothing
}
