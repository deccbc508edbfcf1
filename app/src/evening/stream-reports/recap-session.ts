import { isMoment } from '../../base/core/normalize.ts'
import {
  normalizePlatform,
  type RecapEventType,
  recapEventTypes,
  type StoredRecaps,
  type StreamRecap,
} from './stream-recap.ts'

/** A start within this time goes on with the same report. */
export const RECAP_RECONNECT_GAP_MS = 10 * 60_000
const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const MOST_REPORTS = 100
const MOST_GAPS = 100
export const DEFAULT_RECAP_NAME = 'Stream session'

export interface RecapSessionInput {
  /** For a new report. */
  id?: string
  creatorId?: string
  name?: string
  goal?: string
  platforms?: readonly string[]
}

const nowText = () => new Date().toISOString()

export function startStreamRecap(input: RecapSessionInput & { now?: string }): StreamRecap {
  const { id, creatorId, name = '', goal = '', platforms = [], now = nowText() } = input
  return {
    id: id || crypto.randomUUID(),
    ...(creatorId !== undefined && { creatorId }),
    name: name.trim() || DEFAULT_RECAP_NAME,
    goal: goal.trim(),
    startedAt: now,
    lastCollectedAt: now,
    platforms: [...new Set(platforms.map(normalizePlatform))].filter((platform) => platform !== ''),
    chatByPlatform: {},
    eventsByPlatform: {},
    totals: Object.fromEntries(recapEventTypes.map((type) => [type, 0])) as StreamRecap['totals'],
    moments: [],
    credits: [],
    processedReferences: [],
    analytics: { version: 1, collectedFrom: now, minutes: {}, gifts: [], chatters: {} },
  }
}

/** Whether collection stopped so short a time ago that a start goes on with it. */
function justNow(stopped: string | undefined, now: string): boolean {
  const pause = Date.parse(now) - Date.parse(stopped ?? '')
  return pause >= 0 && pause <= RECAP_RECONNECT_GAP_MS
}

/** Whether the stream of this report still counts as the one of the moment: a start now goes on with it. */
export function recapGoesOn({ endedAt, collectionPausedAt, lastCollectedAt }: StreamRecap, now = Date.now()): boolean {
  return !(now - Date.parse(endedAt ?? collectionPausedAt ?? lastCollectedAt ?? '') > RECAP_RECONNECT_GAP_MS)
}

/** The report collects again. What happened since it stopped isn't in it. */
function resume(recap: StreamRecap, stopped: string, now: string): StreamRecap {
  const { endedAt: _end, collectionPausedAt: _pause, ...open } = recap
  const gap = { startedAt: stopped, endedAt: now }
  return {
    ...open,
    platformStates: {},
    lastCollectedAt: now,
    collectionGaps: [...(recap.collectionGaps ?? []), gap].slice(-MOST_GAPS),
  }
}

function lastEnded(history: readonly StreamRecap[], creatorId: string): StreamRecap | undefined {
  let last: StreamRecap | undefined
  for (const recap of history) {
    if (recap.creatorId !== creatorId || !recap.endedAt) continue
    if (!last || Date.parse(recap.endedAt) > Date.parse(last.endedAt!)) last = recap
  }
  return last
}

/**
 * A session starts: it goes on with the creator's report from before a short break, or begins a new one. Changes the
 * state and answers its open report.
 */
export function beginRecapSession(state: StoredRecaps, input: RecapSessionInput, now = nowText()): StreamRecap {
  const { creatorId } = input
  const { active } = state
  if (active) {
    const stopped = active.lastCollectedAt
    if (active.creatorId === creatorId && (!stopped || justNow(stopped, now))) {
      const { collectionPausedAt } = active
      state.active = collectionPausedAt ? resume(active, collectionPausedAt, now) : { ...active, lastCollectedAt: now }
      return state.active
    }
    state.history = newestRecaps([finishStreamRecap(active, stopped ?? now), ...state.history])
    delete state.active
  }
  const last = creatorId ? lastEnded(state.history, creatorId) : undefined
  if (last && justNow(last.endedAt, now)) {
    const reopened = resume(last, last.endedAt!, now)
    state.history = state.history.filter(({ id }) => id !== last.id)
    state.active = { ...reopened, platforms: [...new Set([...last.platforms, ...(input.platforms ?? [])])] }
    return state.active
  }
  state.active = startStreamRecap({ ...input, now })
  return state.active
}

/** The app closes. A report that collected nothing for long stopped when it last did. */
export function pauseRecapCollection(recap: StreamRecap, now = nowText()): StreamRecap {
  const { endedAt, collectionPausedAt, lastCollectedAt } = recap
  if (endedAt || collectionPausedAt) return recap
  if (lastCollectedAt && !justNow(lastCollectedAt, now)) return { ...recap, collectionPausedAt: lastCollectedAt }
  return { ...recap, lastCollectedAt: now, collectionPausedAt: now }
}

