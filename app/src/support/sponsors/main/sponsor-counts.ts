import { inTurn } from '../../../base/core/in-turn.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import {
  addSponsorStats,
  emptySponsorStats,
  type SponsorStream,
  type SponsorStreamStats,
  sponsorStats,
  sponsorStream,
} from '../sponsor-ledger.ts'
import { type OnScreen, ScreenTime, type SeenPage } from './screen-time.ts'
import type { SponsorLedgerStore } from './sponsor-ledger-store.ts'

const WRITE_AFTER = 20_000

/** The report that is open. */
export interface SponsorLiveStream extends Pick<SponsorStream, 'id' | 'startedAt'> {
  creatorId: string
}

/** What was counted for one stream and isn't written yet. Seconds keep their fractions. */
interface Batch extends SponsorLiveStream {
  countedAt: number
  sponsors: Record<string, SponsorStreamStats>
  screen: ScreenTime
}

export interface SponsorCountsHost {
  store: Pick<SponsorLedgerStore, 'update'>
  /** The counts of a creator couldn't be written. They are kept, and tried again. */
  failed(creatorId: string): void
  /** For what somebody reads later. */
  now(): number
}

/** What can be written now: whole seconds. The rest of a second waits for the next, unless this is the last time. */
function writable(stats: SponsorStreamStats, last: boolean): SponsorStreamStats {
  const whole = structuredClone(stats)
  for (const format of canvasFormats) {
    const { seconds } = whole[format]
    whole[format].seconds = Math.max(0, last ? Math.round(seconds) : Math.floor(seconds))
  }
  return whole
}

function isEmpty({ landscape, portrait, commands }: SponsorStreamStats): boolean {
  return (
    [landscape, portrait].every(({ seconds, shown }) => seconds < 1 && shown === 0) && !Object.keys(commands).length
  )
}

/** The counts without those that were written. */
function without(stats: SponsorStreamStats, written: SponsorStreamStats): SponsorStreamStats {
  const left = emptySponsorStats()
  for (const format of canvasFormats) {
    left[format].seconds = stats[format].seconds - written[format].seconds
    left[format].shown = stats[format].shown - written[format].shown
  }
  const uses = Object.entries(stats.commands) as [PlatformId, number][]
  const rest = uses.map(([platform, count]) => [platform, count - (written.commands[platform] ?? 0)] as const)
  left.commands = Object.fromEntries(rest.filter(([, count]) => count > 0))
  return left
}

/** Counts what happens for sponsors, and writes it together every few seconds. */
export class SponsorCounts {
  readonly #host: SponsorCountsHost
  readonly #batches = new Map<string, Batch>()
  readonly #inTurn = inTurn()
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(host: SponsorCountsHost) {
    this.#host = host
  }

  /** `now`: see `ScreenTime`. Without `shown`, the project has no sponsors on screen now. */
  see(stream: SponsorLiveStream, page: SeenPage, shown: OnScreen | undefined, now: number): void {
    const { screen, sponsors } = this.#batch(stream)
    if (!shown) {
      screen.lose(page)
      return
    }
    const { spent, appeared } = screen.see(page, shown, now)
    for (const { sponsor, ms } of spent) sponsorStats({ sponsors }, sponsor)[page.format].seconds += ms / 1000
    if (appeared) sponsorStats({ sponsors }, appeared)[page.format].shown += 1
    if (spent.length > 0 || appeared) this.#writeSoon()
  }

  /** The page asks from where nobody sees it. */
  hide({ id }: SponsorLiveStream, page: SeenPage, now: number): void {
    this.#batches.get(id)?.screen.hide(page, now)
  }

  /** No stream runs. One that goes on later doesn't count the time until then. */
  pause(): void {
    for (const batch of this.#batches.values()) batch.screen = new ScreenTime()
  }

  countCommand(stream: SponsorLiveStream, sponsor: string, platform: PlatformId): void {
    const { commands } = sponsorStats(this.#batch(stream), sponsor)
    commands[platform] = (commands[platform] ?? 0) + 1
    this.#writeSoon()
  }

  get unsaved(): boolean {
    return [...this.#batches.values()].some(({ sponsors }) => Object.values(sponsors).some((stats) => !isEmpty(stats)))
  }

  /** Writes what is counted now, after any write that is under way. `last`: nothing more will be counted. */
  flush(last = false): Promise<void> {
    return this.#inTurn(async () => {
      for (const batch of [...this.#batches.values()]) await this.#write(batch, last)
    })
  }

  /** Nothing more is counted for streams other than this one. */
  keepOnly(id: string | undefined): void {
    for (const [key, { sponsors }] of this.#batches) {
      if (key !== id && Object.values(sponsors).every(isEmpty)) this.#batches.delete(key)
    }
  }

  stop(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
  }

  #batch(stream: SponsorLiveStream): Batch {
    const batch = this.#batches.get(stream.id) ?? { ...stream, countedAt: 0, sponsors: {}, screen: new ScreenTime() }
    batch.countedAt = this.#host.now()
    this.#batches.set(stream.id, batch)
    return batch
  }

  #writeSoon(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined
      void this.flush()
    }, WRITE_AFTER)
    this.#timer.unref?.()
  }

  async #write(batch: Batch, last: boolean): Promise<void> {
    const counted = Object.entries(batch.sponsors).map(([id, stats]) => [id, writable(stats, last)] as const)
    const written = counted.filter(([, stats]) => !isEmpty(stats))
    if (written.length === 0) return
    try {
      await this.#host.store.update(batch.creatorId, (ledger) => {
        const stream = sponsorStream(ledger, batch, batch.countedAt)
        for (const [id, stats] of written) addSponsorStats(sponsorStats(stream, id), stats)
      })
    } catch {
      this.#host.failed(batch.creatorId)
      return this.#writeSoon()
    }
    for (const [id, stats] of written) batch.sponsors[id] = without(batch.sponsors[id]!, stats)
  }
}
