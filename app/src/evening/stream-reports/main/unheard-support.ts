import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import type { HostRecapEvent } from '../../../support/alerts/host-recap-event.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { creatorRecaps } from '../recap-session.ts'
import type { StreamRecap } from '../stream-recap.ts'
import type { RunningReport } from './running-report.ts'

const ASK_AGAIN_MS = 5000
/** A quit waits no longer for a service that is away: the next start of the app asks it. */
const LONGEST_QUIT_MS = 8000
/** For so long the service keeps what happened. */
const HISTORY_MS = 86_400_000

export interface UnheardSupportOptions {
  core: Core
  report: RunningReport
  /** What the feed has after an event. */
  since: Alerts['reportedSince']
  take(event: HostRecapEvent): void
}

/**
 * Support that the feed has told nobody: before the window's first question, while the app was gone, and in the last
 * seconds of a stream, when people give most. It is read as soon as the service answers.
 */
export class UnheardSupport {
  readonly #parts: UnheardSupportOptions
  /** How far the feed was read for whom. `open`: a reading that didn't come to its end began there. */
  #place: { creatorId: string | undefined; event: number; open: boolean } = { creatorId: '', event: 0, open: false }
  /** Whose last stream this run of the app has looked at. */
  #settledFor = ''
  readonly #readings = new Set<Promise<void>>()

  constructor(parts: UnheardSupportOptions) {
    this.#parts = parts
    parts.core.quit.beforeQuitSave('last support', {
      needed: () => this.#readings.size > 0,
      save: () => Promise.race([Promise.all(this.#readings), wait(LONGEST_QUIT_MS)]).then(() => {}),
    })
  }

  /** The feed of alerts begins anew with each session, page and start of the app. */
  begin(): void {
    const { current } = this.#parts.report.turn()
    this.#read(current(), () => current() !== undefined)
  }

  /** The window's last question was up to two seconds before the end. */
  finish(recapId: string): void {
    const { core, report } = this.#parts
    const scope = core.account.scope()
    const ended = report.store.state?.history.find(({ id }) => id === recapId)
    this.#read(ended, () => scope.current() && !report.open)
    void report.asksForLast.tell()
  }

  /** The service answers: an earlier run may have ended before it had read all that belongs to the creator's last stream. */
  async settleLast(): Promise<void> {
    const { core, report } = this.#parts
    const { creatorId } = core.account
    if (!creatorId || creatorId === this.#settledFor) return
    this.#settledFor = creatorId
    const { active, history } = creatorRecaps(await report.store.load(), creatorId)
    const [last] = history
    // One that was left open is read when it goes on, or ends.
    if (active || !last || creatorId !== core.account.creatorId) return
    if (report.clock.now() - Date.parse(last.endedAt ?? '') < HISTORY_MS) this.finish(last.id)
  }

  #read(recap: StreamRecap | undefined, wanted: () => boolean): void {
    if (!recap) return
    const reading = this.#catchUp(recap, wanted).finally(() => this.#readings.delete(reading))
    this.#readings.add(reading)
  }

  async #catchUp(recap: StreamRecap, wanted: () => boolean): Promise<void> {
    const { since, take } = this.#parts
    const { creatorId } = recap
    const known = this.#place.creatorId === creatorId ? this.#place : { event: 0, open: false }
    // What is heard meanwhile is later than what was missed.
    const last = known.open ? known.event : Math.max(known.event, this.#lastHeard(recap))
    this.#place = { creatorId, event: last, open: true }
    while (wanted()) {
      const missed = await since(last).catch(() => undefined)
      if (!wanted()) return
      if (missed) {
        this.#place = { creatorId, event: missed.last, open: false }
        return missed.events.forEach(take)
      }
      // After a power cut, the app is often there before the connection.
      await wait(ASK_AGAIN_MS)
    }
  }

  /** The newest event of the feed that any report has: this one may have had no supporter yet. */
  #lastHeard(recap: StreamRecap): number {
    const { history } = creatorRecaps(this.#parts.report.store.state ?? { history: [] }, recap.creatorId)
    for (const { credits = [] } of [recap, ...history]) {
      const last = Math.max(0, ...credits.map(({ reference }) => Number(reference) || 0))
      if (last > 0) return last
    }
    return 0
  }
}
