/*
 * Passes a timer change on to the subscription goal and turns a failure there into a warning
 * instead of an error. A quick-add goes to addWithTimer, any other action with new values goes to
 * saveValues, and what hasn't returned by then ends in tell, which refreshes the goal's display.
 */
import type { GoalNews, SubathonControl } from '../../subathon/bridge.ts'
import { subsWords } from '../../support-feed/goal-repair.ts'
import type { SubscriptionGoalService } from './subscription-goal-service.ts'

const texts = {
  notCounting: 'Timer updated. Your subscription goal is not counting, so it was not changed.',
  values:
    'Timer settings saved, but the subscription goal could not save the same sub values. Save timer settings again to retry; the timer is unchanged by a retry.',
  notShown: 'Saved to the timer and goal. The goal display could not refresh; reopen the goal to see its total.',
  notSaved: (subs: number) =>
    `Timer updated, but the subscription goal could not save ${subsWords(subs)}. Use Add to goal only to add them without changing the timer.`,
} as const

/** Lets the subscription goal follow what the subathon's timer has already saved. The timer never waits for it. */
export async function followTimer(
  goal: SubscriptionGoalService,
  { creatorId, action, subs = 0, settings }: SubathonControl,
  operationId: string,
): Promise<GoalNews> {
  if (action === 'quick-add') {
    try {
      if (!(await goal.addWithTimer(creatorId, subs, operationId))) return { goalWarning: texts.notCounting }
    } catch {
      // Only a throw offers a repair, with the same operationId and number of subs; a false result
      // above gives a warning alone.
      return { goalWarning: texts.notSaved(subs), goalRepair: { creatorId, operationId, subs } }
    }
  } else if (settings?.values) {
    try {
      await goal.saveValues(creatorId, settings.values)
    } catch {
      return { goalWarning: texts.values }
    }
  }
  // The goal's own save, if there was one, is done by now, so a rejection here costs only the
  // display warning and offers no repair.
  return goal.tell(creatorId).then(
    () => ({}),
    () => ({ goalWarning: texts.notShown }),
  )
}
