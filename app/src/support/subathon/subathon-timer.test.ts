/*
 * Checks the timer's rules as plain functions: a state, a page or gift and a moment go in, and a
 * new state comes out. Nothing waits or asks a service. The helpers build a started timer, events
 * and pages, and `gained` compares two states at one moment, so that the time running off doesn't
 * blur what support added.
 */
import { expect, test } from 'vitest'
import { subathonCapabilities } from '../support-feed/support-kinds.ts'
import { defaultSubValues } from '../support-feed/support-value.ts'
import {
  applyDirectTimerReceipt,
  applySupportBatch,
  newTimer,
  type SubathonState,
  savedTimer,
  timerAction,
  timerRemaining,
  timerText,
} from './subathon-timer.ts'

const MINUTE = 60_000

/** A timer that was started at 1,000 with these settings. */
function started(settings: object = {}, cursor = 10): SubathonState {
  // Settings first: the start takes its time from `initialMinutes`, and changed settings alone
  // leave the remaining time as it is, up to the maximum.
  return timerAction(timerAction(newTimer(), 'settings', 0, { settings }), 'start', 1000, { cursor })
}
const rule = (platform: string, kind: string, seconds: number) => ({ platform, kind, seconds, enabled: true })
const event = (id: number, platform: string, kind: string, units: unknown, more = {}) => ({
  id,
  platform,
  support: { kind, units, ...more },
})
/**
 * The cursor is the highest id, whatever the order of the events.
 */
const page = (...events: { id: number }[]) => ({ cursor: Math.max(...events.map(({ id }) => id)), events })
const gained = (before: SubathonState, after: SubathonState, now = 1000) =>
  timerRemaining(after, now) - timerRemaining(before, now)

test('every kind of support adds what its rule says, once', () => {
  for (const [platform, kinds] of Object.entries(subathonCapabilities)) {
    for (const kind of kinds) {
      const timer = started({ rules: [rule(platform, kind, 60)] })
      const three = event(11, platform, kind, 3)
      // The same event twice in one page counts once, and a kind without a rule adds nothing: 3
      // units × 60 s are three minutes.
      const after = applySupportBatch(timer, page(three, three, event(12, platform, 'unheard-of', 3)), 1000)
      expect(gained(timer, after)).toBe(3 * MINUTE)
      // The cursor stands at 12 by now, so id 12 is passed over even though it names a kind that
      // has a rule this time.
      expect(applySupportBatch(after, page(three, event(12, platform, kind, 9)), 1000)).toEqual(after)
    }
  }
})

// Units have to be whole numbers from 1 up to a limit. A number written as text is refused too,
// and not converted.
test.each([0, -1, 1.5, Number.NaN, '5', 100_000_001, undefined])('%s Bits add nothing', (units) => {
  const timer = started({ rules: [rule('twitch', 'bits', 1)] })
  expect(gained(timer, applySupportBatch(timer, page(event(11, 'twitch', 'bits', units)), 1000))).toBe(0)
})

test('ten thousand events in one page are counted to the last millisecond', () => {
  // 0.013 seconds are 13 ms for each unit. The maximum of seven days keeps the sum from being cut
  // off.
  const timer = started({ maximumMinutes: 10_080, rules: [rule('kick', 'kicks', 0.013)] })
  // The newest event comes first here, with ids from 10,010 down to 11. The history must still end
  // up oldest first, with the last twenty: 9991 to 10,010.
  const events = Array.from({ length: 10_000 }, (_, index) => event(10_010 - index, 'kick', 'kicks', 1 + (index % 7)))
  const after = applySupportBatch(timer, page(...events), 1000)
  expect(gained(timer, after)).toBe(events.reduce((sum, { support }) => sum + Number(support.units) * 13, 0))
  expect(after.history.map(({ id }) => id)).toEqual(Array.from({ length: 20 }, (_, index) => 9991 + index))
})

test('a paused timer gains up to its maximum, and one that is over gains nothing', () => {
  // Older files name the seconds for a hundred Bits.
  const timer = started({ initialMinutes: 1, maximumMinutes: 2, rules: [{ ...rule('twitch', 'bits', 60), per: 100 }] })
  const paused = timerAction(timer, 'pause', 11_000)
  // Started at 1000 and paused at 11,000, it has used 10 of its 60 seconds. The late moment asked
  // for makes no difference to a paused timer.
  expect(timerRemaining(paused, 999_999)).toBe(50_000)
  // 10,000 Bits are worth 100 × 60 s, but only 120 − 50 = 70 seconds fit under the maximum, and
  // the history tells what fitted.
  const full = applySupportBatch(paused, page(event(11, 'twitch', 'bits', 10_000)), 12_000)
  expect(full).toMatchObject({ remainingMs: 2 * MINUTE, history: [{ addedMs: 70_000 }] })
  const running = timerAction(full, 'resume', 20_000)
  expect(running.endAt).toBe(140_000)
  // The timer ended at 140,000, so support at 150,000 can't revive it. The cursor moves on all the
  // same, or the event would come up again.
  const over = applySupportBatch(running, page(event(12, 'twitch', 'bits', 100)), 150_000)
  expect(over).toMatchObject({ mode: 'stopped', remainingMs: 0, cursor: 12 })
})

