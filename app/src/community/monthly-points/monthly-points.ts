/*
 * Reads raw values into the shapes that the standings widget draws: a month's ranking, the outcome
 * of a viewer's game and a short notice. The readers take `unknown` and answer `undefined` for
 * what they can't use, so a caller needs no checks of its own. The sample has the same shape as a
 * ranking that was read.
 */
import { isCount, isRecord, label, list, record, shortName } from '../../base/core/normalize.ts'
import { CONTROL_PLATFORM } from '../../support/stream-events/alert-event.ts'

/** The live part that says in whose box a project shows the games for points. */
export const POINT_GAME_HOST = 'pointGameHost'

const MOST_ROWS = 5
const LONGEST_NAME = 40
const LONGEST_LINE = 120

export interface MonthlyPoints {
  /** "December" */
  month: string
  rows: { rank: number; viewer: string; score: number }[]
}

/** Nothing while nobody has points, and for a month that is none. */
export function normalizeStandings(value: unknown): MonthlyPoints | undefined {
  const { month, rows } = record(value)
  // '2026-12' becomes the first of December at midnight UTC; a text that is no month gives an
  // invalid date, whose time is NaN.
  const first = new Date(`${month}-01T00:00:00Z`)
  if (Number.isNaN(first.getTime())) return undefined
  const best = list(rows, MOST_ROWS, (row) => {
    const { rank, viewer, score } = record(row)
    const name = shortName(viewer, LONGEST_NAME)
    return name && isCount(rank) && isCount(score) ? { rank, viewer: name, score } : undefined
  })
  // In a local zone west of Greenwich, that midnight would still be named November.
  const named = first.toLocaleString('en-US', { month: 'long', timeZone: 'UTC' })
  return best.length > 0 ? { month: named, rows: best } : undefined
}

/** What a viewer's game brought. */
export interface PointGame {
  /**
   * Later revisions find a waiting game by this id.
   */
  alertAuditId: string
  title: string
  result: string
}

/** Nothing for any other event, such as a mystery card, which stays with the alerts. */
export function pointGameOf(event: unknown): PointGame | undefined {
  const { alertAuditId, platform, eventType, title, message, rewardGame } = record(event)
  if (platform !== CONTROL_PLATFORM || (eventType !== 'Points Drop' && eventType !== 'Points Wheel')) return undefined
  const { labels, selectedIndex } = record(rewardGame)
  // With the labels '10' and 'Double points', index 1 gives 'Double points'. An index outside the
  // list gives `undefined`, and the event's message becomes the result.
  const landed = Array.isArray(labels) ? labels[Number(selectedIndex)] : undefined
  return {
    alertAuditId: String(alertAuditId),
    title: label(title, LONGEST_LINE) || (eventType === 'Points Wheel' ? 'Bonus wheel' : 'Pegfall'),
    result: label(landed, LONGEST_LINE) || label(message, LONGEST_LINE),
  }
}

export interface PointNotice {
  id: string
  message: string
}

export function normalizeNotice(value: unknown): PointNotice | undefined {
  if (!isRecord(value)) return undefined
  const message = label(value.message, LONGEST_LINE)
  return message ? { id: String(value.id), message } : undefined
}

export const standingsSample: MonthlyPoints = {
  month: 'This month',
  rows: [
    { rank: 1, viewer: 'Robin', score: 4200 },
    { rank: 2, viewer: 'Ada', score: 3900 },
    { rank: 3, viewer: 'Sam', score: 3100 },
    { rank: 4, viewer: 'Avery', score: 2750 },
    { rank: 5, viewer: 'River', score: 1200 },
  ],
}
