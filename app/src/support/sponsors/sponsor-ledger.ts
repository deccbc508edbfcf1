import { isMoment, isRecord, list, record, type UnknownRecord, wholeNumber } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../stream/overlay-projects/widget-placement.ts'
import { goalUnits, LARGEST_GOAL, type SponsorGoalUnit } from './sponsor-details.ts'

/** In the order in which a report lists them. */
export const sponsorPlatforms: readonly PlatformId[] = ['twitch', 'youtube', 'kick', 'rumble', 'tiktok']

export const sponsorLedgerMaxStreams = 400
/** In bytes. */
export const sponsorLedgerSizeLimit = 1024 * 1024
const MOST = 1_000_000_000
const ID = /^[a-z0-9-]{1,80}$/i

export interface SponsorFormatStats {
  seconds: number
  /** How often the sponsor came on screen. */
  shown: number
}

export interface SponsorStreamStats extends Record<OverlayStudioCanvasFormat, SponsorFormatStats> {
  /** Uses of the sponsor's chat command. */
  commands: Partial<Record<PlatformId, number>>
  /** In the goal's unit at the time. */
  goalAdded: number
}

export interface SponsorStream {
  /** The id of the stream's report. */
  id: string
  startedAt: string
  lastAt: string
  sponsors: Record<string, SponsorStreamStats>
}

export interface SponsorGoalTotal {
  current: number
  updatedAt: string
}

/** What was counted for a creator's sponsors. */
export interface SponsorLedger {
  version: 2
  /** Each unit has a total of its own, so that $120 never turns into 12,000 orders. */
  goals: Record<string, Partial<Record<SponsorGoalUnit, SponsorGoalTotal>>>
  /** Oldest first. */
  streams: SponsorStream[]
}

export interface SponsorGoalChange {
  change: 'add' | 'set' | 'reset'
  amount?: number
}

export function newSponsorLedger(): SponsorLedger {
  return { version: 2, goals: {}, streams: [] }
}

export function emptySponsorStats(): SponsorStreamStats {
  return { landscape: { seconds: 0, shown: 0 }, portrait: { seconds: 0, shown: 0 }, commands: {}, goalAdded: 0 }
}

function moment(value: unknown): string {
  return isMoment(value) ? new Date(value).toISOString() : ''
}

/** Those entries of a saved record whose names can be ids. */
function entries(value: unknown): [string, unknown][] {
  return Object.entries(record(value)).filter(([id]) => ID.test(id))
}

function formatStats(value: unknown): SponsorFormatStats {
  const { seconds, shown } = record(value)
  return { seconds: wholeNumber(seconds, 0, MOST, 0), shown: wholeNumber(shown, 0, MOST, 0) }
}

function streamStats(value: unknown): SponsorStreamStats {
  const saved = record(value)
  const uses = record(saved.commands)
  const counted = sponsorPlatforms.map((platform) => [platform, wholeNumber(uses[platform], 0, MOST, 0)] as const)
  return {
    landscape: formatStats(saved.landscape),
    portrait: formatStats(saved.portrait),
    commands: Object.fromEntries(counted.filter(([, count]) => count > 0)),
    goalAdded: wholeNumber(saved.goalAdded, 0, LARGEST_GOAL, 0),
  }
}

function stream(value: unknown): SponsorStream | undefined {
  const { id, startedAt, lastAt, sponsors } = record(value)
  const started = moment(startedAt)
  if (typeof id !== 'string' || !ID.test(id) || !started) return undefined
  return {
    id,
    startedAt: started,
    lastAt: moment(lastAt) || started,
    sponsors: Object.fromEntries(entries(sponsors).map(([sponsor, saved]) => [sponsor, streamStats(saved)])),
  }
}

function goalTotal(value: UnknownRecord): SponsorGoalTotal {
  return { current: wholeNumber(value.current, 0, LARGEST_GOAL, 0), updatedAt: moment(value.updatedAt) }
}

/** Throws where a later release has written what this one doesn't understand. */
export function validateSponsorLedger(value: unknown): SponsorLedger {
  const { version, goals, streams } = record(value)
  if (version !== 1 && version !== 2) throw new Error('Unsupported sponsor ledger.')
  const totals = entries(goals).flatMap(([id, saved]) => {
    if (!isRecord(saved)) return []
    // At first a goal had one total, in money.
    const units: UnknownRecord = version === 1 ? { money: saved } : saved
    const known = goalUnits.flatMap((unit) => {
      const total = units[unit]
      return isRecord(total) ? [[unit, goalTotal(total)]] : []
    })
    return [[id, Object.fromEntries(known)]]
  })
  const newest = Array.isArray(streams) ? streams.slice(-sponsorLedgerMaxStreams) : []
  return { version: 2, goals: Object.fromEntries(totals), streams: list(newest, sponsorLedgerMaxStreams, stream) }
}

export function sponsorGoalTotal({ goals }: Pick<SponsorLedger, 'goals'>, id: string, unit: SponsorGoalUnit): number {
  return goals[id]?.[unit]?.current ?? 0
}

/** The entry of a stream, which is added when something is first counted for it. */
export function sponsorStream(
  ledger: SponsorLedger,
  { id, startedAt }: Pick<SponsorStream, 'id' | 'startedAt'>,
  now: number,
): SponsorStream {
  const lastAt = new Date(now).toISOString()
  const known = ledger.streams.find((one) => one.id === id)
  const found = known ?? { id, startedAt: moment(startedAt) || lastAt, lastAt, sponsors: {} }
  found.lastAt = lastAt
  if (!known) ledger.streams = [...ledger.streams, found].slice(-sponsorLedgerMaxStreams)
  return found
}

export function sponsorStats({ sponsors }: Pick<SponsorStream, 'sponsors'>, id: string): SponsorStreamStats {
  sponsors[id] ??= emptySponsorStats()
  return sponsors[id]
}

export function changeSponsorGoal(
  ledger: SponsorLedger,
  { id, unit }: { id: string; unit: SponsorGoalUnit },
  { change, amount }: SponsorGoalChange,
  now: number,
): { before: number; after: number } {
  const before = sponsorGoalTotal(ledger, id, unit)
  const value = wholeNumber(amount, 0, LARGEST_GOAL, 0)
  const after = { reset: 0, set: value, add: Math.min(LARGEST_GOAL, before + value) }[change]
  ledger.goals[id] = { ...ledger.goals[id], [unit]: { current: after, updatedAt: new Date(now).toISOString() } }
  return { before, after }
}

/** Adds counts up. What is counted is never taken away from a ledger. */
export function addSponsorStats(total: SponsorStreamStats, more: SponsorStreamStats): void {
  for (const format of canvasFormats) {
    total[format].seconds += more[format].seconds
    total[format].shown += more[format].shown
  }
  for (const platform of sponsorPlatforms) {
    const uses = more.commands[platform]
    if (uses) total.commands[platform] = (total.commands[platform] ?? 0) + uses
  }
  total.goalAdded += more.goalAdded
}
