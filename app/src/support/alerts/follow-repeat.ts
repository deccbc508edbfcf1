import { isRecord, listed, record, text } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { localEventFamily } from './alert-family.ts'

/** When a viewer who follows again gets another alert. */
export const followRepeatWindows = ['always', '1h', '24h', '7d', 'first'] as const
export type FollowRepeatWindow = (typeof followRepeatWindows)[number]

const HOUR = 3_600_000
const windowLength: Record<FollowRepeatWindow, number> = {
  always: 0,
  '1h': HOUR,
  '24h': 24 * HOUR,
  '7d': 7 * 24 * HOUR,
  first: Number.POSITIVE_INFINITY,
}

/** New creators get one alert a day for each viewer; alerts that were saved without this setting show every follow. */
export function followRepeatSetting(savedConfig: unknown): FollowRepeatWindow {
  return savedConfig === undefined
    ? '24h'
    : listed(record(savedConfig).followRepeatWindow, followRepeatWindows, 'always')
}

/** The follow that was shown last for each viewer, by platform and name ("twitch|nightowl99"). */
export type FollowSeen = Readonly<Record<string, { eventId: string; at: number }>>

const followSeenPlatformLimit = 8
export const followSeenPerPlatformLimit = 2000
const LONGEST_KEY = 140
const LONGEST_EVENT_ID = 120

/** "twitch|nightowl99"; empty when the event names no viewer. */
export function followViewerKey(event: AlertEvent): string {
  const platform = (event.platform ?? '').trim().toLowerCase()
  const name = viewerName(event).toLocaleLowerCase()
  if (!platform || platform.includes('|') || !name || name === 'someone') return ''
  return text(`${platform}|${name}`, LONGEST_KEY)
}

function viewerName({ senderName, source, title = '', message = '' }: AlertEvent): string {
  if (senderName?.trim()) return senderName.trim()
  const observed = source === 'direct-tiktok' && title === 'TikTok follow notice observed'
  return /^(.{1,100}?)\sfollowed\b/i.exec(observed ? message : title)?.[1]?.trim() ?? ''
}

function isFollow(event: AlertEvent): boolean {
  return localEventFamily(event.eventType) === 'follow'
}

export function hasFollow(events: readonly AlertEvent[]): boolean {
  return events.some(isFollow)
}

export interface FilteredFollows {
  events: AlertEvent[]
  seen: FollowSeen
  changed: boolean
}

/** Leaves out the follows of viewers who had their alert within the window. The same row may pass again and again. */
export function applyFollowRepeat(
  events: readonly AlertEvent[],
  seen: FollowSeen,
  window: FollowRepeatWindow,
  now: number,
): FilteredFollows {
  const next = new Map(Object.entries(seen))
  let changed = false
  function passes(event: AlertEvent): boolean {
    const eventId = text(String(event.id ?? ''), LONGEST_EVENT_ID)
    const key = isFollow(event) && eventId && !eventId.startsWith('test-') ? followViewerKey(event) : ''
    if (!key) return true
    const last = next.get(key)
    if (last?.eventId === eventId) return true
    // A clock that ran ahead for an evening must not silence a viewer until then.
    if (last && Math.abs(now - last.at) < windowLength[window]) return false
    next.set(key, { eventId, at: now })
    changed = true
    return true
  }
  if (window === 'always') return { events: [...events], seen, changed }
  const kept = events.filter(passes)
  return { events: kept, seen: changed ? boundFollowSeen(Object.fromEntries(next)) : seen, changed }
}

/** Forgets the viewers seen longest ago. A busy platform never pushes out the viewers of a quiet one. */
export function boundFollowSeen(seen: FollowSeen): FollowSeen {
  const newestFirst = Object.entries(seen).sort(([, one], [, other]) => other.at - one.at)
  const platforms = Map.groupBy(newestFirst, ([key]) => key.slice(0, key.indexOf('|')))
  const kept = [...platforms.values()].slice(0, followSeenPlatformLimit)
  return Object.fromEntries(kept.flatMap((viewers) => viewers.slice(0, followSeenPerPlatformLimit)))
}

export function parseFollowSeen(value: unknown): FollowSeen {
  const most = followSeenPerPlatformLimit * followSeenPlatformLimit * 2
  const members = Object.entries(record(value)).slice(0, most)
  const valid = members.flatMap(([key, shown]) => {
    if (key.length > LONGEST_KEY || !key.includes('|') || !isRecord(shown)) return []
    const { eventId, at } = shown
    if (typeof eventId !== 'string' || !Number.isFinite(at)) return []
    return [[key, { eventId: text(eventId, LONGEST_EVENT_ID), at: at as number }] as const]
  })
  return boundFollowSeen(Object.fromEntries(valid))
}
