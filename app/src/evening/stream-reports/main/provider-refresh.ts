/*
 * Finds the YouTube video of a report, asks the service for its final totals and keeps a summary
 * of the answer in the report. A failed request goes the same way, with an error status in place
 * of the totals. Calls for the same creator and report share one request while it runs.
 */
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isYouTubeVideoId, recapYouTubeSummary } from '../recap-provider-summary.ts'
import type { StreamRecap } from '../stream-recap.ts'
import type { ReportShelf } from './report-shelf.ts'

const LIMIT = 5000
const MOST_SUMMARIES = 20

function videoOf({ analytics, platformStates }: StreamRecap): string | undefined {
  const sample = analytics?.audience?.findLast(({ platform, streamId }) => platform === 'youtube' && streamId)
  const id = sample?.streamId ?? platformStates?.youtube?.streamId
  return isYouTubeVideoId(id) ? id : undefined
}

/** Asks for the final totals of a report's YouTube video, and keeps them with it. */
export function providerRefresh(core: Core, shelf: ReportShelf): (recapId: string) => Promise<void> {
  const running = new Map<string, Promise<void>>()

  async function refresh(recapId: string): Promise<void> {
    const scope = core.account.scope()
    const found = await shelf.find(recapId)
    const videoId = found && videoOf(found)
    if (!videoId || !scope.key) return
    const asked = core.api('stream-observations', { finalYouTubeVideoId: videoId }, { limit: LIMIT })
    const finalYouTube = await asked.then(confirmed).then(
      (answer) => answer.finalYouTube,
      () => ({ status: 'error' }),
    )
    const summary = recapYouTubeSummary(videoId, finalYouTube)
    await shelf.add(found, scope, (recap) => {
      const others = (recap.providerSummaries ?? []).filter((known) => known.videoId !== videoId)
      // The video's earlier summary has been filtered out, so the new one replaces it. Beyond 20
      // the oldest go first.
      return { ...recap, providerSummaries: [...others, summary].slice(-MOST_SUMMARIES) }
    })
  }

  return (recapId) => {
    const key = `${core.account.creatorId}:${recapId}`
    const known = running.get(key)
    if (known) return known
    // The entry goes after a failure too, so that a later call asks again. `finally` runs its
    // callback asynchronously, thus after `running.set` below.
    const work = refresh(recapId).finally(() => running.delete(key))
    running.set(key, work)
    return work
  }
}
