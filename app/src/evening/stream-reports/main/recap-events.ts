/*
 * Folds one event at a time into a report and answers a new report, leaving the given one
 * unchanged. `recordRecapEvent` is the way in: it turns away ended reports, unknown types and
 * repeats, takes in what was read of TikTok, then lets `countEvent` update totals, platforms,
 * moments, credits and analytics. `recordLateEvent` and `markStreamMoment` prepare their input and
 * go through it too. Callers can compare the answer with what they passed in, since an event
 * without effect gives the same object back.
 */
import { createHash } from 'node:crypto'
import { text } from '../../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../../base/core/platforms.ts'
import { tikTokGiftImageUrl } from '../../../chat/tiktok/gift-pictures.ts'
import { collectDirectTikTokObservation } from '../../../chat/tiktok/live-analytics.ts'
import { creditEntry } from '../credit-entry.ts'
import { withoutSurplus } from '../credit-rows.ts'
import { MOST_MARKERS, momentTitle, retainMoments } from '../recap-moments.ts'
import { MOST_CREDITS, MOST_REFERENCES } from '../stored-recaps.ts'
import { LONGEST_GIFT_NAME, MOST_CHATTERS, MOST_GIFT_ROWS, MOST_MINUTES, newAnalytics } from '../stream-analytics.ts'
import {
  type GiftRow,
  type MinuteCounts,
  normalizePlatform,
  type RecapEvent,
  type RecapEventType,
  type RecapMoment,
  recapEventTypes,
  type StreamAnalytics,
  type StreamRecap,
} from '../stream-recap.ts'

const MINUTE = 60_000
const FARTHEST_AHEAD = 5000
const LONGEST_DETAIL = 500
const LONGEST_AUTHOR_ID = 300
const MOST_GIFTS = 1_000_000

/**
 * Types missing here are counted in the totals but not by minute.
 */
const countedByMinute: Partial<Record<RecapEventType, keyof MinuteCounts>> = {
  chat: 'chat',
  supporter: 'support',
  raid: 'raid',
}

/** One more under this key. Platforms come from outside, so "constructor" is a key like any other. */
function countOne<Counts extends Record<string, number>>(counts: Counts, key: string): Counts {
  const before = Object.hasOwn(counts, key) ? counts[key]! : 0
  return { ...counts, [key]: before + 1 }
}

/**
 * "raid:twitch:1" and "supporter:twitch:1" are different events. Without a reference the key is
 * empty, and the event can't be recognised as a repeat.
 */
function keyOf({ type, referenceId }: RecapEvent, platform: string): string {
  return referenceId ? `${type}:${platform}:${referenceId}` : ''
}

/** Whoever is in the credits has been counted. A lively chat pushes the reference of their event out within minutes. */
function isThanked({ credits = [] }: StreamRecap, { type, platform, referenceId }: RecapEvent): boolean {
  if (type !== 'supporter' && type !== 'raid') return false
  // Asked only for events with a reference. Otherwise a missing one would equal that of a credit
  // without a reference.
  return credits.some((credit) => credit.reference === referenceId && credit.platform === platform)
}

function withKey(references: readonly string[], key: string): string[] {
  // Beyond the limit the oldest references are forgotten, and an empty key is never stored.
  return key ? [...references, key].slice(-MOST_REFERENCES) : [...references]
}

function withPlatform(platforms: string[], platform: string): string[] {
  return !platform || platforms.includes(platform) ? platforms : [...platforms, platform]
}

function countMinute(
  minutes: StreamAnalytics['minutes'],
  minute: number,
  platform: PlatformId,
  what: keyof MinuteCounts,
): StreamAnalytics['minutes'] {
  // Written as a negation so that NaN, from a time that can't be read, is left out together with
  // minutes before the start and past the limit.
  if (!(minute >= 0 && minute < MOST_MINUTES)) return minutes
  const counts = minutes[minute]?.[platform] ?? { chat: 0, support: 0, raid: 0 }
  return { ...minutes, [minute]: { ...minutes[minute], [platform]: { ...counts, [what]: counts[what] + 1 } } }
}

/**
 * The event without who wrote it. What takes their place says whether somebody is new in this report's chat, and
 * nothing else.
 */
export function withoutAuthor(recap: StreamRecap, event: RecapEvent): RecapEvent {
  const { authorId, ...others } = event
  if (!authorId) return event
  // The report's id is part of the hashed words, so the same viewer gets another digest in the
  // next report. The platform is too, so equal ids on two platforms stay two chatters.
  const words = `${recap.id}:${normalizePlatform(event.platform)}:${authorId.slice(0, LONGEST_AUTHOR_ID)}`
  return { ...others, chatter: createHash('sha256').update(words).digest('hex') }
}

