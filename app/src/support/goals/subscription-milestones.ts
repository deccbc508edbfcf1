import { oneOf } from '../../base/core/saved-fields.ts'
import { requireRevision } from './goal-revision.ts'
import {
  type MilestoneDisplay,
  type MilestoneMode,
  MOST_MILESTONES,
  milestoneDisplays,
  milestoneModes,
  milestonesFromInput,
  type SubscriptionMilestone,
} from './milestone-record.ts'
import type { SubscriptionGoal } from './subscription-goal.ts'

/** The goal's own title and target are those of the milestone that it is on its way to. */
function withMilestones(goal: SubscriptionGoal, milestones: SubscriptionMilestone[]): SubscriptionGoal {
  const [active] = milestones
  const head = goal.milestoneMode === 'queue' && active ? { label: active.label, target: active.target } : {}
  return { ...goal, ...head, milestones, revision: goal.revision + 1 }
}

export interface MilestoneSettings {
  mode: MilestoneMode
  display: MilestoneDisplay
  milestones: SubscriptionMilestone[]
}

export function configureSubscriptionMilestones(
  goal: SubscriptionGoal,
  { mode, display, milestones }: { mode?: unknown; display?: unknown; milestones?: unknown },
  expectedRevision: unknown,
): SubscriptionGoal {
  requireRevision(goal, expectedRevision)
  if (!oneOf(milestoneModes)(mode) || !oneOf(milestoneDisplays)(display)) {
    throw new Error('Choose how your milestones are shown.')
  }
  const shown = { milestoneMode: mode as MilestoneMode, milestoneDisplay: display as MilestoneDisplay }
  return withMilestones({ ...goal, ...shown }, milestonesFromInput(milestones))
}

/** The creator has given what the milestone promised; the next one takes its place. */
export function completeSubscriptionMilestone(
  goal: SubscriptionGoal,
  id: unknown,
  expectedRevision: unknown,
): SubscriptionGoal {
  requireRevision(goal, expectedRevision)
  const [active, ...upcoming] = goal.milestones
  if (goal.milestoneMode !== 'queue' || !active || active.id !== id) {
    throw new Error('That milestone is no longer the next one. Your total is kept.')
  }
  if (goal.total < active.target) throw new Error('This milestone has not been reached yet.')
  const completed = { label: active.label, totalAtCompletion: goal.total }
  const completedMilestones = [...goal.completedMilestones, completed].slice(-MOST_MILESTONES)
  return withMilestones({ ...goal, completedMilestones }, upcoming)
}

export interface MilestoneView {
  active: SubscriptionMilestone | undefined
  upcoming: SubscriptionMilestone[]
  display: MilestoneDisplay
  /** The active one is reached, and waits for the creator. */
  ready: boolean
  finished: boolean
}

/** What the stream shows of the milestones; nothing for a goal without a queue. */
export function subscriptionMilestoneView(goal: SubscriptionGoal | undefined): MilestoneView | undefined {
  if (goal?.milestoneMode !== 'queue') return undefined
  const [active, ...upcoming] = goal.milestones
  return {
    active,
    upcoming,
    display: goal.milestoneDisplay,
    ready: active !== undefined && goal.total >= active.target,
    finished: !active && goal.completedMilestones.length > 0,
  }
}

/** The line under the goal; empty without anything to say. */
export function milestoneLine({ upcoming, ready, finished }: MilestoneView): string {
  if (finished) return 'All milestones completed'
  const next = upcoming.map(({ label, target }) => `${label} @ ${target}`).join(' · ')
  const parts = [ready && 'Goal reached · awaiting creator completion', next && `Next: ${next}`]
  return parts.filter(Boolean).join(' · ')
}
