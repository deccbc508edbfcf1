import { label as cleaned, isRecord } from '../../base/core/normalize.ts'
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

/** A title in one line, as a row of a table that was pasted isn't. Whatever else is wrong stays for the check. */
export const withCleanLabel = (value: unknown) =>
  isRecord(value) && typeof value.label === 'string'
    ? { ...value, label: cleaned(value.label.replace(/\s+/g, ' '), Number.POSITIVE_INFINITY) }
    : value

/** The queue that a creator saves. Targets are those of the whole count, so each lies beyond the one before it. */
export function milestonesFromInput(asked: unknown): SubscriptionMilestone[] {
  const rows: unknown = Array.isArray(asked) ? asked.map(withCleanLabel) : asked
  if (!isMilestones(rows)) {
    throw new Error(`Give each milestone a title and a whole-number target. A goal can have ${MOST_MILESTONES}.`)
  }
  const milestones = (rows as SubscriptionMilestone[]).map(({ id, label, target }) => ({ id, label, target }))
  if (milestones.some(({ target }, index) => index > 0 && target <= milestones[index - 1]!.target)) {
    throw new Error('Each milestone needs a higher target than the one before it.')
  }
  return milestones
}
