import type { Core } from '../../../base/core/main/index.ts'
import type { SupportConsumer } from '../../../base/core/service-contract.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { TikTokGifts } from '../../tiktok-gifts/main/index.ts'
import type { SupportBatch } from '../support-page.ts'
import { CounterReader, feedPage, feedPosition, type SupportCounter } from './counter-reader.ts'

export {
  type FeedPosition,
  type GiftNews,
  HISTORY_MS,
  type PollNews,
  type SupportCounter,
} from './counter-reader.ts'
export { CounterRecord, type CounterRecordOptions } from './counter-record.ts'

export interface SupportFeed {
  /** Reads the feed for this counter from now on. */
  join<State extends object>(counter: SupportCounter<State>): void
  /**
   * Where the service says that the feed stands now. A counter begins there, also where that is lower than before, and never
   * counts what came before. `noFeed` is the sentence for a service that doesn't know this counter.
   */
  position(consumer?: SupportConsumer, noFeed?: string): Promise<number>
  /** What the subathon's feed has after a position, for somebody who only looks. */
  page(after: number): Promise<SupportBatch>
  /** Reads for every counter at once, as happens by itself every few seconds. */
  poll(): Promise<void>
}

const PERIOD_MS = 3_000
/** The service is often away for a moment, and nothing is lost by that. */
const LATE_MS = 60_000
const late = 'New support isn’t counted at the moment. It will be as soon as the service brings it.'

export interface SupportFeedOptions {
  modules: Pick<WidgetModules, 'list'>
  gifts: TikTokGifts
}

/** Brings support to whatever counts it: the service's feed, and the gifts of a TikTok LIVE. */
export function startSupportFeed(core: Core, { modules, gifts }: SupportFeedOptions): SupportFeed {
  const readers: Pick<CounterReader<object>, 'poll' | 'takeGift' | 'lateFor'>[] = []
  const state = core.status.trouble('countingTrouble')
  async function poll(): Promise<void> {
    await Promise.all(readers.map((reader) => reader.poll()))
    // While the service can't be reached, that is the trouble.
    const isLate = readers.some(({ lateFor }) => lateFor >= LATE_MS) && !core.status.status().serviceTrouble
    state(isLate ? late : '', 'New support is counted again.')
  }
  const timer = setInterval(() => void poll(), PERIOD_MS)
  gifts.completed.add(({ creatorId, receipt }) => {
    for (const reader of readers) void reader.takeGift(creatorId, receipt)
  })
  core.quit.onEnd('support counters', () => clearInterval(timer))
  return {
    join: (counter) => void readers.push(new CounterReader(core, modules, counter)),
    page: (after) => feedPage(core, after),
    position: (consumer, noFeed) => feedPosition(core, consumer, noFeed),
    poll,
  }
}
