/*
 * Answers the request for viewer counts by asking the service for its stream observations and for
 * Rumble's insights at the same time, then joining both with TikTok's current reading. Check times
 * are moved to this computer's clock on the way, while listeners get the observations as the
 * service sent them.
 */
import { Listeners } from '../../../base/core/listeners.ts'
import { type Core, confirmed, creatorChanged } from '../../../base/core/main/index.ts'
import { isRecord, record } from '../../../base/core/normalize.ts'
import type { TikTokLive } from '../../tiktok/tiktok-live.ts'
import { liveViewersBridge } from '../bridge.ts'
import { normalizeLiveViewers } from '../viewer-readings.ts'

const LIMIT = 15_000

export interface LiveViewers {
  /** What the platforms said of the stream of the creator in force, by the service's clock. */
  readonly observed: Listeners<readonly unknown[]>
}

/** Tells the Live page how many watch on each platform. */
export function startLiveViewers(core: Core, live: Pick<TikTokLive, 'viewersNow'>): LiveViewers {
  const observed = new Listeners<readonly unknown[]>()

  /** The window judges by its own clock how old a reading is. */
  function atOurTime(moment: unknown): unknown {
    const time = typeof moment === 'string' ? Date.parse(moment) : Number.NaN
    return Number.isNaN(time) ? undefined : new Date(core.serviceClock.here(time)).toISOString()
  }

  async function observations(): Promise<unknown[]> {
    // Taken before the question, so that rows which arrive after a change of creator reach no
    // listener.
    const scope = core.account.scope()
    const answer = await core.api('stream-observations', {}, { limit: LIMIT })
    if (!Array.isArray(answer.observations)) throw new Error('The service told nothing of the streams.')
    if (scope.current()) void observed.tell(answer.observations)
    // A row whose time can't be read ends up without checkedAt, and normalizeReading then drops
    // its count.
    return answer.observations.filter(isRecord).map((row) => ({ ...row, checkedAt: atOurTime(row.checkedAt) }))
  }

  async function rumble(): Promise<unknown> {
    const insights = record(confirmed(await core.api('rumble/insights', {}, { limit: LIMIT })).insights)
    return { ...insights, sampledAt: atOurTime(insights.sampledAt) }
  }

  core.bridge.handle(liveViewersBridge.liveViewers, async (creatorId) => {
    const scope = core.account.scopeOf(creatorId, 'Connect to the selected creator first.')
    // With allSettled a failed answer doesn't take the other one away: it becomes undefined below,
    // and its flag in refresh turns false.
    const [seen, insights] = await Promise.allSettled([observations(), rumble()])
    // The creator can change during the wait, and viewersNow would then speak of somebody else's
    // stream.
    if (!scope.current()) throw new Error(creatorChanged)
    const known = <Value>(answer: PromiseSettledResult<Value>) =>
      answer.status === 'fulfilled' ? answer.value : undefined
    return {
      creatorId,
      readings: normalizeLiveViewers(known(seen), known(insights), live.viewersNow()),
      refresh: { observations: seen.status === 'fulfilled', rumble: insights.status === 'fulfilled' },
    }
  })
  return { observed }
}
