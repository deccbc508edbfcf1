import { isRecord, record, withoutAbsent } from '../../base/core/normalize.ts'

/** What a viewer paid for. A number that can't be trusted is 0 or missing. */
export interface Support {
  kind: string
  units: number
  /** Of all gifts of the event together. */
  coins?: number
  tier?: number
  valueCents?: number
  currency?: string
}

export interface SupportEvent {
  id: number
  platform: string
  support: Support
}

/** One page of the service's supporter feed, as it came. `newSupport` reads it. */
export interface SupportBatch {
  readonly consumer?: unknown
  readonly cursor?: unknown
  readonly events?: unknown
  readonly hasMore?: unknown
}

export interface PageRefusals {
  /** The feed lies behind what was counted, or can't be read. */
  changed: string
  /** An event has no place on the page. Without a sentence it is left out, and the others count. */
  invalid?: string
}

/** A position in the feed, which is the number of an event or 0. */
export function isPosition(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}

/**
 * Sometimes a copy of the service answers that lacks what came last, and whoever followed it would count that twice. It
 * knows all that is older than this; a feed that doesn't has lost its history, and counts anew.
 */
export const OLDEST_COPY_MS = 600_000

const numbers = ['coins', 'tier', 'valueCents'] as const

function supportOf(value: unknown): Support {
  const { kind, units, currency, ...rest } = record(value)
  const known = numbers.map((name) => [name, Number.isSafeInteger(rest[name]) ? rest[name] : undefined])
  return withoutAbsent({
    kind: typeof kind === 'string' ? kind : '',
    units: Number.isSafeInteger(units) ? (units as number) : 0,
    ...(Object.fromEntries(known) as Partial<Support>),
    currency: typeof currency === 'string' ? currency : undefined,
  }) as Support
}

/** What a counter at this position hasn't counted yet, once each, in the order in which it happened. */
export function newSupport(page: SupportBatch, counted: number, refusals: PageRefusals): SupportEvent[] {
  const { cursor, events } = page
  if (!isPosition(cursor) || cursor < counted || !Array.isArray(events)) throw new Error(refusals.changed)
  const found = new Map<number, SupportEvent>()
  for (const event of events) {
    const { id, platform, support } = record(event)
    if (!isPosition(id) || id === 0 || id > cursor) {
      if (refusals.invalid) throw new Error(refusals.invalid)
    } else if (id > counted && !found.has(id)) {
      found.set(id, { id, platform: String(platform), support: supportOf(support) })
    }
  }
  return [...found.values()].sort((one, other) => one.id - other.id)
}

/** The page without what TikTok's own receipts tell, so that no gift counts twice. */
export function withoutTikTok(page: SupportBatch): SupportBatch {
  if (!Array.isArray(page.events)) return page
  return { ...page, events: page.events.filter((event) => !isRecord(event) || event.platform !== 'tiktok') }
}
