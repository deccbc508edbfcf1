import { isMoment, isRecord, record, withoutAbsent } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
import {
  type RecapPlatformState,
  type RecapPlatformStates,
  recapPlatforms,
  type StreamStatus,
  streamStatuses,
} from './stream-recap.ts'

const LONGEST_STREAM_ID = 200
/** A stream that is gone for this long is over. */
const OFFLINE_FOR = 30_000
const OLDEST = 120_000
const FARTHEST_AHEAD = 5000

const isStatus = (value: unknown): value is StreamStatus => streamStatuses.includes(value as StreamStatus)
const moment = (value: unknown) => (isMoment(value) ? value : undefined)
const idOf = (value: unknown) => (typeof value === 'string' && value.length <= LONGEST_STREAM_ID ? value : undefined)

function parseState(value: unknown): RecapPlatformState | undefined {
  const { status, checkedAt, wasLive, streamId, offlineSince, endedAt } = record(value)
  if (!isStatus(status) || !isMoment(checkedAt) || typeof wasLive !== 'boolean') return undefined
  return withoutAbsent({
    status,
    checkedAt,
    wasLive,
    streamId: idOf(streamId),
    offlineSince: moment(offlineSince),
    endedAt: moment(endedAt),
  }) as RecapPlatformState
}

export function parseRecapPlatformStates(input: unknown): RecapPlatformStates {
  const stored = record(input)
  const states = recapPlatforms.map((platform) => [platform, parseState(stored[platform])] as const)
  return Object.fromEntries(states.filter(([, state]) => state))
}

/** The platform's state after a reading; the old one when the reading says nothing that counts. */
function observe(old: RecapPlatformState | undefined, row: Record<string, unknown>, now: number) {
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
  }) as RecapPlatformState
}

function isOver({ status, checkedAt, offlineSince }: RecapPlatformState, now: number): boolean {
  if (status !== 'offline' || !offlineSince) return false
  const at = Date.parse(checkedAt)
  return at - Date.parse(offlineSince) >= OFFLINE_FOR && now - at <= OLDEST
}

/** Takes new readings in, and says whether every platform that was live has been offline for long enough. */
export function observeRecapPlatforms(
  previous: unknown,
  rows: unknown,
  now = Date.now(),
): { states: RecapPlatformStates; ended: boolean } {
  const states = parseRecapPlatformStates(previous)
  if (!Array.isArray(rows)) return { states, ended: false }
  for (const row of rows) {
    if (!isRecord(row) || row.lastKnown === true || !isPlatform(row.platform)) continue
    const platform: PlatformId = row.platform
    const state = observe(states[platform], row, now)
    if (state) states[platform] = state
  }
  const seen = Object.values(states).filter(({ wasLive }) => wasLive)
  return { states, ended: seen.length > 0 && seen.every((state) => isOver(state, now)) }
}