function addChatter(analytics: StreamAnalytics, platform: PlatformId, digest: string): StreamAnalytics {
  const known = analytics.chatters[platform] ?? []
  if (known.includes(digest)) return analytics
  // A full list takes nobody new, and the flag says that the number of chatters is only a lower
  // bound.
  if (known.length >= MOST_CHATTERS) return { ...analytics, chattersCapped: true }
  return { ...analytics, chatters: { ...analytics.chatters, [platform]: [...known, digest] } }
}

function addGift(gifts: GiftRow[], platform: PlatformId, event: RecapEvent): GiftRow[] {
  const name = text(event.giftName?.trim(), LONGEST_GIFT_NAME)
  // Missing, unreadable, zero and negative quantities count as 1, 2.7 counts as 2, and anything
  // above a million as a million.
  const quantity = Math.min(MOST_GIFTS, Math.max(1, Math.floor(Number(event.giftQuantity)) || 1))
  const imageUrl = tikTokGiftImageUrl(event.giftImageUrl)
  const index = gifts.findIndex((row) => row.platform === platform && row.name === name)
  // For an unknown gift the index is -1, which reads as undefined and starts an empty row.
  const before = gifts[index] ?? { platform, name, quantity: 0, events: 0 }
  const row = {
    ...before,
    quantity: before.quantity + quantity,
    events: before.events + 1,
    ...(imageUrl && { imageUrl }),
  }
  if (index >= 0) return gifts.with(index, row)
  // Once the rows are full a new gift gets none, while gifts that have a row still add up.
  return gifts.length < MOST_GIFT_ROWS ? [...gifts, row] : gifts
}

function collectAnalytics(recap: StreamRecap, event: RecapEvent, occurredAt: string): StreamAnalytics | undefined {
  const platform = normalizePlatform(event.platform)
  let { analytics } = recap
  if (!analytics?.collectedFrom || !isPlatform(platform)) return analytics
  const what = countedByMinute[event.type]
  // Counted from the report's start: 61 seconds give minute 1, and one second before the start
  // gives -1, which `countMinute` ignores.
  const minute = Math.floor((Date.parse(occurredAt) - Date.parse(recap.startedAt)) / MINUTE)
  if (what) analytics = { ...analytics, minutes: countMinute(analytics.minutes, minute, platform, what) }
  if (event.type === 'chat') {
    // An event that has been through `withoutAuthor` already has its `chatter` and no author, and
    // comes back as it is. So both forms give the same digest.
    const { chatter } = withoutAuthor(recap, event)
    return chatter ? addChatter(analytics, platform, chatter) : analytics
  }
  if (event.type === 'supporter' && /gift|kicks|member/i.test(event.eventType ?? '') && event.giftName) {
    return { ...analytics, gifts: addGift(analytics.gifts, platform, event) }
  }
  return analytics
}

/** The report with what was read of the creator's TikTok LIVE; nothing when that can't be, or says nothing new. */
function observeTikTok(recap: StreamRecap, event: RecapEvent, now: string): StreamRecap | undefined {
  const { directTikTok: observation, type, platform, occurredAt = now } = event
  const at = Date.parse(occurredAt)
  // An unreadable time is NaN, fails both comparisons and is refused. The few seconds ahead allow
  // for clocks that differ a little.
  if (!observation || !(at >= Date.parse(recap.startedAt) && at <= Date.parse(now) + FARTHEST_AHEAD)) return undefined
  if (observation.creatorId && observation.creatorId !== recap.creatorId) return undefined
  if (normalizePlatform(platform) !== 'tiktok') return undefined
  if (type !== (observation.kind === 'chat' ? 'chat' : 'connection')) return undefined
  const analytics = recap.analytics ?? newAnalytics(now)
  const directTikTok = collectDirectTikTokObservation(analytics.directTikTok, observation, occurredAt)
  // The same object back means nothing new. Answering undefined then leaves the whole report as it
  // was, with neither `lastCollectedAt` nor the reference updated.
  if (!directTikTok || directTikTok === analytics.directTikTok) return undefined
  return { ...recap, analytics: { ...analytics, directTikTok } }
}

function momentOf(event: RecapEvent, platform: string, occurredAt: string): RecapMoment {
  const { type, title = '', detail = '', referenceId, worth } = event
  const words = { title: title.trim(), detail: text(detail.trim(), LONGEST_DETAIL) }
  // An empty reference and a worth of 0 are left out, not stored as empty fields.
  return { type, platform, ...words, occurredAt, ...(referenceId && { referenceId }), ...(worth && { worth }) }
}

