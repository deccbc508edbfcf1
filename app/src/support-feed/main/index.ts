import type { Core } from '../../core/main/index.ts'
import type { SupportConsumer } from '../../core/service-contract.ts'
import type { WidgetModules } from '../../overlay-studio/main/index.ts'
import { CounterReader, feedPosition, type SupportCounter } from './counter-reader.ts'

export { type FeedPosition, HISTORY_MS, type PollNews, type StopReason, type SupportCounter } from './counter-reader.ts'
export { CounterRecord, type CounterRecordOptions } from './counter-record.ts'

export interface SupportFeed {
  /** Reads the feed for this counter from now on. */
  join<State extends object>(counter: SupportCounter<State>): void
  /** Where the feed stands now. A counter begins there, and never counts what came before. */
  position(consumer?: SupportConsumer): Promise<number>
  /** Reads for every counter at once, as happens by itself every few seconds. */
  poll(): Promise<void>
}

const PERIOD_MS = 3_000

/** Reads the service's feed of support for whatever counts it. Each counter has a position of its own. */
export function startSupportFeed(core: Core, modules: Pick<WidgetModules, 'list'>): SupportFeed {
  const readers: { poll(): Promise<void> }[] = []
  const poll = async () => void (await Promise.all(readers.map((reader) => reader.poll())))
  const timer = setInterval(() => void poll(), PERIOD_MS)
  core.quit.onEnd('shared polls', () => clearInterval(timer))
  return {
    join: (counter) => void readers.push(new CounterReader(core, modules, counter)),
    position: (consumer) => feedPosition(core, consumer),
    poll,
  }
}
