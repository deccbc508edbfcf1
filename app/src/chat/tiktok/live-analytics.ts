/*
 * Builds up, restores and evaluates the record of one TikTok LIVE. An observation goes through
 * `collectDirectTikTokObservation`, where `changeOf` picks the rule for its kind and returns just
 * the fields that change, which are then laid over a copy of the record. Records are never altered
 * in place, and an observation that adds nothing gives back the same object. Stored data comes in
 * through `parseDirectTikTokAnalytics`, which applies the same bounds again, and
 * `directTikTokViewerMetrics` uses it before turning the displayed counts into numbers.
 */
import { isCount, isMoment, isRecord, list, record } from '../../base/core/normalize.ts'
import { giftNoticeKey, keptGiftNotice } from './gift-notices.ts'
import type { DirectGiftNotice, DirectPageSummary } from './observations.ts'
import { MOST_COINS, MOST_GIFTS, pageCount } from './page-values.ts'

/** What a stream report keeps of a TikTok LIVE: readings of its page, apart from the report's own totals. */
export interface DirectTikTokAnalytics {
  pageSummary?: DirectPageSummary
  /**
   * Missing until a completed gift with a valid quantity came, which tells "none seen" from totals
   * of 0.
   */
  nativeGifts?: DirectNativeGiftTotals
  chatMessages: number
  joinNotices: number
  /**
   * Goes on rising after `gifts` has reached its limit, so it can be larger than that list is
   * long. A growing streak doesn't raise it.
   */
  giftNotices: number
  /** In the order in which they came. A streak is one gift, with its highest number so far. */
  gifts: DirectGiftNotice[]
  /** In the order in which they were read, at most one for each minute. */
  viewerSamples: DirectViewerSample[]
}

/** What viewers gave, in TikTok's coins. */
export interface DirectNativeGiftTotals {
  receipts: number
  quantity: number
  /**
   * The sum over receipts whose value is known. While `unknownValueReceipts` is above 0, it is a
   * lower bound and not the full value.
   */
  knownCoins: number
  unknownValueReceipts: number
}

export interface DirectViewerSample {
  /** As the page writes it. */
  displayText: string
  observedAt: string
}

export interface DirectViewerPoint extends DirectViewerSample {
  value: number
}

/** One thing that was read on the page. */
export type DirectTikTokObservation = { creatorId?: string } & (
  | { kind: 'chat' | 'arrival' }
  | { kind: 'viewer'; displayText: string }
  | { kind: 'gift'; gift: DirectGiftNotice }
  | { kind: 'completed-gift'; quantity: number; coins?: number }
  | { kind: 'summary'; summary: DirectPageSummary }
)

const MOST_NOTICES = 500
/** A day of minutes. */
const MOST_SAMPLES = 1440
const MINUTE = 60_000
const LARGEST_FIGURE = 1_000_000_000_000
/**
 * Three forms are accepted: up to nine plain digits, groups of three with one kind of separator
 * ("12,345", "1.234.567"), or up to two decimals with a suffix ("1.2K", "3,5M"). "1,234.567" mixes
 * separators and fails. `numberOf` relies on this check.
 */
const DISPLAY = /^(?:\d{1,9}|\d{1,3}(?:(?:,\d{3}){1,2}|(?:\.\d{3}){1,2})|\d{1,6}(?:[.,]\d{1,2})?[KMB])$/i
const SCALE: Record<string, number> = { K: 1e3, M: 1e6, B: 1e9 }
const figures = ['views', 'likes', 'gifts', 'coins', 'durationSeconds'] as const

const count = (value: unknown) => (isCount(value) ? value : 0)

/**
 * Takes over the known figures that are within bounds and leaves out the others one by one.
 * Without a valid time or a single usable figure there is no summary.
 */
export function parseDirectPageSummary(value: unknown): DirectPageSummary | undefined {
  const given = record(value)
  if (!isMoment(given.checkedAt)) return undefined
  const known = figures.filter((name) => isCount(given[name]) && given[name] <= LARGEST_FIGURE)
  if (known.length === 0) return undefined
  return { checkedAt: given.checkedAt, ...Object.fromEntries(known.map((name) => [name, given[name]])) }
}

/**
 * Writes the time in one ISO form, so that a sample reads back from storage exactly as it was
 * collected.
 */
