export interface GoalReading {
  /** Which goal it is. Of another one, nothing is known yet. */
  key: string
  current: number
  target: number
  /** It was on stream all the while. */
  seen: boolean
}

const milestones = [100, 75, 50, 25] as const
export type GoalMilestone = (typeof milestones)[number]

/**
 * Tells the moment in which a goal gets to a quarter of its way: once, in front of the viewers who brought it there. What
 * happened while nobody saw the goal is never made up for.
 */
export function createMilestoneTracker(): (reading: GoalReading) => GoalMilestone | undefined {
  let known: { identity: string; highest: number } | undefined
  return ({ key, current, target, seen }) => {
    const sound = Number.isFinite(current) && current >= 0 && Number.isFinite(target) && target > 0
    const identity = `${key}|${target}`
    const reached = (current / target) * 100
    const before = seen && known?.identity === identity ? known.highest : Number.POSITIVE_INFINITY
    known = sound ? { identity, highest: Number.isFinite(before) ? Math.max(before, reached) : reached } : undefined
    return sound ? milestones.find((milestone) => before < milestone && reached >= milestone) : undefined
  }
}

export function milestoneWords(milestone: GoalMilestone): string {
  return milestone === 100 ? 'Goal reached! Thank you!' : `${milestone}% reached · Thank you!`
}