function countEvent(recap: StreamRecap, event: RecapEvent, occurredAt: string): StreamRecap {
  const { type } = event
  const platform = normalizePlatform(event.platform)
  const { eventsByPlatform } = recap
  const analytics = collectAnalytics(recap, event, occurredAt)
  const credit = creditEntry(event)
  const ofPlatform = eventsByPlatform && Object.hasOwn(eventsByPlatform, platform) ? eventsByPlatform[platform]! : {}
  // A condition that fails spreads nothing, so the field keeps its former value. A report without
  // `eventsByPlatform` doesn't gain one here, because counts that begin midway would look
  // complete. Chat makes no moment, which keeps its words out. The final `slice` holds the credits
  // to their limit whatever `withoutSurplus` leaves.
  return {
    ...recap,
    totals: countOne(recap.totals, type),
    platforms: withPlatform(recap.platforms, platform),
    ...(type === 'chat' && platform && { chatByPlatform: countOne(recap.chatByPlatform, platform) }),
    ...(eventsByPlatform &&
      platform && { eventsByPlatform: { ...eventsByPlatform, [platform]: countOne(ofPlatform, type) } }),
    ...(type !== 'chat' && { moments: retainMoments([...recap.moments, momentOf(event, platform, occurredAt)]) }),
    ...(credit && { credits: withoutSurplus([...(recap.credits ?? []), credit], MOST_CREDITS).slice(-MOST_CREDITS) }),
    ...(analytics && { analytics }),
  }
}

/**
 * The report with one event more. It is the very same report when the event is a repeat or doesn't belong in it. What
 * was said in chat is never kept.
 */
export function recordRecapEvent(recap: StreamRecap, event: RecapEvent, now = new Date().toISOString()): StreamRecap {
  if (recap.endedAt || !recapEventTypes.includes(event.type)) return recap
  const key = keyOf(event, normalizePlatform(event.platform))
  // Repeats are turned away before anything is counted, as the steps below would add them a second
  // time.
  if (key && (recap.processedReferences.includes(key) || isThanked(recap, event))) return recap
  const observed = event.directTikTok ? observeTikTok(recap, event, now) : recap
  if (!observed) return recap
  // A line of chat read from TikTok also counts as ordinary chat. Other readings, such as a number
  // of viewers, add only their platform, or each would raise the totals.
  const onlyObserved = event.directTikTok !== undefined && event.directTikTok.kind !== 'chat'
  const counted = onlyObserved
    ? { ...observed, platforms: withPlatform(observed.platforms, 'tiktok') }
    : countEvent(observed, event, event.occurredAt || now)
  return { ...counted, lastCollectedAt: now, processedReferences: withKey(recap.processedReferences, key) }
}

/** The same for a report that has ended before anybody heard of the event. */
export function recordLateEvent(recap: StreamRecap, event: RecapEvent): StreamRecap {
  const { endedAt, ...open } = recap
  // `recordRecapEvent` refuses a report with an end, so the end is taken off first. It then serves
  // as the clock: a TikTok reading may lie at most 5 seconds after it, and `lastCollectedAt`
  // doesn't move past it.
  const changed = recordRecapEvent(open, event, endedAt)
  // `open` is a copy, so the comparison is with it, and the caller gets its own `recap` back when
  // nothing changed.
  return changed === open ? recap : { ...changed, ...(endedAt && { endedAt }) }
}

export interface NewMarker {
  recapId: string
  title?: unknown
  now?: string
  referenceId?: string
}

export function markStreamMoment(recap: StreamRecap, creatorId: string, marker: NewMarker): StreamRecap {
  const { recapId, title, now = new Date().toISOString(), referenceId = crypto.randomUUID() } = marker
  // An ended report has to throw here, because `recordRecapEvent` would return it unchanged and
  // the mark would be lost without a word.
  if (!creatorId || recap.creatorId !== creatorId || recap.id !== recapId || recap.endedAt) {
    throw new Error('Start Dazivo Dirududov for the current creator before marking a moment.')
  }
  if (recap.moments.filter(({ type }) => type === 'marker').length >= MOST_MARKERS) {
    throw new Error('This session already has 100 marked moments. Review and copy them from the recap.')
  }
  const words = momentTitle(title) || 'Marked moment'
  // A mark is an event like others: it is counted, and a `referenceId` used before for a mark in
  // this report adds nothing.
  return recordRecapEvent(recap, { type: 'marker', title: words, occurredAt: now, referenceId }, now)
}
