import { keepNewest } from '../../base/core/forget-oldest.ts'
import { listed, record, text } from '../../base/core/normalize.ts'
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

const MOST_PLATFORMS = 8
export const mostFollowsSeen = 2000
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

interface ShownFollow {
  eventId: string
  at: number
}

function savedFollow([key, value]: [string, unknown]): [key: string, shown: ShownFollow][] {
  const { eventId, at } = record(value)
  if (key.length > LONGEST_KEY || !key.includes('|') || typeof eventId !== 'string' || !Number.isFinite(at)) return []
  return [[key, { eventId: text(eventId, LONGEST_EVENT_ID), at: at as number }]]
}

/** The follow that was shown last for each viewer, by platform. Those shown longest ago are forgotten first. */
export class FollowsSeen {
  /** A busy platform never pushes out the viewers of a quiet one. */
  readonly #platforms = new Map<string, Map<string, ShownFollow>>()

  constructor(saved?: unknown) {
    const shown = Object.entries(record(saved)).flatMap(savedFollow)
    for (const [key, follow] of shown.sort(([, one], [, other]) => one.at - other.at)) this.#keep(key, follow)
  }

  /** As it is saved. */
  toJSON(): Readonly<Record<string, ShownFollow>> {
    return Object.fromEntries([...this.#platforms.values()].flatMap((viewers) => [...viewers]))
  }

  /** Leaves out the follows of viewers who had their alert within the window. The same row may pass again and again. */
  filter(
    events: readonly AlertEvent[],
    window: FollowRepeatWindow,
    now: number,
  ): { events: AlertEvent[]; news: boolean } {
    let news = false
    const passing = events.filter((event) => {
      const eventId = text(String(event.id ?? ''), LONGEST_EVENT_ID)
      const key = isFollow(event) && eventId && !eventId.startsWith('test-') ? followViewerKey(event) : ''
      const last = this.#platforms.get(platformOf(key))?.get(key)
      if (!key || last?.eventId === eventId) return true
      // A clock that ran ahead for an evening must not silence a viewer until then.
      if (last && Math.abs(now - last.at) < windowLength[window]) return false
      this.#keep(key, { eventId, at: now })
      news = true
      return true
    })
    return { events: passing, news }
  }

  #keep(key: string, shown: ShownFollow): void {
    const viewers = this.#platforms.get(platformOf(key)) ?? new Map<string, ShownFollow>()
    keepNewest(viewers, key, shown, mostFollowsSeen)
    keepNewest(this.#platforms, platformOf(key), viewers, MOST_PLATFORMS)
  }
}

const platformOf = (key: string) => key.slice(0, key.indexOf('|'))
