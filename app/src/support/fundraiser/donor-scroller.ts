import { boundedNumber, flag, listed, record, text } from '../../base/core/normalize.ts'

export const donorScrollerModes = ['individual', 'line'] as const

/** How the names of an Extra Life fundraiser's donors run over the stream. */
export interface DonorScrollerSettings {
  enabled: boolean
  /** One donor after the other, or all of them in one moving line. */
  mode: (typeof donorScrollerModes)[number]
  /** What is said of a donor; `{name}` and `{amount}` stand for theirs. */
  template: string
  yearMode: 'current' | 'selected'
  year: number
  /** Where a year begins and ends. */
  timezone: string
  showAmounts: boolean
  /** How long one donor is shown. */
  seconds: number
}

export const usualDonorTemplate = 'Look at this legend — {name} — {amount}'
const USUAL_TIMEZONE = 'America/New_York'
const LONGEST_TEMPLATE = 200
const FIRST_YEAR = 2000

function yearIn(timeZone: string, at: number): number {
  return Number(new Intl.DateTimeFormat('en-US', { timeZone, year: 'numeric' }).format(at))
}

function timezoneOf(value: unknown): string {
  if (typeof value !== 'string' || !value) return USUAL_TIMEZONE
  try {
    yearIn(value, 0)
    return value
  } catch {
    return USUAL_TIMEZONE
  }
}

/** Brings a saved record into form. The current year is the one at `now`. */
export function normalizeDonorScroller(value: unknown, now = Date.now()): DonorScrollerSettings {
  const saved = record(value)
  const timezone = timezoneOf(saved.timezone)
  const thisYear = yearIn(timezone, now)
  const { year } = saved
  const yearMode =
    saved.yearMode === 'current' || (saved.yearMode !== 'selected' && year === undefined) ? 'current' : 'selected'
  const isYear = Number.isInteger(year) && (year as number) >= FIRST_YEAR && (year as number) <= thisYear + 1
  const template = typeof saved.template === 'string' ? saved.template.replace(/[\u0000-\u001f\u007f]/g, '') : ''
  return {
    enabled: saved.enabled === true,
    mode: listed(saved.mode, donorScrollerModes, 'individual'),
    template: template.trim() ? text(template, LONGEST_TEMPLATE) : usualDonorTemplate,
    yearMode,
    year: yearMode === 'selected' && isYear ? (year as number) : thisYear,
    timezone,
    showAmounts: flag(saved.showAmounts, true),
    seconds: boundedNumber(saved.seconds, 4, 30, 8),
  }
}
