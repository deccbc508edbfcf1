import { counted } from '../../base/core/counted.ts'
import { isRecord, list, listed, text, wholeNumber } from '../../base/core/normalize.ts'

/** What asks for the creator while they stream. */
const attentionKinds = ['connection', 'moderation', 'question', 'raid', 'supporter', 'goal'] as const
export type AttentionKind = (typeof attentionKinds)[number]

/** The most urgent first. */
const attentionPriorities = ['urgent', 'high', 'normal'] as const
export type AttentionPriority = (typeof attentionPriorities)[number]

/** What a feature reports. Reports with one key tell of one condition and become one item. */
export interface AttentionReport {
  dedupeKey: string
  kind: AttentionKind
  priority: AttentionPriority
  title: string
  detail: string
  id?: string
  platform?: string
  /** The chat message, question or alert that it is about. */
  referenceId?: string
  /** Who wrote that message, as the platform counts its viewers. */
  authorId?: string
  createdAt?: string
}

export interface LiveAttentionItem extends AttentionReport {
  id: string
  /** When this occurrence was first seen. */
  createdAt: string
  updatedAt: string
  /** When it was handled; an open item has none. */
  resolvedAt?: string
  /** How many reports went into this occurrence. */
  occurrences: number
}

export type AttentionMatcher = (item: LiveAttentionItem) => boolean

const MOST_ITEMS = 100
const HANDLED_KEPT = 7 * 24 * 60 * 60 * 1000
const LONGEST_TEXT = 2000

const timestamp = () => new Date().toISOString()

export function isOpen({ resolvedAt }: LiveAttentionItem): boolean {
  return resolvedAt === undefined
}

/** Open before handled, then by priority, then the newest report first. */
export function sortLiveAttention(items: readonly LiveAttentionItem[]): LiveAttentionItem[] {
  const rank = (item: LiveAttentionItem) =>
    (isOpen(item) ? 0 : attentionPriorities.length) + attentionPriorities.indexOf(item.priority)
  return items.toSorted((a, b) => rank(a) - rank(b) || Date.parse(b.updatedAt) - Date.parse(a.updatedAt))
}

function newItem(report: AttentionReport, now: string): LiveAttentionItem {
  const id = [report.kind, Date.now(), Math.random().toString(36).slice(2, 8)].join(':')
  return { id, createdAt: now, ...report, updatedAt: now, occurrences: 1 }
}

/** A handled condition that comes back is a new occurrence of the same item. */
function repeatedItem(known: LiveAttentionItem, report: AttentionReport, now: string): LiveAttentionItem {
  const { resolvedAt, ...before } = known
  const occurrence =
    resolvedAt === undefined
      ? { createdAt: known.createdAt, occurrences: known.occurrences + 1 }
      : { createdAt: report.createdAt ?? now, occurrences: 1 }
  return { ...before, ...report, id: known.id, ...occurrence, updatedAt: now }
}

/** Adds what is reported, or merges it into the item that tells of the same condition. */
export function upsertLiveAttention(
  items: readonly LiveAttentionItem[],
  report: AttentionReport,
  now = timestamp(),
): LiveAttentionItem[] {
  const known = items.find(({ dedupeKey }) => dedupeKey === report.dedupeKey)
  const next = known ? repeatedItem(known, report, now) : newItem(report, now)
  return sortLiveAttention([...items.filter((item) => item !== known), next])
}

export function resolveLiveAttention(
  items: readonly LiveAttentionItem[],
  matches: AttentionMatcher,
  now = timestamp(),
): LiveAttentionItem[] {
  return items.map((item) => (isOpen(item) && matches(item) ? { ...item, resolvedAt: now } : item))
}

/** Drops what was handled long ago, and the least of the rest past the limit. */
export function pruneLiveAttention(
  items: readonly LiveAttentionItem[],
  now = Date.now(),
  retention = HANDLED_KEPT,
  limit = MOST_ITEMS,
): LiveAttentionItem[] {
  const kept = items.filter(({ resolvedAt }) => resolvedAt === undefined || now - Date.parse(resolvedAt) <= retention)
  return sortLiveAttention(kept).slice(0, limit)
}

function normalizeItem(value: unknown): LiveAttentionItem | undefined {
  if (!isRecord(value)) return undefined
  const kind = listed(value.kind, [...attentionKinds, undefined], undefined)
  const priority = listed(value.priority, [...attentionPriorities, undefined], undefined)
  const words = ['id', 'dedupeKey', 'title', 'detail', 'createdAt', 'updatedAt'] as const
  const complete = words.every((name) => typeof value[name] === 'string')
  if (!kind || !priority || !complete || !Number.isFinite(value.occurrences)) return undefined
  const said = (name: string) => text(value[name], LONGEST_TEXT)
  return {
    id: said('id'),
    dedupeKey: said('dedupeKey'),
    kind,
    priority,
    title: said('title'),
    detail: said('detail'),
    createdAt: said('createdAt'),
    updatedAt: said('updatedAt'),
    occurrences: wholeNumber(value.occurrences, 1, Number.MAX_SAFE_INTEGER, 1),
    ...(typeof value.platform === 'string' && { platform: said('platform') }),
    ...(typeof value.referenceId === 'string' && { referenceId: said('referenceId') }),
    ...(typeof value.authorId === 'string' && { authorId: said('authorId') }),
    ...(value.resolvedAt !== undefined && { resolvedAt: said('resolvedAt') }),
  }
}

/** The list as page storage holds it. */
export function parseLiveAttention(stored: unknown): LiveAttentionItem[] {
  return pruneLiveAttention(list(stored, MOST_ITEMS, normalizeItem))
}

/** Somebody to thank or to welcome, for as long as the evening lasts. */
export const ofTheEvening: AttentionMatcher = ({ kind }) => kind === 'supporter' || kind === 'raid'

/** What is left for the next window: the questions that the last one listed went with it, and the evening if it is over. */
export function fromFormerWindow(items: readonly LiveAttentionItem[], sameEvening: boolean): LiveAttentionItem[] {
  return items.filter((item) => !isOpen(item) || !(item.kind === 'question' || (!sameEvening && ofTheEvening(item))))
}

/** Whether both lists show the same thing. Quick for a list in which nothing was resolved, asked after every status. */
export function sameLiveAttention(a: readonly LiveAttentionItem[], b: readonly LiveAttentionItem[]): boolean {
  return (
    a.length === b.length && a.every((item, at) => item === b[at] || JSON.stringify(item) === JSON.stringify(b[at]))
  )
}

/** A new key whenever the item's row must be drawn anew. */
export function liveAttentionRowKey(item: LiveAttentionItem, handled: boolean): string {
  const { id, priority, title, detail, occurrences, updatedAt } = item
  return JSON.stringify([handled, id, priority, title, detail, occurrences, updatedAt])
}

/** The list's headline. */
export function attentionSummary(open: number): string {
  if (open === 0) return 'Nothing needs your attention right now.'
  return `${counted(open, 'item needs', 'items need')} your attention. Highest priority is shown first.`
}
