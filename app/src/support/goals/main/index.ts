/*
 * Joins the two goal services to the rest of the app. Support reaches them as counters of the
 * feed, the subathon's timer hands its additions to the subscription goal, and the stream's
 * reports and its end reach the goal set. In the other direction, news of both services goes to
 * the window over the bridge, and the overlay widgets fetch one combined picture when they ask for
 * it.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { Subathon } from '../../subathon/main/index.ts'
import type { CounterRecord, SupportFeed } from '../../support-feed/main/index.ts'
import { goalsBridge } from '../bridge.ts'
import type { GoalSet } from '../goal-set.ts'
import { STREAM_GOALS, streamGoals } from '../stream-goals.ts'
import { GoalSetService } from './goal-set-service.ts'
import { SubscriptionGoalService } from './subscription-goal-service.ts'
import { followTimer } from './timer-hand-over.ts'

export interface GoalsOptions {
  feed: SupportFeed
  modules: Pick<WidgetModules, 'list'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  session: Pick<StreamSessionHost, 'atEnd'>
  reports: Pick<StreamReportsHost, 'opened'>
  subathon: Subathon
}

export interface Goals {
  /** Tells of each new state of the creator's further goals. */
  readonly set: CounterRecord<GoalSet>['changed']
  /** Tells of support that the subscription goal has counted. */
  readonly subscription: SubscriptionGoalService['counted']
}

/** Counts support toward the creator's goals, and shows them on stream. */
export function startGoals(core: Core, { feed, modules, widgets, session, reports, subathon }: GoalsOptions): Goals {
  const subscription = new SubscriptionGoalService(core, { modules, feed })
  const set = new GoalSetService(core, {
    modules,
    feed,
    // Read from the subathon's saved settings at each call, so the goals value support as the
    // timer does and a changed setting needs no notice here.
    values: async (creatorId) => (await subathon.saved(creatorId)).settings.values,
  })

  feed.join(subscription.counter)
  feed.join(set.counter)
  subathon.provideGoal((control, operationId) => followTimer(subscription, control, operationId))
  reports.opened.add((report) => set.streamStarted(report))
  session.atEnd('goals', (creatorId) => set.streamEnded(creatorId))

  subscription.told.add((status) => {
    // A poll can end after the account has changed; the window is told of the account in force
    // alone.
    if (status.creatorId === core.account.creatorId) core.bridge.push(goalsBridge.onSubscriptionGoalChanged, status)
  })
  set.told.add((status) => {
    if (status.creatorId === core.account.creatorId) core.bridge.push(goalsBridge.onGoalSetChanged, status)
  })
  core.bridge.handle(goalsBridge.subscriptionGoalStatus, (creatorId) => subscription.status(creatorId))
  core.bridge.handle(goalsBridge.subscriptionGoalControl, (control) => subscription.control(control))
  core.bridge.handle(goalsBridge.goalSetStatus, (creatorId) => set.status(creatorId))
  core.bridge.handle(goalsBridge.goalSetControl, (creatorId, control) => set.control(creatorId, control))

  widgets.provideLive(STREAM_GOALS, async () => {
    const goal = await subscription.record.shown()
    const others = await set.record.shown()
    // Without a shown record, its lateness is passed on as that same missing value. isLate looks
    // up the account in force, so it belongs only with records shown for that account.
    return streamGoals(goal, others, {
      subscriptionIsLate: goal && subscription.isLate(goal),
      setIsLate: others && set.isLate(others),
    })
  })
  return { set: set.record.changed, subscription: subscription.counted }
}