/** The computer slept in the middle of a session: whatever happened meanwhile isn't in its report. */
export function wakeRecap(recap: StreamRecap, now: string): StreamRecap {
  const { lastCollectedAt: stopped, collectionGaps = [] } = recap
  if (!stopped || !(Date.parse(now) - Date.parse(stopped) > RECAP_RECONNECT_GAP_MS)) return recap
  return { ...recap, collectionGaps: [...collectionGaps, { startedAt: stopped, endedAt: now }].slice(-MOST_GAPS) }
}

/** After a longer break no start goes on with a report, so the computer slept in its middle. */
export function wasAsleep({ startedAt, endedAt }: { startedAt: string; endedAt: string }): boolean {
  return Date.parse(endedAt) - Date.parse(startedAt) > RECAP_RECONNECT_GAP_MS
}

/** What only happens while somebody streams, unlike a hiccup of a connection. */
const signsOfLife: readonly RecapEventType[] = ['supporter', 'raid', 'clip', 'marker', 'giveaway']

/**
 * When a report ends that is ended now. A stream that was neither seen nor heard since a sleep was over before it, or with
 * the last thing that somebody gave or marked.
 */
export function recapEndNow(
  { startedAt, collectionGaps = [], analytics, moments }: StreamRecap,
  now = nowText(),
): string {
  const slept = collectionGaps.findLast(wasAsleep)
  if (!slept) return now
  // The first reading is a little older than the moment in which it came.
  const woke = Date.parse(slept.endedAt) - MINUTE
  const seen = analytics?.audience?.some(({ status, checkedAt }) => status === 'live' && Date.parse(checkedAt) > woke)
  const heard = Object.keys(analytics?.minutes ?? {}).some(
    (minute) => Date.parse(startedAt) + Number(minute) * MINUTE > woke,
  )
  if (seen || heard) return now
  const gave = (analytics?.directTikTok?.gifts ?? []).map(({ observedAt }) => observedAt)
  const done = moments.filter(({ type }) => signsOfLife.includes(type)).map(({ occurredAt }) => occurredAt)
  const later = [...gave, ...done].filter((at) => Date.parse(at) > Date.parse(slept.startedAt))
  return later.reduce((last, at) => (Date.parse(at) > Date.parse(last) ? at : last), slept.startedAt)
}

/** The first end counts. Two runs of the app can be a second apart, so it may seem to lie before the start. */
export function finishStreamRecap(recap: StreamRecap, now = nowText()): StreamRecap {
  const { startedAt, endedAt } = recap
  return endedAt ? recap : { ...recap, endedAt: Date.parse(now) < Date.parse(startedAt) ? startedAt : now }
}

/** When a report stopped that was left open while nothing ran. */
export function recapCollectionEnd(recap: StreamRecap, now = Date.now()): string {
  const moments = recap.moments.map(({ occurredAt }) => Date.parse(occurredAt)).filter((at) => !Number.isNaN(at))
  const stopped = [recap.collectionPausedAt, recap.lastCollectedAt].find(isMoment)
  const end = stopped ? Date.parse(stopped) : Math.max(...(moments.length > 0 ? moments : [now]))
  const start = isMoment(recap.startedAt) ? Date.parse(recap.startedAt) : end
  return new Date(Math.min(Math.max(end, start), now)).toISOString()
}

/** Until when a report counts, in epoch milliseconds. */
export function recapEnd({ endedAt, collectionPausedAt }: StreamRecap, now = Date.now()): number {
  const end = endedAt ?? collectionPausedAt
  return end === undefined ? now : Date.parse(end)
}

export function recapDurationSeconds(recap: StreamRecap, now = Date.now()): number {
  const length = recapEnd(recap, now) - Date.parse(recap.startedAt)
  return Number.isNaN(length) ? 0 : Math.max(0, Math.round(length / 1000))
}

const dateOf = ({ endedAt, startedAt }: StreamRecap) => Date.parse(endedAt || startedAt)

/** As many reports as are kept, the newest first. */
export function newestRecaps(history: readonly StreamRecap[]): StreamRecap[] {
  return history.toSorted((one, other) => dateOf(other) - dateOf(one)).slice(0, MOST_REPORTS)
}

/** The same without old ones. Only where `now` is certain: a computer with the clock of next year would lose them all. */
export function pruneStreamRecaps(
  history: readonly StreamRecap[],
  now = Date.now(),
  retentionDays = 30,
): StreamRecap[] {
  const oldest = now - Math.max(1, retentionDays) * DAY
  return newestRecaps(history.filter((recap) => dateOf(recap) >= oldest))
}

/** What one creator may see of all reports on this computer. */
export function creatorRecaps({ active, history }: StoredRecaps, creatorId: string | undefined): StoredRecaps {
  if (!creatorId) return { history: [] }
  return {
    ...(active?.creatorId === creatorId && { active }),
    history: history.filter((recap) => recap.creatorId === creatorId),
  }
}
