import { type GoalMilestone, goalMilestones } from '@qiv/events/goal-milestones'

export interface GoalReading {
  /** Which goal it is. Of another one, nothing is known yet. */
  key: string
  current: number
  target: number
  /** How often it got to its target and began anew. */
  laps?: number
  /** It was on stream before. */
  seen: boolean
  /** The total is confirmed, and none that was kept while no newer one could be read. */
  fresh?: boolean
}

/**
 * Tells the moment in which a goal gets to a quarter of its way: once, in front of the viewers who brought it there. What
 * happened while nobody saw the goal, or while its total couldn't be read, is never made up for.
 */
export function createGoalMilestoneTracker(): (reading: GoalReading) => GoalMilestone | undefined {
  let known: { identity: string; highest: number } | undefined
  return ({ key, current, target, laps = 0, seen, fresh = true }) => {
    const sound = fresh && Number.isFinite(current) && current >= 0 && Number.isFinite(target) && target > 0
    const identity = `${key}|${target}`
    const reached = (laps + current / target) * 100
    const before = seen && known?.identity === identity ? known.highest : reached
    known = sound ? { identity, highest: Math.max(before, reached) } : undefined
    const start = Math.min(laps, Math.floor(before / 100)) * 100
    return known && goalMilestones.find((milestone) => before < start + milestone && reached >= start + milestone)
  }
}
