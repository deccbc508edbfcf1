/*
 * Builds the two desks through which the window loads and changes goals, each joining a pair of
 * bridge calls to a `GoalDesk` with its sentences for failures.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type {
  GoalSetControl,
  GoalSetStatus,
  goalsBridge,
  SubscriptionGoalControl,
  SubscriptionGoalStatus,
} from '../bridge.ts'
import { GoalDesk } from './goal-desk.ts'

export type GoalsBridge = BridgeOf<typeof goalsBridge>

/**
 * The conditional type handles each member of the union by itself; a plain `Omit` over the union
 * would keep just the keys that its members share.
 */
type WithoutCreator<Control> = Control extends unknown ? Omit<Control, 'creatorId'> : never

export type GoalSetDesk = GoalDesk<GoalSetStatus, GoalSetControl>
export type SubscriptionDesk = GoalDesk<SubscriptionGoalStatus, WithoutCreator<SubscriptionGoalControl>>

export const notSaved = 'That change was not saved.'

export function createGoalSetDesk(bridge: GoalsBridge, creator: () => string): GoalSetDesk {
  return new GoalDesk({
    creator,
    load: bridge.goalSetStatus,
    act: bridge.goalSetControl,
    notDone: notSaved,
    notLoaded: 'Your goals could not be loaded. They were not changed; reopen this section to try again.',
  })
}

export function createSubscriptionDesk(bridge: GoalsBridge, creator: () => string): SubscriptionDesk {
  return new GoalDesk({
    creator,
    load: bridge.subscriptionGoalStatus,
    // `creatorId` comes after the spread, so the creator that the desk passes wins over anything
    // in the control.
    act: (creatorId, control) => bridge.subscriptionGoalControl({ ...control, creatorId } as SubscriptionGoalControl),
    notDone: notSaved,
    notLoaded: 'Could not load the saved total. Existing data is kept; reopen these controls to try again.',
  })
}
