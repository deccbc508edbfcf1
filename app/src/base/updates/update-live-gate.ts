import { listText } from '../core/counted.ts'
import { isMoment, isRecord } from '../core/normalize.ts'
import { isPlatform, type PlatformId, platformNames } from '../core/platforms.ts'

/**
 * The service can report a stream as live long after it has ended, for example while a platform refuses to say so. These
 * rules weigh its report against what the platforms themselves said, so that it can't keep an update away for ever.
 */

/** What a platform said of the creator's stream. */
export interface LiveObservation {
  platform: PlatformId
  status: string
  checkedAt: string
  endedAt?: string
}

/** Since when a platform has been reported live, and when it last confirmed that. In epoch milliseconds. */
export interface LiveReport {
  reportedSince: number
  lastLiveAt?: number
}

export type LiveGateMemory = Partial<Record<PlatformId, LiveReport>>

export type LiveGateState =
  /** Nobody but the service can say it. */
  | 'unobserved'
  | 'live'
  | 'ended'
  /** Reported live, but not confirmed: believed for a while. */
  | 'uncertain'
  | 'stale'

export interface LiveGate {
  /** Platforms for which an update waits. */
  blocking: PlatformId[]
  states: Partial<Record<PlatformId, LiveGateState>>
  memory: LiveGateMemory
}

export interface LiveGateInput {
  reported: readonly PlatformId[]
  observations: readonly LiveObservation[]
  memory: LiveGateMemory
  now: number
}

export const LIVE_EVIDENCE_FRESH_MS = 3 * 60_000
export const UNCONFIRMED_LIVE_HOLD_MS = 30 * 60_000
const FARTHEST_AHEAD = 60_000

export const observedLivePlatforms: readonly PlatformId[] = ['twitch', 'kick', 'youtube', 'rumble']
const BLOCKING: readonly LiveGateState[] = ['unobserved', 'live', 'uncertain']

function isFresh({ checkedAt }: LiveObservation, now: number): boolean {
  const age = now - Date.parse(checkedAt)
  return age >= -FARTHEST_AHEAD && age <= LIVE_EVIDENCE_FRESH_MS
}

function parseObservation(value: unknown): LiveObservation | undefined {
  if (!isRecord(value)) return undefined
  const { platform, status, checkedAt, endedAt } = value
  if (!isPlatform(platform) || !observedLivePlatforms.includes(platform)) return undefined
  if (typeof status !== 'string' || !isMoment(checkedAt)) return undefined
  const iso = (moment: string) => new Date(moment).toISOString()
  return { platform, status, checkedAt: iso(checkedAt), ...(isMoment(endedAt) && { endedAt: iso(endedAt) }) }
}

/** Keeps the newest reading of each platform. */
export function mergeLiveObservations(current: readonly LiveObservation[], incoming: unknown): LiveObservation[] {
  const newest = new Map(current.map((observation) => [observation.platform, observation]))
  for (const value of Array.isArray(incoming) ? incoming : []) {
    const observation = parseObservation(value)
    if (!observation) continue
    const known = newest.get(observation.platform)
    if (!known || Date.parse(observation.checkedAt) >= Date.parse(known.checkedAt)) {
      newest.set(observation.platform, observation)
    }
  }
  return [...newest.values()]
}

export function liveEvidenceNeeded(
  reported: readonly PlatformId[],
  observations: readonly LiveObservation[],
  now: number,
): boolean {
  return reported.some(
    (platform) =>
      observedLivePlatforms.includes(platform) &&
      !observations.some((seen) => seen.platform === platform && isFresh(seen, now)),
  )
}

function remember(before: LiveReport | undefined, now: number): LiveReport {
  const known = (moment: number | undefined) => (moment !== undefined && moment <= now ? moment : undefined)
  const lastLiveAt = known(before?.lastLiveAt)
  return { reportedSince: known(before?.reportedSince) ?? now, ...(lastLiveAt !== undefined && { lastLiveAt }) }
}

function judge(platform: PlatformId, { observations, now }: LiveGateInput, report: LiveReport): LiveGateState {
  if (!observedLivePlatforms.includes(platform)) return 'unobserved'
  const seen = observations.find((observation) => observation.platform === platform && isFresh(observation, now))
  if (seen?.status === 'live') {
    report.lastLiveAt = Math.min(now, Math.max(Date.parse(seen.checkedAt), report.lastLiveAt ?? 0))
    return 'live'
  }
  // YouTube says "offline" shortly before a stream begins, too.
  if (seen?.status === 'offline' && (platform !== 'youtube' || seen.endedAt)) return 'ended'
  const since = Math.max(report.reportedSince, report.lastLiveAt ?? 0)
  return now - since <= UNCONFIRMED_LIVE_HOLD_MS ? 'uncertain' : 'stale'
}

export function updateLiveGate(input: LiveGateInput): LiveGate {
  const gate: LiveGate = { blocking: [], states: {}, memory: {} }
  for (const platform of new Set(input.reported)) {
    const report = remember(input.memory[platform], input.now)
    const state = judge(platform, input, report)
    gate.memory[platform] = report
    gate.states[platform] = state
    if (BLOCKING.includes(state)) gate.blocking.push(platform)
  }
  return gate
}

/** What an earlier run remembered for this creator; nothing when it was another one. */
export function parseLiveGateMemory(stored: unknown, creatorId: string): LiveGateMemory {
  if (!creatorId || !isRecord(stored) || stored.creatorId !== creatorId || !isRecord(stored.platforms)) return {}
  const memory: LiveGateMemory = {}
  for (const [platform, report] of Object.entries(stored.platforms)) {
    if (!isPlatform(platform) || !isRecord(report) || !Number.isSafeInteger(report.reportedSince)) continue
    memory[platform] = {
      reportedSince: report.reportedSince as number,
      ...(Number.isSafeInteger(report.lastLiveAt) && { lastLiveAt: report.lastLiveAt as number }),
    }
  }
  return memory
}

function namesOf({ states }: Pick<LiveGate, 'states'>, wanted: readonly LiveGateState[]): string {
  const named = Object.entries(states).filter(([, state]) => wanted.includes(state))
  return listText(named.map(([platform]) => platformNames[platform as PlatformId]))
}

const NOT_WHILE_BROADCASTING = 'Only choose Update and Restart if this computer is not broadcasting'

/** Why an update waits, and what a creator who doesn't want to wait has to know. Both empty when nothing is reported. */
export function liveGateExplanation(gate: Pick<LiveGate, 'states' | 'blocking'>): { status: string; warning: string } {
  const live = namesOf(gate, ['live', 'unobserved'])
  if (live) {
    return {
      status: `Update waits while ${live} reports you live. Choose Install to update now.`,
      warning: `${live} reports this stream as live right now. ${NOT_WHILE_BROADCASTING}; Tavrin will close while it updates.`,
    }
  }
  const unsure = namesOf(gate, ['uncertain', 'stale'])
  if (!unsure) return { status: '', warning: '' }
  const still = `${unsure} still reports this stream as live`
  return {
    status: gate.blocking.length > 0 ? `${still}. If it ended, choose Install to update now.` : '',
    warning: `${still}, but QIV could not confirm it recently. If your stream has ended, you can update now. ${NOT_WHILE_BROADCASTING}.`,
  }
}
