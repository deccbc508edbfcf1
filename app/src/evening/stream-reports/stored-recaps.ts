/*
 * Turns the text of a stored file of reports into typed recaps and tolerates damage on the way.
 * The text goes through `JSON.parse`, then the open report and each one in the history pass
 * through `parseRecap`, which hands every nested part to a small parser of its own. A part that
 * can't be read becomes a default, is dropped from its list or is left out, so one bad field
 * doesn't cost the whole report. Only a report without a usable id or start is refused.
 */
import { isMoment, isRecord, list, record, text, withoutAbsent } from '../../base/core/normalize.ts'
import { parseRecapPlatformStates } from './recap-lifecycle.ts'
import { parseRecapProviderSummary } from './recap-provider-summary.ts'
import { DEFAULT_RECAP_NAME } from './recap-session.ts'
import { parseStreamAnalytics, storedCount } from './stream-analytics.ts'
import {
  type CollectionGap,
  type CreditEntry,
  creditCategories,
  normalizePlatform,
  type RecapEventType,
  type RecapMoment,
  recapEventTypes,
  type StoredRecaps,
  type StreamRecap,
} from './stream-recap.ts'

export const MOST_CREDITS = 5000
export const MOST_REFERENCES = 1000
const MOST_GAPS = 100
const MOST_SUMMARIES = 20
const LONGEST_WARNING = 300

const moment = (value: unknown) => (isMoment(value) ? value : undefined)
const textOr = (value: unknown, otherwise: string) => (typeof value === 'string' ? value : otherwise)

/**
 * Cuts to the tail before parsing, so the entries at the end win. Unreadable ones within that tail
 * still use up places: earlier entries don't move up for them.
 */
function last<T>(value: unknown, most: number, each: (entry: unknown) => T | undefined): T[] {
  return list(Array.isArray(value) ? value.slice(-most) : [], most, each)
}

/**
 * Goes by the known types and not by the stored keys, so each type gets a number and unknown keys
 * vanish. A stored `{ chat: '7.9', raid: -2 }` gives chat 7 and 0 for the others.
 */
function countsByType(stored: unknown): Record<RecapEventType, number> {
  const counts = record(stored)
  return Object.fromEntries(recapEventTypes.map((type) => [type, storedCount(counts[type])])) as StreamRecap['totals']
}

/**
 * Unreadable values are dropped before the object is built. When two keys normalize to the same
 * platform, the later readable one therefore wins, and the counts aren't added up.
 */
function byPlatform<T>(stored: unknown, each: (value: unknown) => T | undefined): Record<string, T> {
  const entries = Object.entries(record(stored)).map(([key, value]) => [normalizePlatform(key), each(value)] as const)
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined)) as Record<string, T>
}

/**
 * A gap needs both ends in order; one of zero length is kept.
 */
function parseGap(value: unknown): CollectionGap | undefined {
  const { startedAt, endedAt } = record(value)
  if (!isMoment(startedAt) || !isMoment(endedAt) || Date.parse(endedAt) < Date.parse(startedAt)) return undefined
  return { startedAt, endedAt }
}

/**
 * Checks only the type and that `occurredAt` is a string, then returns the stored object itself
 * with its other fields as they were.
 */
function parseMoment(value: unknown): RecapMoment | undefined {
  const { type, occurredAt } = record(value)
  const known = recapEventTypes.includes(type as RecapEventType) && typeof occurredAt === 'string'
  return known ? (value as RecapMoment) : undefined
}

function parseCredit(value: unknown): CreditEntry | undefined {
  const { category, title, platform, reference } = record(value)
  const known = creditCategories.includes(category as never)
  const told = [title, platform, reference].every((words) => typeof words === 'string')
  return known && told ? (value as CreditEntry) : undefined
}

/**
 * Optional fields become undefined when absent, and `withoutAbsent` then removes their keys. That
 * keeps "never recorded" apart from "recorded, but empty", as with `eventsByPlatform` or
 * `collectionGaps`.
 */
export function parseRecap(raw: unknown): StreamRecap | undefined {
  if (!isRecord(raw) || typeof raw.id !== 'string' || !isMoment(raw.startedAt)) return undefined
  const { creatorId, endedAt, completionWarning } = raw
  return withoutAbsent({
    id: raw.id,
    creatorId: typeof creatorId === 'string' ? creatorId : undefined,
    name: textOr(raw.name, DEFAULT_RECAP_NAME),
    goal: textOr(raw.goal, ''),
    startedAt: raw.startedAt,
    endedAt: typeof endedAt === 'string' ? endedAt : undefined,
    lastCollectedAt: moment(raw.lastCollectedAt),
    collectionPausedAt: moment(raw.collectionPausedAt),
    collectionGaps: Array.isArray(raw.collectionGaps) ? last(raw.collectionGaps, MOST_GAPS, parseGap) : undefined,
    platforms: list(raw.platforms, Infinity, (platform) => normalizePlatform(String(platform)) || undefined),
    chatByPlatform: byPlatform(raw.chatByPlatform, storedCount),
    eventsByPlatform: isRecord(raw.eventsByPlatform)
      ? byPlatform(raw.eventsByPlatform, (counts) => (isRecord(counts) ? countsByType(counts) : undefined))
      : undefined,
    totals: countsByType(raw.totals),
    moments: list(raw.moments, Infinity, parseMoment),
    credits: last(raw.credits, MOST_CREDITS, parseCredit),
    processedReferences: last(raw.processedReferences, MOST_REFERENCES, String),
    analytics: parseStreamAnalytics(raw.analytics),
    platformStates: raw.platformStates ? parseRecapPlatformStates(raw.platformStates) : undefined,
    providerSummaries: Array.isArray(raw.providerSummaries)
      ? last(raw.providerSummaries, MOST_SUMMARIES, parseRecapProviderSummary)
      : undefined,
    completionWarning: typeof completionWarning === 'string' ? text(completionWarning, LONGEST_WARNING) : undefined,
  }) as StreamRecap
}

/** The reports of a file as far as they can be read. */
export function normalizeStoredRecaps(stored: unknown): StoredRecaps {
  const { active, history } = record(stored)
  const open = parseRecap(active)
  return { ...(open && { active: open }), history: list(history, Infinity, parseRecap) }
}

/**
 * Doesn't throw on text that isn't JSON: the caller gets an empty history and no active report.
 */
export function parseStoredRecaps(body: string): StoredRecaps {
  try {
    return normalizeStoredRecaps(JSON.parse(body))
  } catch {
    return { history: [] }
  }
}
