/*
 * Turns the creator's goals into what viewers are shown, and reads the same shape back from an
 * unknown value. `streamGoals` picks the visible goals, words their names and values, and leaves
 * out a ticker that has no lines. `normalizeStreamGoals` bounds numbers and text and fills gaps,
 * so that display code such as the ticker needs no checks of its own. Neither keeps any state.
 */
import { boundedNumber, flag, isRecord, list, listed, record, text } from '../../base/core/normalize.ts'
import { type GoalSet, MOST_GOALS, MOST_TICKER_LINES, type TickerSpeed, tickerSpeeds } from './goal-set.ts'
import { goalDisplayName, goalDisplayValue, tickerLines } from './goal-words.ts'
import { goalProgress, type SubscriptionGoal } from './subscription-goal.ts'
import { milestoneLine, subscriptionMilestoneView } from './subscription-milestones.ts'

/** The live part of `/studio-state` that holds the goals. */
export const STREAM_GOALS = 'goals'

export interface StreamSubscriptionGoal {
  label: string
  /**
   * Whole subscriptions plus the part of the next one: a total of 41 and a fraction of 1/4 give
   * 41.25. It isn't capped at `target`.
   */
  current: number
  target: number
  /** Under the bar; empty without a queue of milestones. */
  milestones: string
  scrolls: boolean
  /** No support is known to be missing. */
  fresh: boolean
}

export interface StreamGoal {
  id: string
  name: string
  value: string
  /** 0 to 1 */
  done: number
  target: number
  /** How often it got to its target, where it begins anew. */
  reached: number
  /** As for the subscription goal. */
  fresh: boolean
}

export interface StreamTicker {
  speed: TickerSpeed
  lines: string[]
}

/** What viewers see of the creator's goals. */
export interface StreamGoals {
  subscription: StreamSubscriptionGoal | undefined
  goals: StreamGoal[]
  ticker: StreamTicker | undefined
}

/**
 * A late set marks its goals as not fresh, except those with the `manual` metric. A goal at 150 of
 * 100 gets a `done` of 1, and `reached` stays 0 where it doesn't repeat.
 */
export function streamGoals(
  subscription: SubscriptionGoal | undefined,
  set: GoalSet | undefined,
  { subscriptionIsLate = false, setIsLate = false } = {},
): StreamGoals {
  const milestones = subscriptionMilestoneView(subscription)
  const lines = set?.ticker.enabled ? tickerLines(set) : []
  return {
    subscription: subscription && {
      label: subscription.label,
      current: goalProgress(subscription),
      target: subscription.target,
      milestones: milestones ? milestoneLine(milestones) : '',
      scrolls: milestones?.display === 'scroll',
      fresh: !subscriptionIsLate,
    },
    goals: (set?.goals ?? [])
      .filter(({ visible }) => visible)
      .map((goal) => ({
        id: goal.id,
        name: goalDisplayName(goal),
        value: goalDisplayValue(goal),
        done: Math.min(1, goal.current / goal.target),
        target: goal.target,
        reached: goal.repeat ? goal.completions : 0,
        fresh: goal.metric === 'manual' || !setIsLate,
      })),
    ticker: set && lines.length > 0 ? { speed: set.ticker.speed, lines } : undefined,
  }
}

const LONGEST_LINE = 600
/**
 * `least` is both the lower bound and the fallback, so a target can't come out below 1.
 */
const amount = (value: unknown, least: number) => boundedNumber(value, least, Number.MAX_SAFE_INTEGER, least)

/**
 * `fresh` falls back to true, so a missing flag doesn't mark the total as late.
 */
function normalizeSubscription(value: unknown): StreamSubscriptionGoal | undefined {
  if (!isRecord(value)) return undefined
  return {
    label: text(value.label, LONGEST_LINE),
    current: amount(value.current, 0),
    target: amount(value.target, 1),
    milestones: text(value.milestones, 4000),
    scrolls: flag(value.scrolls),
    fresh: flag(value.fresh, true),
  }
}

function normalizeGoal(value: unknown): StreamGoal | undefined {
  if (!isRecord(value)) return undefined
  const said = (name: string) => text(value[name], LONGEST_LINE)
  const words = { id: said('id'), name: said('name'), value: said('value') }
  return {
    ...words,
    done: boundedNumber(value.done, 0, 1, 0),
    target: amount(value.target, 1),
    reached: amount(value.reached, 0),
    fresh: flag(value.fresh, true),
  }
}

/** The live part as a page got it. */
export function normalizeStreamGoals(value: unknown): StreamGoals {
  // An empty ticker line becomes undefined, as an entry that is no record does in `normalizeGoal`.
  // Without lines the ticker is undefined, and its widget shows nothing outside a preview.
  const { subscription, goals, ticker } = record(value)
  const lines = list(record(ticker).lines, MOST_TICKER_LINES, (line) => text(line, LONGEST_LINE) || undefined)
  return {
    subscription: normalizeSubscription(subscription),
    goals: list(goals, MOST_GOALS, normalizeGoal),
    ticker: lines.length > 0 ? { speed: listed(record(ticker).speed, tickerSpeeds, 'normal'), lines } : undefined,
  }
}
