import { holds, listOf, whole, words } from '../../base/core/saved-fields.ts'

export interface SubscriptionMilestone {
  id: string
  label: string
  /** Of the whole count, not since the milestone before. */
  target: number
}

export interface CompletedMilestone {
  label: string
  totalAtCompletion: number
}

export const milestoneModes = ['single', 'queue'] as const
export const milestoneDisplays = ['static', 'scroll'] as const
export type MilestoneMode = (typeof milestoneModes)[number]
export type MilestoneDisplay = (typeof milestoneDisplays)[number]

export const MOST_MILESTONES = 20
export const LONGEST_LABEL = 80
export const LARGEST_TARGET = 1_000_000_000

const isMilestone = (value: unknown) =>
  holds<SubscriptionMilestone>(value, {
    id: words(36, 1),
    label: words(LONGEST_LABEL, 1),
    target: whole(1, LARGEST_TARGET),
  })

export const isMilestones = listOf(MOST_MILESTONES, isMilestone, ({ id }: SubscriptionMilestone) => id)
export const isCompletedMilestones = listOf(MOST_MILESTONES, (value) =>
  holds<CompletedMilestone>(value, { label: words(LONGEST_LABEL), totalAtCompletion: whole() }),
)