function normalizeSample(value: unknown): DirectViewerSample | undefined {
  const { displayText, observedAt } = record(value)
  const at = typeof observedAt === 'string' ? Date.parse(observedAt) : Number.NaN
  if (typeof displayText !== 'string' || !DISPLAY.test(displayText) || Number.isNaN(at)) return undefined
  return { displayText, observedAt: new Date(at).toISOString() }
}

export function parseDirectTikTokAnalytics(value: unknown): DirectTikTokAnalytics | undefined {
  if (!isRecord(value)) return undefined
  // Cuts from the front before the entries are checked, so that an overlong list loses its oldest
  // entries and not its newest.
  const newest = (entries: unknown, most: number) => (Array.isArray(entries) ? entries.slice(-most) : [])
  const pageSummary = parseDirectPageSummary(value.pageSummary)
  const totals = record(value.nativeGifts)
  return {
    ...(pageSummary && { pageSummary }),
    ...(value.nativeGifts !== undefined && {
      nativeGifts: {
        receipts: count(totals.receipts),
        quantity: count(totals.quantity),
        knownCoins: count(totals.knownCoins),
        unknownValueReceipts: count(totals.unknownValueReceipts),
      },
    }),
    chatMessages: count(value.chatMessages),
    joinNotices: count(value.joinNotices),
    giftNotices: count(value.giftNotices),
    gifts: list(newest(value.gifts, MOST_NOTICES), MOST_NOTICES, keptGiftNotice),
    viewerSamples: list(newest(value.viewerSamples, MOST_SAMPLES), MOST_SAMPLES, normalizeSample),
  }
}

/**
 * Shared by all new records, which works because every change makes new objects and arrays.
 */
const nothingYet: DirectTikTokAnalytics = {
  chatMessages: 0,
  joinNotices: 0,
  giftNotices: 0,
  gifts: [],
  viewerSamples: [],
}

/** What an observation changes; nothing for one that is out of bounds or says nothing new. */
function changeOf(
  before: DirectTikTokAnalytics,
  observation: DirectTikTokObservation,
  at: string,
): Partial<DirectTikTokAnalytics> | undefined {
  switch (observation.kind) {
    case 'chat':
      return { chatMessages: before.chatMessages + 1 }
    case 'arrival':
      return { joinNotices: before.joinNotices + 1 }
    case 'viewer':
      return addSample(before, normalizeSample({ displayText: observation.displayText, observedAt: at }))
    case 'gift': {
      const gift = keptGiftNotice(observation.gift)
      return gift && addGift(before, gift)
    }
    case 'completed-gift':
      return addReceipt(before, observation)
    case 'summary': {
      const pageSummary = parseDirectPageSummary(observation.summary)
      const known = Date.parse(before.pageSummary?.checkedAt ?? '')
      // Without an earlier summary `known` is NaN, and a comparison with NaN is false. The negated
      // `<=` therefore lets the first summary in, where a plain `>` would refuse it.
      return pageSummary && !(Date.parse(pageSummary.checkedAt) <= known) ? { pageSummary } : undefined
    }
    default:
      return undefined
  }
}

function addGift(
  { gifts, giftNotices }: DirectTikTokAnalytics,
  gift: DirectGiftNotice,
): Partial<DirectTikTokAnalytics> | undefined {
  const key = giftNoticeKey(gift)
  // Searches from the end, so that the newest entry with this key is the one a streak continues.
  const index = gifts.findLastIndex((known) => giftNoticeKey(known) === key)
  if (index < 0) return { giftNotices: giftNotices + 1, gifts: withoutLeast([...gifts, gift]) }
  // A streak grows in its old place, which keeps the order of arrival. An equal or lower number is
  // the same gift shown again and changes nothing.
  return gift.displayedQuantity > gifts[index]!.displayedQuantity ? { gifts: gifts.with(index, gift) } : undefined
}

/**
 * Drops one gift when there are too many: the first whose giver gave the same gift again later, or else the oldest. So
 * everybody still stands in the list with each kind of gift that they gave.
 */
