import { isMoment, isRecord, record, withoutAbsent } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'

export const streamStatuses = ['live', 'offline', 'unavailable', 'error'] as const
export type StreamStatus = (typeof streamStatuses)[number]

/** What is known of one platform's broadcast. */
export interface PlatformStream {
  status: StreamStatus
  checkedAt: string
  wasLive: boolean
  streamId?: string
  offlineSince?: string
  endedAt?: string
}
export type PlatformStreams = Partial<Record<PlatformId, PlatformStream>>

const LONGEST_STREAM_ID = 200
/** A stream that is gone for this long is over. */
const OFFLINE_FOR = 30_000
const OLDEST = 120_000
const FARTHEST_AHEAD = 5000

const isStatus = (value: unknown): value is StreamStatus => streamStatuses.includes(value as StreamStatus)
const moment = (value: unknown) => (isMoment(value) ? value : undefined)
const idOf = (value: unknown) => (typeof value === 'string' && value.length <= LONGEST_STREAM_ID ? value : undefined)

function parseState(value: unknown): PlatformStream | undefined {
  const { status, checkedAt, wasLive, streamId, offlineSince, endedAt } = record(value)
  if (!isStatus(status) || !isMoment(checkedAt) || typeof wasLive !== 'boolean') return undefined
  return withoutAbsent({
    status,
    checkedAt,
    wasLive,
    streamId: idOf(streamId),
    offlineSince: moment(offlineSince),
    endedAt: moment(endedAt),
  }) as PlatformStream
}

export function parsePlatformStreams(input: unknown): PlatformStreams {
  const stored = record(input)
  const states = supportedSourcePlatforms.map((platform) => [platform, parseState(stored[platform])] as const)
  return Object.fromEntries(states.filter(([, state]) => state))
}

/** The platform's state after a reading; the old one when the reading says nothing that counts. */
function observe(old: PlatformStream | undefined, row: Record<string, unknown>, now: number) {
  const { status, checkedAt } = row
  if (!isStatus(status) || !isMoment(checkedAt)) return old
  const at = Date.parse(checkedAt)
  const before = old ? Date.parse(old.checkedAt) : Number.NEGATIVE_INFINITY
  if (at > now + FARTHEST_AHEAD || at < now - OLDEST || at <= before) return old
  const streamId = idOf(row.streamId)
  const offline = status === 'offline'
  // A late end of an older broadcast can't stop a newer one.
  if (offline && streamId && old?.streamId && streamId !== old.streamId) return old
  const goesOn = old?.status === 'offline' && at - before <= OLDEST
  return withoutAbsent({
    status,
    checkedAt,
    wasLive: old?.wasLive === true || status === 'live',
    streamId: streamId ?? old?.streamId,
    offlineSince: offline ? (goesOn ? (old.offlineSince ?? old.checkedAt) : checkedAt) : undefined,
    endedAt: offline && isMoment(row.endedAt) && Date.parse(row.endedAt) <= at ? row.endedAt : undefined,
  }) as PlatformStream
}

function isOver(stream: PlatformStream | undefined, now: number): boolean {
  if (stream?.status !== 'offline' || !stream.offlineSince) return false
  const { checkedAt, offlineSince } = stream
  const at = Date.parse(checkedAt)
  return at - Date.parse(offlineSince) >= OFFLINE_FOR && now - at <= OLDEST
}

/**
 * Takes new readings in, and says whether the stream is over: every platform that was live, or is `expected` to be, has been
 * offline for a while, by readings that are each new. The one rule for whatever a stream's end stops.
 */
export function observePlatformStreams(
  previous: unknown,
  rows: unknown,
  now = Date.now(),
  expected: Iterable<PlatformId> = [],
): { states: PlatformStreams; ended: boolean } {
  const states = parsePlatformStreams(previous)
  if (!Array.isArray(rows)) return { states, ended: false }
  for (const row of rows) {
    if (!isRecord(row) || row.lastKnown === true || !isPlatform(row.platform)) continue
    const state = observe(states[row.platform], row, now)
    if (state) states[row.platform] = state
  }
  const seen = supportedSourcePlatforms.filter((platform) => states[platform]?.wasLive)
  const over = (platform: PlatformId) => isOver(states[platform], now)
  return { states, ended: seen.length > 0 && [...seen, ...expected].every(over) }
}
