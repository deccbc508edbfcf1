/*
 * Keeps a loop going that gathers viewer readings for as long as the report is open. Each pass
 * asks the service, hands the rows to the subathon with Rumble's own figures worked in, turns
 * their times to the report's clock and passes them to the report; the TikTok figure is recorded
 * separately as an event. `#running` and `#timer` together keep it to one loop at a time. The
 * report's turn is tested again once the service has answered, because the report may have changed
 * during the wait.
 */
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import { normalizeLiveViewers } from '../../../chat/live-viewers/viewer-readings.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { Subathon } from '../../../support/subathon/main/index.ts'
import type { RunningReport } from './running-report.ts'

const EVERY_MS = 60_000
const LIMIT = 15_000
const OLDEST_VIEWERS = 90_000
const isRumble = ({ platform }: { platform?: unknown }) => platform === 'rumble'
const observed = ['twitch', 'kick', 'youtube', 'rumble'] as const

export interface AudiencePollOptions {
  core: Core
  report: RunningReport
  live: Pick<TikTokLive, 'viewersNow' | 'scope'>
  subathon: Pick<Subathon, 'tellObservations'>
}

/**
 * Rumble rows are swapped for those worked out from the rows and the insights. Other platforms'
 * rows pass unchanged, and anything but an array counts as no rows.
 */
function withRumble(observations: unknown, insights: unknown): unknown[] {
  const rows = Array.isArray(observations) ? observations.filter(isRecord) : []
  const rumble = normalizeLiveViewers(rows, insights, undefined).filter(isRumble)
  return [...rows.filter((row) => !isRumble(row)), ...rumble]
}

/** Asks once a minute who watches, while a report collects. */
export class AudiencePoll {
  readonly #parts: AudiencePollOptions
  #running = false
  #timer: NodeJS.Timeout | undefined

  constructor(parts: AudiencePollOptions) {
    this.#parts = parts
  }

  /** Cheap, so whoever may have changed something calls it. */
  ensure(): void {
    // Also starts the loop again after a closed report ended it, since both fields are clear by
    // then.
    if (!this.#running && !this.#timer && this.#parts.report.open) void this.pollStreamAudience()
  }

  cancel(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  async pollStreamAudience(): Promise<void> {
    if (this.#running) return
    // Drops the timer that fired or still waits; otherwise a direct call would leave a second one
    // running beside the new one.
    this.cancel()
    this.#running = true
    try {
      await this.#look()
    } catch (error) {
      console.error('The stream’s audience could not be recorded.', error)
    } finally {
      this.#running = false
    }
    // Reached after a failed pass too, since the error was caught, so one bad minute doesn't end
    // the loop.
    if (!this.#parts.report.open) return
    this.#timer = setTimeout(() => void this.pollStreamAudience(), EVERY_MS)
  }

  async #look(): Promise<void> {
    const { report, live } = this.#parts
    const turn = report.turn()
    if (!turn.current()) return
    const rows = await this.#observations(turn.current)
    if (!turn.current()) return
    this.#countTikTokViewers()
    // TikTok tells its figures on the page alone; they are kept apart.
    const tiktok = { platform: 'tiktok', status: 'unavailable', checkedAt: report.clock.text() }
    await report.observe([...rows, tiktok], () => live.viewersNow().status === 'live')
  }

  /** The service's readings by the report's clock. Without an answer, nothing is known of this minute. */
  async #observations(wanted: () => unknown): Promise<unknown[]> {
    const { core, report, subathon } = this.#parts
    const { clock } = report
    try {
      const { observations } = confirmed(await core.api('stream-observations', {}, { limit: LIMIT }))
      const insights = await this.#rumble()
      // Two requests have been waited for, so the turn may be over; the subathon is then told
      // nothing.
      if (wanted()) subathon.tellObservations(withRumble(observations, insights))
      const rows = Array.isArray(observations) ? observations.filter(isRecord) : []
      return rows.map((row) => {
        // Only times that are strings are converted; other values stay as the service sent them.
        const moments = (['checkedAt', 'startedAt', 'endedAt'] as const).flatMap((name) => {
          const moment = row[name]
          return typeof moment === 'string' ? [[name, clock.ofService(moment)]] : []
        })
        return { ...row, ...Object.fromEntries(moments) }
      })
    } catch {
      return observed.map((platform) => ({ platform, status: 'error', checkedAt: clock.text() }))
    }
  }

  /** Rumble tells more of the creator's own streams than it does in its list. */
  async #rumble(): Promise<unknown> {
    const { core } = this.#parts
    const { activePlatforms, connectedPlatforms } = core.status.status()
    if (![...activePlatforms, ...connectedPlatforms].includes('rumble')) return undefined
    // A failure here costs only the extra figures. Uncaught, it would turn the readings of all
    // four platforms into errors.
    const answer = await core.api('rumble/insights', {}, { limit: LIMIT }).catch(() => undefined)
    return answer?.insights
  }

  #countTikTokViewers(): void {
    const { live, report, core } = this.#parts
    const { displayText, checkedAt, lastKnown } = live.viewersNow()
    if (!displayText || !checkedAt || lastKnown || !live.scope().connected) return
    // The age is measured by the computer's own clock, before the time is converted: a reading 80
    // seconds old still counts, one of 95 doesn't.
    if (Date.now() - Date.parse(checkedAt) > OLDEST_VIEWERS) return
    // The reference is made of time and text, so the same reading met in two passes carries the
    // same one.
    report.recordHostRecapEvent({
      type: 'connection',
      platform: 'tiktok',
      occurredAt: report.clock.ofComputer(checkedAt),
      referenceId: `direct-viewer:${checkedAt}:${displayText}`,
      directTikTok: { creatorId: core.account.creatorId, kind: 'viewer', displayText },
    })
  }
}
