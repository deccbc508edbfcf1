/** How far a goal has to get to be celebrated, in percent. */
export const goalMilestones = [100, 75, 50, 25] as const
export type GoalMilestone = (typeof goalMilestones)[number]