test('support counts by its value or by its rule, never by both', () => {
  const values = { ...defaultSubValues, enabled: true }
  const rules = [rule('twitch', 'bits', 500), rule('youtube', 'gift', 7), rule('tiktok', 'coins', 500)]
  const timer = started({ maximumMinutes: 600, values, rules })
  const after = applySupportBatch(
    timer,
    page(
      event(11, 'twitch', 'subscription', 1),
      event(12, 'twitch', 'bits', 250),
      event(13, 'kick', 'kicks', 251),
      event(14, 'youtube', 'super-chat', 1, { valueCents: 1000, currency: 'USD' }),
      event(15, 'youtube', 'gift', 2),
      event(16, 'tiktok', 'gift', 3, { coins: 999 }),
    ),
    1000,
  )
  // A cent is worth a second here: 499 for the subscription, 250 Bits, 251 Kicks, 1000 for the
  // Super Chat and 999 coins. The YouTube gift has no value, so its rule gives 2 × 7 = 14. The
  // rule for Bits alone would have added 250 × 500 seconds.
  expect(gained(timer, after)).toBe((499 + 250 + 251 + 1000 + 14 + 999) * 1000)
  // Settings that don't mention `values` keep the ones from before.
  const kept = timerAction(after, 'settings', 1000, { settings: { rules } })
  expect(kept.settings.values).toEqual(values)
  // Two subs at 999 cents each.
  const quick = timerAction(after, 'quick-add', 1000, { subs: 2, platform: 'tiktok' })
  expect(gained(after, quick)).toBe(1998 * 1000)
})

/**
 * Another number makes another key, and the key is what a repeated gift is recognised by.
 */
const gift = (number: number, more: object = {}) => ({
  key: String(number).padStart(64, 'a'),
  quantity: 2,
  createdAt: 1000,
  observedAt: 1000,
  ...more,
})

test('a gift on TikTok counts once, by its coins where they are known, and moves no position', () => {
  const timer = started({ rules: [rule('tiktok', 'coins', 10), rule('tiktok', 'gift', 99)] })
  // The coins are those of the whole gift: 10 × 10 s = 100 s, not multiplied by the quantity of 2.
  // Without coins the rule for gifts applies, 2 × 99 s = 198 s.
  const coins = applyDirectTimerReceipt(timer, gift(1, { coins: 10 }), 1000)
  expect(gained(timer, coins)).toBe(100_000)
  expect(coins).toMatchObject({ cursor: timer.cursor, lastFeedAt: timer.lastFeedAt })
  // The identical object comes back, by which `directTimerReceiptStatus` knows that a receipt
  // wasn't applied.
  expect(applyDirectTimerReceipt(coins, gift(1, { coins: 10 }), 2000)).toBe(coins)
  expect(gained(coins, applyDirectTimerReceipt(coins, gift(2), 1000))).toBe(198_000)
  for (const wrong of [{ createdAt: -1 }, { createdAt: 900_000 }, { observedAt: 0 }, { quantity: 1.5 }, { key: 'a' }]) {
    expect(applyDirectTimerReceipt(timer, gift(3, wrong), 1000)).toBe(timer)
  }
  // A reset leaves the timer stopped, and a stopped timer takes no gifts.
  const reset = timerAction(timer, 'reset', 1000)
  expect(applyDirectTimerReceipt(reset, gift(4), 1000)).toBe(reset)
})

// 10,081 minutes are one more than seven days. NaN is refused as well, because the check asks
// whether the number lies within the limit, and NaN never does.
test.each([
  ['start', {}, 'Pause or reset the existing timer first.'],
  ['resume', {}, 'Pause the timer before resuming.'],
  ['adjust', { minutes: 10_081 }, 'Choose a time adjustment within seven days.'],
  ['adjust', { minutes: Number.NaN }, 'Choose a time adjustment within seven days.'],
  ['output', { output: { source: 'other', visible: true } }, 'Choose a valid timer output.'],
  ['quick-add', { subs: 0, platform: 'twitch' }, 'Add 1 to 1,000 subs at a time.'],
  ['quick-add', { subs: 1, platform: 'discord' }, 'Choose which platform the subs came from.'],
] as const)('a running timer refuses %s with %j', (action, input, sentence) => {
  expect(() => timerAction(started(), action, 1000, input)).toThrow(sentence)
})

test('a timer that ran when the app ended keeps its time, and goes on from a new position', () => {
  // Through JSON as in a file, where an undefined `output` vanishes. That stands for a file from
  // before there was a choice.
  const ran = JSON.parse(JSON.stringify({ ...started(), output: undefined }))
  const saved = savedTimer(ran)
  expect(saved).toMatchObject({
    mode: 'paused',
    remainingMs: 60 * MINUTE,
    recoveryRequired: true,
    output: { source: 'separate', visible: true },
  })
  expect(() => timerAction(saved, 'resume', 9e12)).toThrow('Reconnect before resuming the recovered timer.')
  // The end is counted from the moment of resuming, so the time in between costs nothing. What the
  // feed had between 10 and 50 isn't counted.
  expect(timerAction(saved, 'resume', 5000, { cursor: 50 })).toMatchObject({ cursor: 50, endAt: 5000 + 60 * MINUTE })
  // What came until then stays uncounted after one more start, but for a pause of the creator's own.
  expect(savedTimer(saved).recoveryRequired).toBe(true)
  expect(savedTimer(timerAction(started(), 'pause', 2000)).recoveryRequired).toBe(false)
  // A damaged file throws and doesn't turn into a new timer. Only a missing one does that.
  for (const damaged of [null, {}, { ...ran, cursor: -1 }, { ...ran, remainingMs: 'long' }]) {
    expect(() => savedTimer(damaged)).toThrow()
  }
})

test('the time that is left reads in hours, and a second that has begun counts', () => {
  // 3661.5 seconds are rounded up to 3662, which is 1 hour, 1 minute and 2 seconds. The hours
  // don't wrap at a day.
  expect([3_661_500, 0, 168 * 60 * MINUTE].map(timerText)).toEqual(['01:01:02', '00:00:00', '168:00:00'])
})
