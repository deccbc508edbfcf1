/*
 * Turns the numbers of a goal into the English that people read: option labels, amounts, progress,
 * ticker lines and the sentence about giveaways. The longer texts are put together from the
 * shorter ones: goalAmount feeds the progress and the interval, those feed the display value, and
 * goalLineBehindName joins them for the ticker. The functions only read the goal or set they are
 * given. Money comes in as US cents and is shown in dollars.
 */
import { counted, countText } from '../../base/core/counted.ts'
import { whenNeeded } from '../../base/core/when-needed.ts'
import { earnsGiveaways, giveawaysToGive } from './goal-counting.ts'
import type { GoalMetric, GoalReset, GoalSet, TickerSpeed, TrackedGoal } from './goal-set.ts'

export const goalMetricLabels: Readonly<Record<GoalMetric, string>> = {
  subs: 'Subscriptions and memberships',
  kicks: 'KICKs',
  bits: 'Bits',
  coins: 'TikTok coins',
  support: 'Money',
  manual: 'What you count yourself',
}

export const goalResetLabels: Readonly<Record<GoalReset, string>> = {
  stream: 'Each stream',
  monthly: 'Each month',
  never: 'Never',
}

export const tickerSpeedLabels: Readonly<Record<TickerSpeed, string>> = { slow: 'Slow', normal: 'Normal', fast: 'Fast' }

/**
 * Each unit brings its own leading space, so it can be put straight behind an amount.
 * goalEveryText cuts the last letter for a target of one, so a unit has to end in its plural "s"
 * or be empty.
 */
const units: Readonly<Record<GoalMetric, string>> = {
  subs: ' subs',
  kicks: ' KICKs',
  bits: ' Bits',
  coins: ' coins',
  support: '',
  manual: '',
}

const cents = whenNeeded(() => new Intl.NumberFormat('en-US', { minimumFractionDigits: 2 }))

/** "1,250", or "$12.50" for money. */
export function goalAmount(metric: GoalMetric, amount: number): string {
  if (metric !== 'support') return countText(amount)
  // Whole dollars lose their decimals: 2000 cents become "$20", while 1250 become "$12.50".
  return `$${amount % 100 === 0 ? countText(amount / 100) : cents().format(amount / 100)}`
}

export function goalProgressText({ metric, current, target }: TrackedGoal): string {
  return `${goalAmount(metric, current)} / ${goalAmount(metric, target)}`
}

export function goalEveryText({ metric, target }: TrackedGoal): string {
  const unit = units[metric]
  // With a target of 1, " subs" gives "every sub". Money has no unit here, so a target of 1 cent
  // still reads "every $0.01".
  return target === 1 && unit ? `every${unit.slice(0, -1)}` : `every ${goalAmount(metric, target)}${unit}`
}

export function goalDisplayName(goal: TrackedGoal): string {
  return goal.repeat ? `${goal.label} · ${goalEveryText(goal)}` : goal.label
}

export function goalDisplayValue(goal: TrackedGoal): string {
  const progress = goalProgressText(goal)
  const { completions, given = 0 } = goal
  if (earnsGiveaways(goal)) {
    return `${progress} (${counted(completions, 'giveaway')} earned · ${countText(given)} given)`
  }
  return goal.repeat ? `${progress} (reached ${counted(completions, 'time')})` : progress
}

/** What a line says behind the goal's name: " (mug): 3 / 10". */
export function goalLineBehindName(goal: TrackedGoal): string {
  const { label, repeat } = goal
  const prize = goal.prize.trim()
  const named = prize !== '' && prize.toLowerCase() !== label.trim().toLowerCase()
  if (!repeat) return `${prize && ` (${prize})`}: ${goalProgressText(goal)}`
  const won = named ? prize : earnsGiveaways(goal) && 'a giveaway'
  // A goal "Pie" for 10 subs that earns giveaways, has no prize, stands at 3, and has 2
  // completions and 1 given, yields ": every 10 subs = a giveaway: 3 / 10 (2 giveaways earned · 1
  // given)".
  return `: ${goalEveryText(goal)}${won ? ` = ${won}` : ''}: ${goalDisplayValue(goal)}`
}

/** One line for the ticker. */
export const goalLine = (goal: TrackedGoal) => goal.label + goalLineBehindName(goal)

export function tickerLines({ ticker, goals }: GoalSet): string[] {
  const byId = new Map(goals.map((goal) => [goal.id, goal]))
  // The lookup relies on each goal line naming a goal of the same set. savedGoalSet refuses a
  // ticker that breaks this, and deleting a goal takes its lines along.
  return ticker.lines.map((line) => (line.kind === 'text' ? line.text : goalLine(byId.get(line.goalId)!)))
}

/** "Pie face reached every 5 subs. 2 giveaways to give." */
export function earnedWords(goal: TrackedGoal): string {
  const left = giveawaysToGive(goal)
  return `${goal.label} reached ${goalEveryText(goal)}. ${counted(left, 'giveaway')} to give.`
}
