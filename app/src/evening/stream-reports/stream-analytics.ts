/*
 * Reads the stored analytics of a report, records live times that the creator enters, and measures
 * and words how long they lasted. On reading, `parseStreamAnalytics` gives each part to its own
 * parser, which drops or zeroes what is unsound and keeps within the limits below.
 * `editLiveWindow` checks a new window and returns a changed copy of the report, with empty
 * analytics from `newAnalytics` if it had none. `liveDuration` later merges those windows into
 * seconds, and `durationLabel` turns seconds, or their absence, into words.
 */
import { isMoment, isRecord, record, text, withoutAbsent } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
import { parseDirectTikTokAnalytics } from '../../chat/tiktok/live-analytics.ts'
import { mergedLength, parseAudienceObservations, type Span } from './stream-audience.ts'
import {
  type GiftRow,
  type LiveWindow,
  type MinuteCounts,
  recapPlatforms,
  type StreamAnalytics,
  type StreamRecap,
} from './stream-recap.ts'

/** 48 hours. */
export const MOST_MINUTES = 2880
export const MOST_CHATTERS = 5000
export const MOST_GIFT_ROWS = 500
export const LONGEST_GIFT_NAME = 100
const LONGEST_ADDRESS = 2000

type LiveKey = PlatformId | 'all'

/** A count from a file: whole, and never below zero. */
export function storedCount(value: unknown): number {
  // Numeric strings count too: '7.9' becomes 7. Infinity and anything that gives NaN become 0.
  const number = Math.floor(Number(value))
  return Number.isFinite(number) ? Math.max(0, number) : 0
}

/**
 * Keys are whole minutes from 0 to 2879, written in digits only; '-1' and '3000' are skipped. A
 * platform without stored counts stays absent instead of getting zeros.
 */
function parseMinutes(stored: unknown): StreamAnalytics['minutes'] {
  const minutes: StreamAnalytics['minutes'] = {}
  for (const [minute, value] of Object.entries(record(stored)).slice(0, MOST_MINUTES)) {
    if (!/^\d+$/.test(minute) || Number(minute) >= MOST_MINUTES || !isRecord(value)) continue
    const counts: Partial<Record<PlatformId, MinuteCounts>> = {}
    for (const platform of recapPlatforms) {
      if (!value[platform]) continue
      const { chat, support, raid } = record(value[platform])
      counts[platform] = { chat: storedCount(chat), support: storedCount(support), raid: storedCount(raid) }
    }
    minutes[minute] = counts
  }
  return minutes
}

function parseChatters(stored: unknown): StreamAnalytics['chatters'] {
  const chatters: StreamAnalytics['chatters'] = {}
  for (const platform of recapPlatforms) {
    const digests = record(stored)[platform]
    if (!Array.isArray(digests)) continue
    // Only lowercase hex strings of 64 digits pass. Duplicates go before the cut, so they take no
    // places under the limit.
    const valid = digests.filter((digest) => typeof digest === 'string' && /^[0-9a-f]{64}$/.test(digest))
    chatters[platform] = [...new Set(valid)].slice(0, MOST_CHATTERS)
  }
  return chatters
}

/**
 * A window without an end is still open. One whose end is unreadable or before its start is
 * dropped entirely, since keeping just the start would turn it into an open one.
 */
function parseLiveWindow(stored: unknown): LiveWindow | undefined {
  const { source, startedAt, endedAt } = record(stored)
  if (source !== 'manual' || !isMoment(startedAt)) return undefined
  if (!endedAt) return { startedAt, source }
  return isMoment(endedAt) && Date.parse(endedAt) >= Date.parse(startedAt) ? { startedAt, endedAt, source } : undefined
}

const isLiveKey = (key: unknown): key is LiveKey => key === 'all' || isPlatform(key)

function parseLive(stored: unknown): NonNullable<StreamAnalytics['live']> {
  const live: NonNullable<StreamAnalytics['live']> = {}
  for (const [key, value] of Object.entries(record(stored))) {
    const window = parseLiveWindow(value)
    if (window && isLiveKey(key)) live[key] = window
  }
  return live
}

/**
 * Returns a list of one row or none, so that `flatMap` drops unreadable gifts before the limit on
 * rows is applied.
 */
