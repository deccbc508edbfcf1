import { alertWorth } from '../../support/alerts/alert-worth.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

/** Ordinary speech that waited longer is dropped: nobody expects it any more. */
const OLDEST = 30_000
const MOST_ORDINARY = 100
const MOST_IN_ALL = 200
const MOST_WELCOMES = 100

const worthOf = ({ event }: SpeechQueueItem) => (event ? alertWorth(event) : 0)

/** Applies `mostWaiting`: of such a kind, what matters most stays, and of what matters alike the newest. */
export function boundSpeechKinds(queue: readonly SpeechQueueItem[]): SpeechQueueItem[] {
  const waiting = new Map<string, number>()
  const bounded = queue.filter(({ mostWaiting }) => mostWaiting).toReversed()
  const surplus = new Set<SpeechQueueItem>()
  for (const item of bounded.sort((one, other) => worthOf(other) - worthOf(one))) {
    const { kind = '', mostWaiting = 0 } = item
    const count = (waiting.get(kind) ?? 0) + 1
    waiting.set(kind, count)
    if (count > mostWaiting) surplus.add(item)
  }
  return queue.filter((item) => !surplus.has(item))
}

/** When entries that carry no time were first seen. */
const firstSeen = new WeakMap<object, number>()

function timeOf(item: SpeechQueueItem, now: number): number {
  if (Number.isFinite(item.queuedAt)) return item.queuedAt!
  const seen = firstSeen.get(item) ?? now
  firstSeen.set(item, seen)
  return seen
}

/** Is said however long it has waited. */
const isLasting = ({ priority, paid }: SpeechQueueItem) => Boolean(priority || paid)

export interface BoundedSpeech {
  /** What is kept, in its order. */
  items: SpeechQueueItem[]
  dropped: number
}

/**
 * Keeps speech close to the moment: ordinary entries that are old or too many go, the newest stay. The one whose sound
 * is being made stays too, or in a raid every sound would be replaced before it is played.
 */
export function boundSpeechBacklog(
  queue: readonly SpeechQueueItem[],
  now = performance.now(),
  prepared?: SpeechQueueItem,
): BoundedSpeech {
  const newestFirst = queue
    .map((item, place) => ({ item, place, time: timeOf(item, now) }))
    .sort((one, other) => other.time - one.time || other.place - one.place)
  const urgent = newestFirst.filter(({ item }) => isLasting(item))
  const ordinary = newestFirst
    .filter(({ item, time }) => !isLasting(item) && now - time <= OLDEST)
    .sort((one, other) => Number(other.item === prepared) - Number(one.item === prepared))
  const kept = new Set([...urgent, ...ordinary.slice(0, MOST_ORDINARY)].slice(0, MOST_IN_ALL).map(({ item }) => item))
  return { items: queue.filter((item) => kept.has(item)), dropped: queue.length - kept.size }
}

/** Takes away welcomes that waited too long, that `accept` refuses, or that are too many. Answers how many. */
export function trimPendingWelcomes<Welcome extends { queuedAt: number }>(
  pending: Map<string, Welcome>,
  now = performance.now(),
  accept: (welcome: Welcome) => boolean = () => true,
): number {
  const before = pending.size
  for (const [key, welcome] of pending) {
    if (!(now - welcome.queuedAt <= OLDEST) || !accept(welcome)) pending.delete(key)
  }
  for (const key of pending.keys()) {
    if (pending.size <= MOST_WELCOMES) break
    pending.delete(key)
  }
  return before - pending.size
}
