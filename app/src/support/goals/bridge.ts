/*
 * Sets out the channels that carry goals and the shape of what travels on them. Asking for a
 * status, sending a control and hearing of a change all yield the same whole status for that kind
 * of goal, so a receiver can replace what it holds instead of patching it. Controls that edit the
 * subscription goal carry the revision which the page showed, while starting, stopping and
 * resetting it carry none.
 */
import { push, request } from '../../base/core/bridge-table.ts'
import type { CounterStanding } from '../support-feed/counter-standing.ts'
import type { GoalInput } from './goal-form.ts'
import type { GoalSet, Ticker } from './goal-set.ts'
import type { EquivalentRule } from './sub-equivalents.ts'
import type { SubscriptionGoal } from './subscription-goal.ts'
import type { MilestoneSettings } from './subscription-milestones.ts'

/** `expectedRevision` is that of the goal which the page showed. */
export type SubscriptionGoalControl = { creatorId: string } & (
  | { action: 'start' | 'stop' | 'reset' }
  | { action: 'settings'; label: string; target: number; expectedRevision: number }
  | ({ action: 'milestones'; expectedRevision: number } & MilestoneSettings)
  | { action: 'complete'; id: string; expectedRevision: number }
  | { action: 'correct'; total: number; expectedRevision: number }
  | { action: 'equivalents'; equivalentRules: EquivalentRule[]; expectedRevision: number }
  | { action: 'quick-add'; total: number; operationId: string }
)

export interface SubscriptionGoalStatus {
  creatorId: string
  state: SubscriptionGoal
  moduleEnabled: boolean
  standing: CounterStanding
  /** How counting goes, in a sentence. */
  health: string
  /** The total has grown by itself, from there. */
  automaticProgress?: { from: number; at: number }
}

/**
 * Unlike SubscriptionGoalControl, this names no creator: goalSetControl takes the creator as an
 * argument of its own. No revision travels with it either.
 */
export type GoalSetControl =
  | { action: 'start' | 'stop' }
  | { action: 'save-goal'; goal: GoalInput }
  | { action: 'delete-goal' | 'reset-goal' | 'giveaway-given'; id: string }
  | { action: 'add'; id: string; amount: number }
  | { action: 'ticker'; ticker: Ticker }

/**
 * `state` has to hold the whole set: EarnedGiveaways forgets a goal that is missing from it.
 */
export interface GoalSetStatus {
  creatorId: string
  state: GoalSet
  moduleEnabled: boolean
  maxGoals: number
  maxTickerLines: number
  standing: CounterStanding
  health: string
}

export const goalsBridge = {
  subscriptionGoalStatus: request<[creatorId: string], SubscriptionGoalStatus>('subscription-goal:status'),
  subscriptionGoalControl: request<[control: SubscriptionGoalControl], SubscriptionGoalStatus>(
    'subscription-goal:control',
  ),
  onSubscriptionGoalChanged: push<SubscriptionGoalStatus>('subscription-goal:changed'),
  goalSetStatus: request<[creatorId: string], GoalSetStatus>('goal-set:status'),
  goalSetControl: request<[creatorId: string, control: GoalSetControl], GoalSetStatus>('goal-set:control'),
  onGoalSetChanged: push<GoalSetStatus>('goal-set:changed'),
}