function parseGift(stored: unknown): GiftRow[] {
  const { platform, name, quantity, events, imageUrl } = record(stored)
  if (!isPlatform(platform) || typeof name !== 'string') return []
  const row = { platform, name: text(name, LONGEST_GIFT_NAME) }
  const picture = typeof imageUrl === 'string' && { imageUrl: text(imageUrl, LONGEST_ADDRESS) }
  return [{ ...row, quantity: storedCount(quantity), events: storedCount(events), ...picture }]
}

/** What a stored report knows beyond its totals; nothing when that can't be read. */
export function parseStreamAnalytics(raw: unknown): StreamAnalytics | undefined {
  if (!isRecord(raw) || raw.version !== 1 || typeof raw.collectedFrom !== 'string') return undefined
  return withoutAbsent({
    version: 1,
    directTikTok: parseDirectTikTokAnalytics(raw.directTikTok),
    collectedFrom: raw.collectedFrom,
    audience: parseAudienceObservations(raw.audience),
    minutes: parseMinutes(raw.minutes),
    gifts: Array.isArray(raw.gifts) ? raw.gifts.flatMap(parseGift).slice(0, MOST_GIFT_ROWS) : [],
    chatters: parseChatters(raw.chatters),
    chattersCapped: raw.chattersCapped === true || undefined,
    live: parseLive(raw.live),
  }) as StreamAnalytics
}

/** Analytics for a report that has none. Without `collectedFrom`, it never counts by the minute. */
export function newAnalytics(collectedFrom = ''): StreamAnalytics {
  // An empty `collectedFrom` is falsy, so the chat rate in `stream-audience.ts` falls back to the
  // report's own start.
  return { version: 1, collectedFrom, minutes: {}, gifts: [], chatters: {} }
}

/** Stores a live time that the creator has entered. Throws a sentence for them when it can't be right. */
export function editLiveWindow<Report extends Pick<StreamRecap, 'startedAt' | 'endedAt' | 'analytics'>>(
  report: Report,
  platform: unknown,
  startedAt: unknown,
  endedAt: unknown,
  now = Date.now(),
): Report {
  if (!isLiveKey(platform)) throw new Error('Choose a supported platform.')
  const start = Date.parse(String(startedAt))
  const end = endedAt ? Date.parse(String(endedAt)) : undefined
  // The comparisons are negated on purpose: an unreadable time parses to NaN, for which every
  // comparison is false, so it ends up here as well. Written as `start > now`, the check would let
  // it through to `toISOString`, which throws a RangeError. An end equal to the start is accepted.
  if (!(start <= now) || (end !== undefined && !(end >= start && end <= now))) {
    throw new Error('Enter valid live times, with the end after the start and neither in the future.')
  }
  if (report.endedAt && end === undefined) throw new Error('Enter an end time for a completed stream.')
  const window: LiveWindow = {
    startedAt: new Date(start).toISOString(),
    ...(end !== undefined && { endedAt: new Date(end).toISOString() }),
    source: 'manual',
  }
  const analytics = report.analytics ?? newAnalytics()
  // Copies each level it changes, so the report passed in stays as it was. A second entry for the
  // same platform replaces the first; windows of other platforms remain.
  return { ...report, analytics: { ...analytics, live: { ...analytics.live, [platform]: window } } }
}

/** How many seconds the entered live times cover; nothing when none was entered. */
export function liveDuration(
  live: StreamAnalytics['live'],
  now = Date.now(),
  platform: LiveKey = 'all',
): number | null {
  // 'all' takes every window, the one stored under the key 'all' included. A single platform looks
  // at its own window only and doesn't fall back to 'all'.
  const windows = platform === 'all' ? Object.values(live ?? {}) : [live?.[platform]]
  const spans = windows.flatMap((window): Span[] => {
    if (!window) return []
    // An open window runs until `now`, so its length grows with each call.
    const span = { start: Date.parse(window.startedAt), end: window.endedAt ? Date.parse(window.endedAt) : now }
    return span.end >= span.start ? [span] : []
  })
  // Null means that no usable window exists, which differs from a window of zero seconds.
  return spans.length > 0 ? Math.round(mergedLength(spans) / 1000) : null
}

/**
 * Rounds down, so 59 seconds read '0m' and 3599 read '59m'. Null has words of its own, so that it
 * isn't taken for zero.
 */
export function durationLabel(seconds: number | null): string {
  if (seconds === null) return 'Not recorded'
  const minutes = Math.floor(seconds / 60)
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}
