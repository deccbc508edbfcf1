import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { SeenLayout } from '../../../stream/overlay-widgets/window/index.ts'
import type { SubscriptionGoalStatus } from '../bridge.ts'
import { LARGEST_TARGET, LONGEST_LABEL } from '../milestone-record.ts'
import type { SubscriptionDesk } from './desks.ts'
import { showSubscriptions } from './subscription-panel.ts'

export interface Standstill {
  sentence: string
  /** What the button says that changes it; nothing where it was pressed, and the next stream shows it. */
  action?: string
}

const byHand: Standstill = {
  sentence: 'Viewers see the number that you enter in your project: support doesn’t count there.',
  action: 'Count subs',
}
const paused: Standstill = { sentence: 'New support doesn’t count until you start it.', action: 'Start counting' }

/** Why support doesn't move the goal that viewers see; nothing while it does. */
export function goalStandstill(
  { layout, held }: Pick<SeenLayout, 'layout' | 'held'>,
  status: SubscriptionGoalStatus | undefined,
): Standstill | undefined {
  if (layout.goalMetric !== 'subscriptions') return byHand
  if (status?.state.collecting === false) return paused
  const sentence = held(({ goalMetric }) => goalMetric)
  return sentence ? { sentence } : undefined
}

/**
 * Lets support move the goal of the open project. A count that nobody has touched yet goes on from what viewers see
 * there. Throws why it can't.
 */
export async function countSupport(
  editing: Pick<Editing, 'layout' | 'change'>,
  desk: SubscriptionDesk,
): Promise<SubscriptionGoalStatus> {
  const { goalMetric, goalLabel, goalCurrent, goalTarget } = editing.layout
  let status = desk.status!
  const entered = goalMetric !== 'subscriptions'
  if (entered && status.state.revision === 0) {
    const label = goalLabel.slice(0, LONGEST_LABEL).trim() || status.state.label
    const target = Math.min(Math.max(1, Math.round(goalTarget)), LARGEST_TARGET)
    status = await desk.change({ action: 'settings', label, target, expectedRevision: 0 })
    const total = Math.min(Math.floor(goalCurrent), LARGEST_TARGET)
    if (total > 0) status = await desk.change({ action: 'correct', total, expectedRevision: status.state.revision })
  }
  if (!status.state.collecting) status = await desk.change({ action: 'start' })
  if (entered) editing.change(showSubscriptions)
  return status
}