function withoutLeast(gifts: DirectGiftNotice[]): DirectGiftNotice[] {
  if (gifts.length <= MOST_NOTICES) return gifts
  // JSON keeps the two names apart, so that different pairs can't run together into one key.
  const giver = ({ senderDisplayName, giftName }: DirectGiftNotice) => JSON.stringify([senderDisplayName, giftName])
  const last = new Map(gifts.map((gift, index) => [giver(gift), index]))
  // For Ada's Rose, Bob's Lion and Ada's Rose again, `last` holds 2 for Ada's Rose, so index 0 is
  // dropped. If nobody repeats a gift, the result is -1, which becomes 0, the oldest.
  const again = gifts.findIndex((gift, index) => last.get(giver(gift))! > index)
  return gifts.toSpliced(Math.max(0, again), 1)
}

function addSample(
  { viewerSamples }: DirectTikTokAnalytics,
  sample: DirectViewerSample | undefined,
): Partial<DirectTikTokAnalytics> | undefined {
  if (!sample) return undefined
  const minuteOf = ({ observedAt }: DirectViewerSample) => Math.floor(Date.parse(observedAt) / MINUTE)
  const newest = viewerSamples.at(-1)
  // The later reading of a minute replaces the earlier one. Minutes are those of the clock, so
  // readings two seconds apart can still count as two. Only the newest sample is compared.
  const earlier = newest && minuteOf(newest) === minuteOf(sample) ? viewerSamples.slice(0, -1) : viewerSamples
  return { viewerSamples: [...earlier, sample].slice(-MOST_SAMPLES) }
}

function addReceipt(
  { nativeGifts }: DirectTikTokAnalytics,
  gift: Extract<DirectTikTokObservation, { kind: 'completed-gift' }>,
): Partial<DirectTikTokAnalytics> | undefined {
  const quantity = pageCount(gift.quantity, MOST_GIFTS)
  const coins = pageCount(gift.coins, MOST_COINS)
  // A receipt without a valid quantity is dropped whole, whereas one without valid coins still
  // counts and raises `unknownValueReceipts`.
  if (!quantity) return undefined
  const before = nativeGifts ?? { receipts: 0, quantity: 0, knownCoins: 0, unknownValueReceipts: 0 }
  return {
    nativeGifts: {
      receipts: before.receipts + 1,
      quantity: before.quantity + quantity,
      knownCoins: before.knownCoins + (coins ?? 0),
      unknownValueReceipts: before.unknownValueReceipts + (coins ? 0 : 1),
    },
  }
}

/** The record with one observation more, or the very same one when that changed nothing. */
export function collectDirectTikTokObservation(
  before: DirectTikTokAnalytics | undefined,
  observation: DirectTikTokObservation,
  at: string,
): DirectTikTokAnalytics | undefined {
  // An unreadable time would spoil the samples, so the observation is ignored whatever its kind.
  if (Number.isNaN(Date.parse(at))) return before
  const known = before ?? nothingYet
  const change = changeOf(known, observation, at)
  // Returns `before` and not `known`, so a stream without any accepted observation stays
  // undefined.
  return change ? { ...known, ...change } : before
}

/** The number behind a count as the page writes it. */
function numberOf(displayText: string): number {
  const scale = SCALE[displayText.at(-1)!.toUpperCase()]
  // With a suffix the separator is a decimal point: "3,5M" becomes 3.5 × 1,000,000. Without one it
  // merely groups digits: "1.234" is 1234.
  return scale ? Number(displayText.slice(0, -1).replace(',', '.')) * scale : Number(displayText.replace(/[.,]/g, ''))
}

/**
 * Gives the viewer counts up to and including `end`, in order of time, with the latest and the
 * highest. Unusable stored data counts as no samples.
 */
export function directTikTokViewerMetrics(
  stored: unknown,
  end = Date.now(),
): { points: DirectViewerPoint[]; last?: DirectViewerPoint; peak?: number } {
  const points = (parseDirectTikTokAnalytics(stored)?.viewerSamples ?? [])
    .filter(({ observedAt }) => Date.parse(observedAt) <= end)
    .sort((one, other) => Date.parse(one.observedAt) - Date.parse(other.observedAt))
    .map((sample) => ({ ...sample, value: numberOf(sample.displayText) }))
  const last = points.at(-1)
  // Without points `last` and `peak` are left out, since `Math.max` of nothing would be -Infinity.
  return { points, ...(last && { last, peak: Math.max(...points.map(({ value }) => value)) }) }
}
