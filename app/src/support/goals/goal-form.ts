/*
 * Turns what a creator entered, which may be of any shape, into a goal or a ticker that can be
 * kept. A name, metric, reset or target that cannot be used is refused with a sentence for the
 * creator, while other fields fall back quietly. An edit goes through the same conversion as a new
 * goal, with the old goal beside it to decide which counts survive. The preview of an edit runs
 * that conversion too, so both agree.
 */
import { label as cleaned, isRecord, listed, record } from '../../base/core/normalize.ts'
import { supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { whole } from '../../base/core/saved-fields.ts'
import {
  type GoalSet,
  goalMetrics,
  goalResets,
  LARGEST_TARGET,
  LONGEST_LINE,
  LONGEST_NAME,
  LONGEST_PRIZE,
  MOST_COMPLETIONS,
  MOST_TICKER_LINES,
  type Ticker,
  type TickerLine,
  type TrackedGoal,
  tickerSpeeds,
} from './goal-set.ts'

/** A goal as the creator writes it; the target of one for money in dollars. */
export interface GoalInput {
  /**
   * goalFromInput does not read this: the id comes from the edited goal, or is made anew.
   */
  id?: string
  label: string
  prize: string
  metric: string
  reset: string
  platforms: string[]
  target: number
  repeat: boolean
  giveaway: boolean
  visible?: boolean
}

/**
 * Money is kept in cents, so "500" becomes 50000. Rounding is needed because 1.1 * 100 is slightly
 * more than 110 in floating point; 0.004 dollars rounds to 0 and is refused.
 */
function targetOf(metric: string, asked: unknown): number {
  const written = Number(asked)
  const target = metric === 'support' ? Math.round(written * 100) : written
  if (whole(1, LARGEST_TARGET)(target)) return target
  throw new Error(metric === 'support' ? 'Enter a dollar target of at least $0.01.' : 'Enter a target of at least 1.')
}

/** The goal that a form describes. Of the one that it edits, what was counted stays as long as it still means the same. */
export function goalFromInput(input: unknown, edited: TrackedGoal | undefined, period: string): TrackedGoal {
  const asked = record(input)
  const label = cleaned(asked.label, LONGEST_NAME)
  if (!label) throw new Error('Give the goal a name, for example "Kick subs".')
  const metric = listed(asked.metric, [...goalMetrics, undefined], undefined)
  if (!metric) throw new Error('Choose what the goal counts.')
  const reset = listed(asked.reset, [...goalResets, undefined], undefined)
  if (!reset) throw new Error('Choose when the goal starts again.')
  const platforms = Array.isArray(asked.platforms) ? asked.platforms : []
  const target = targetOf(metric, asked.target)

  const repeat = asked.repeat === true
  const sameMetric = edited?.metric === metric
  // The running count survives when the metric is the same; completions and given giveaways also
  // need `repeat` to be unchanged.
  const sameKind = sameMetric && edited.repeat === repeat
  const counted = sameMetric ? edited.current : 0
  // A lower target turns what is counted into completions: 2 completions and 7 counted, with a new
  // target of 5, make 3 completions and leave 2.
  const reached = (sameKind ? edited.completions : 0) + Math.floor(counted / target)
  const completions = repeat ? Math.min(MOST_COMPLETIONS, reached) : 0
  const giveaway = repeat && asked.giveaway === true
  const given = sameKind && edited.giveaway ? Math.min(edited.given ?? 0, completions) : 0
  return {
    id: edited?.id ?? crypto.randomUUID().slice(0, 18),
    label,
    prize: cleaned(asked.prize, LONGEST_PRIZE),
    metric,
    platforms: supportedSourcePlatforms.filter((platform) => platforms.includes(platform)),
    target,
    current: repeat ? counted % target : counted,
    reset,
    period: reset !== 'monthly' ? '' : (edited?.reset === 'monthly' && edited.period) || period,
    visible: asked.visible !== false,
    repeat,
    completions,
    since: edited?.since ?? 0,
    resetAt: edited?.resetAt ?? 0,
    ...(giveaway && { giveaway, given }),
  }
}

/** How often an edit would reach its goal all at once, since its target lies below what is counted. */
export function reachedByEdit(input: GoalInput, edited: TrackedGoal): number {
  const goal = goalFromInput(input, edited, edited.period)
  // Under another metric the count starts from zero, so the edit is compared with a goal that has
  // reached nothing.
  const before = edited.metric === goal.metric ? edited : { current: 0, target: 1, completions: 0 }
  if (goal.repeat) return Math.max(0, goal.completions - before.completions)
  // Only crossing the target counts: with 85 counted, going from 100 to 80 gives 1, but with 120
  // counted, going from 100 to 90 gives 0.
  return Number(goal.current >= goal.target && before.current < before.target)
}

export function tickerFromInput(input: unknown, { goals }: GoalSet): Ticker {
  const { enabled, speed, lines } = record(input)
  const kept = (Array.isArray(lines) ? lines : []).flatMap((line): TickerLine[] => {
    if (!isRecord(line)) return []
    const goal = line.kind === 'goal' && goals.find(({ id }) => id === line.goalId)
    if (goal) return [{ kind: 'goal', goalId: goal.id }]
    const text = line.kind === 'text' && cleaned(line.text, LONGEST_LINE)
    return text ? [{ kind: 'text', text }] : []
  })
  // Checked after filtering, so blank texts and lines for goals that are gone use up no room.
  if (kept.length > MOST_TICKER_LINES) throw new Error(`The ticker can show up to ${MOST_TICKER_LINES} items.`)
  return { enabled: enabled === true, speed: listed(speed, tickerSpeeds, 'normal'), lines: kept }
}
