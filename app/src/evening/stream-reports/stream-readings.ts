import { observeRecapPlatforms } from './recap-lifecycle.ts'
import { newAnalytics } from './stream-analytics.ts'
import { appendAudienceObservations } from './stream-audience.ts'
import type { StreamRecap } from './stream-recap.ts'

/** The report with what the platforms said of the stream: who watched, and whether it goes on. */
export function observeStream(recap: StreamRecap, readings: unknown[], now: string): StreamRecap {
  const at = Date.parse(now)
  const analytics = recap.analytics ?? newAnalytics(recap.startedAt)
  const from = analytics.collectedFrom || recap.startedAt
  const audience = appendAudienceObservations(analytics.audience, readings, from, at)
  const { states } = observeRecapPlatforms(recap.platformStates, readings, at)
  return { ...recap, lastCollectedAt: now, platformStates: states, analytics: { ...analytics, audience } }
}
