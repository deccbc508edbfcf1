import { type ProjectLayout, usualLayout } from '../../stream/overlay-projects/layout-record.ts'

type EnteredGoal = Pick<ProjectLayout, 'goalMetric' | 'goalLabel' | 'goalCurrent' | 'goalTarget'>

/** Whether the community goal still stands as every project brings it, without a word or a number of its creator's. */
export function isUntouchedGoal({ goalMetric, goalLabel, goalCurrent, goalTarget }: EnteredGoal): boolean {
  return (
    goalMetric !== 'subscriptions' &&
    goalLabel === usualLayout.goalLabel &&
    goalCurrent === usualLayout.goalCurrent &&
    goalTarget === usualLayout.goalTarget
  )
}
