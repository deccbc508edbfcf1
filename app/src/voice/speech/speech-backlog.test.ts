/*
 * Builds queues with made-up times and passes the current time in, so no clock is involved. The
 * tests show which entries boundSpeechBacklog keeps by age, urgency and number, and how
 * trimPendingWelcomes applies the same age limit to a map.
 */
import { expect, test } from 'vitest'
import { boundSpeechBacklog, trimPendingWelcomes } from './speech-backlog.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

/**
 * Text and time both count up from `from`, so an entry's place tells its age; `more` comes last
 * and may replace either.
 */
const items = (count: number, more: Partial<SpeechQueueItem> = {}, from = 0): SpeechQueueItem[] =>
  Array.from({ length: count }, (_, index) => ({
    text: `${from + index}`,
    profile: {},
    queuedAt: from + index,
    ...more,
  }))

test('the newest hundred ordinary entries stay, and everything urgent', () => {
  // All are young enough at 1020. Of the 1000 ordinary entries the newest 100 stay, beside the 20
  // urgent ones, so the kept part starts at 900.
  const queue = [...items(1000), ...items(20, { priority: 100 }, 1000)]
  const { items: kept, dropped } = boundSpeechBacklog(queue, 1020)
  expect(dropped).toBe(900)
  expect(kept).toEqual(queue.slice(900))
})

test('a message whose sound is being made isn’t pushed out by newer ones, but it does grow old', () => {
  const queue = items(101)
  // The prepared entry takes one of the hundred places, which leaves 99 for the newest, and the
  // entry at place 1 falls out.
  expect(boundSpeechBacklog(queue, 200, queue[0]).items).toEqual(queue.filter((_, place) => place !== 1))
  // Age is judged before the prepared entry is moved ahead, so at 30,001 ms it goes like any
  // other.
  expect(boundSpeechBacklog(queue, 30_001, queue[0]).items).not.toContain(queue[0])
})

test('urgent entries take the room first', () => {
  const queue = [...items(500, { priority: true }), ...items(10, {}, 500)]
  // Urgent entries are limited by the total of 200 alone: the newest, 300 to 499, fill it and
  // leave nothing for ordinary ones.
  expect(boundSpeechBacklog(queue, 1000).items).toEqual(queue.slice(300, 500))
})

test('ordinary speech is worth hearing for thirty seconds', () => {
  const queue = [...items(1), ...items(1, { kind: 'welcome' }), ...items(1, { priority: 100 })]
  expect(boundSpeechBacklog(queue, 30_000)).toEqual({ items: queue, dropped: 0 })
  expect(boundSpeechBacklog(queue, 30_001)).toEqual({ items: queue.slice(2), dropped: 2 })
})

test('chat waits its thirty seconds whatever the creator’s pause is, and what a viewer paid for longer', () => {
  const queue = items(20, { kind: 'chat', profile: { chatCooldownSeconds: 60 } })
  const [paid] = items(1, { kind: 'chat', paid: true })
  expect(boundSpeechBacklog([paid!, ...queue], 30_000).dropped).toBe(0)
  // The newest chat line was queued at 19 and has waited 30,001 ms by now.
  expect(boundSpeechBacklog([paid!, ...queue], 30_020).items).toEqual([paid])
})

test('an entry without a time ages from when it was seen first', () => {
  // Frozen, so the time of first sight can't be written on the entry itself; it is kept beside it,
  // by object. Seen first at 1000, it lasts through 31,000.
  const welcome = Object.freeze<SpeechQueueItem>({ text: 'Welcome!', kind: 'welcome', profile: {} })
  expect(boundSpeechBacklog([welcome], 1000).dropped).toBe(0)
  expect(boundSpeechBacklog([welcome], 31_000).dropped).toBe(0)
  expect(boundSpeechBacklog([welcome], 31_001).dropped).toBe(1)
})

test('waiting welcomes are trimmed alike', () => {
  const pending = new Map<string, { queuedAt: number; creator?: string }>([
    ['kept', { queuedAt: 0 }],
    ['old', { queuedAt: -1 }],
    ['timeless', { queuedAt: Number.NaN }],
    ['foreign', { queuedAt: 0, creator: 'other' }],
  ])
  // “old” has waited 30,001 ms, the age of “timeless” is NaN and fails the comparison, and
  // `accept` refuses “foreign”. “kept” is exactly at the limit.
  expect(trimPendingWelcomes(pending, 30_000, ({ creator }) => !creator)).toBe(3)
  for (let index = 0; index < 100; index += 1) pending.set(`${index}`, { queuedAt: 30_000 })
  // With 101 waiting, the one that was put into the map first goes.
  expect(trimPendingWelcomes(pending, 30_000)).toBe(1)
  expect(pending.has('kept')).toBe(false)
})
