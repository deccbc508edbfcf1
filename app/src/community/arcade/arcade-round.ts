import { counted } from '../../base/core/counted.ts'
import { isRecord, label, list, record, shortName } from '../../base/core/normalize.ts'

const LONGEST_NAME = 40
/** How many of those who joined are named. */
export const MOST_NAMES = 5
const MOST_PLACES = 5
const MOST_ENTRANTS = 1_000_000

/** A round that viewers can join, or that is about to start. */
export interface ArcadeRound {
  label: string
  command: string
  status: 'open' | 'closing'
  /** Both by the service's clock. */
  closesAt: number
  serverNow: number
  entrants: number
  drawn: { name: string }[]
  /** How many more have joined. */
  more: number
  /** What it costs, where nobody tells who has joined. */
  price?: string
}

export interface ArcadeResult {
  /** Its `alertAuditId`. */
  id: string
  title: string
  entrants: number
  placements: { place: number; name: string }[]
}

function wholeCount(value: unknown): number {
  const count = Math.floor(Number(value))
  return count > 0 ? Math.min(count, MOST_ENTRANTS) : 0
}

/** Nothing for a round that can't be joined and doesn't start. */
export function normalizeRound(value: unknown): ArcadeRound | null {
  const { status, closesAt, serverNow, drawn, entrants, ...round } = record(value)
  const times = [closesAt, serverNow].map((time) => (time === null || time === undefined ? Number.NaN : Number(time)))
  if ((status !== 'open' && status !== 'closing') || !times.every(Number.isFinite)) return null
  const named = (Array.isArray(drawn) ? drawn : [])
    .slice(0, MOST_NAMES)
    .map((entrant) => ({ name: shortName(record(entrant).name, LONGEST_NAME) }))
    .filter(({ name }) => name !== '')
  const joined = wholeCount(entrants)
  return {
    label: label(round.label, LONGEST_NAME) || 'QIV Arcade',
    command: label(round.command, 24),
    status,
    closesAt: times[0]!,
    serverNow: times[1]!,
    entrants: joined,
    drawn: named,
    more: Math.max(0, joined - named.length),
  }
}

/** Pegfall's open drop as a round, of which only the command and the price are known; null while there is none. */
export function dropRound(value: unknown): ArcadeRound | null {
  const { entryCost, ...entry } = record(value)
  const round = normalizeRound({ ...entry, status: 'open', label: 'Pegfall' })
  return round?.command
    ? {
        ...round,
        price: wholeCount(entryCost) > 0 ? `Costs ${counted(wholeCount(entryCost), 'point')}` : 'Free to enter',
      }
    : null
}

/** What an "Arcade Result" tells; nothing for any other event. */
export function arcadeResultOf(event: unknown): ArcadeResult | undefined {
  const { arcadeGame, alertAuditId } = record(event)
  if (!isRecord(arcadeGame)) return undefined
  return {
    id: String(alertAuditId),
    title: label(arcadeGame.title, 60) || 'QIV Arcade',
    entrants: wholeCount(arcadeGame.entrants),
    placements: list(arcadeGame.placements, MOST_PLACES, (placement) => {
      const { place, name } = record(placement)
      const named = shortName(name, LONGEST_NAME)
      return named ? { place: wholeCount(place), name: named } : undefined
    }),
  }
}

/** "Type !race to join · 45s" */
export function joinLine({ status, command }: ArcadeRound, secondsLeft: number): string {
  return status === 'open' && secondsLeft > 0 ? `Type ${command} to join · ${secondsLeft}s` : 'Starting…'
}

/** "40 joined · Ada · Sam · +38 more" */
export function entrantsLine({ entrants, drawn, more, price }: ArcadeRound): string {
  if (price) return price
  return [`${entrants} joined`, ...drawn.map(({ name }) => name), more > 0 && drawn.length > 0 && `+${more} more`]
    .filter(Boolean)
    .join(' · ')
}
