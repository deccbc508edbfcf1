import { reviewableMoments } from './moment-review.ts'
import type { AudienceObservation, StreamRecap } from './stream-recap.ts'

/** Half of a report only serves to count everything once. The window gets how many there are. */
export function wholeRecap(recap: StreamRecap): StreamRecap {
  const { analytics } = recap
  if (!analytics) return { ...recap, processedReferences: [] }
  const counted = Object.entries(analytics.chatters).map(([platform, { length }]) => [platform, Array(length).fill('')])
  return { ...recap, processedReferences: [], analytics: { ...analytics, chatters: Object.fromEntries(counted) } }
}

/** The last reading with each title: they name the stream and find it again. Only one that was live names it. */
function titled(audience: readonly AudienceObservation[]): AudienceObservation[] {
  const last = new Map<string, AudienceObservation>()
  for (const sample of audience) {
    const { title, status } = sample
    if (title && (status === 'live' || last.get(title)?.status !== 'live')) last.set(title, sample)
  }
  return audience.filter((sample) => sample.title && last.get(sample.title) === sample)
}

const known = new WeakMap<StreamRecap, StreamRecap>()

/**
 * An ended report as lists show it and searches find it. A month of whole ones is as large as a video, and the window
 * asks for the one that is read.
 */
export function briefRecap(recap: StreamRecap): StreamRecap {
  const brief = known.get(recap) ?? shortened(recap)
  known.set(recap, brief)
  return brief
}

function shortened(recap: StreamRecap): StreamRecap {
  const { analytics, credits: _thanked, ...others } = recap
  const short = { ...others, moments: reviewableMoments(recap), processedReferences: [] }
  if (!analytics) return short
  const { audience = [], directTikTok } = analytics
  return {
    ...short,
    analytics: {
      ...analytics,
      ...(directTikTok && { directTikTok: { ...directTikTok, viewerSamples: [] } }),
      audience: titled(audience),
      minutes: {},
      gifts: [],
      chatters: {},
    },
  }
}
