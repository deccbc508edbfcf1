/*
 * Listens to alerts, gifts, goals and giveaways, and calls one `celebrate` function when something
 * big happens for the creator who is signed in. Alerts and gifts are recognised by a key in a
 * shared memory, so the same event starts one party. Goals carry no such key: their counts are
 * compared with the previous ones instead.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { Goals } from '../../../support/goals/main/index.ts'
import type { TikTokGifts } from '../../../support/tiktok-gifts/main/index.ts'
import type { Giveaways } from '../../giveaways/main/index.ts'
import {
  alertPartyMoment,
  communityGoalReached,
  directGiftPartyMoment,
  type GoalCounts,
  goalNewlyReached,
  goalReachedCounts,
  PartyMemory,
} from '../tavrin-party.ts'

export interface PartyOptions {
  alerts: Pick<Alerts, 'polled'>
  gifts: Pick<TikTokGifts, 'completed'>
  goals: Goals
  giveaways: Pick<Giveaways, 'provideCrowd'>
  modules: Pick<WidgetModules, 'isSwitchedOff'>
}

/** Lets the crowd celebrate the big moments of a stream, each of them once. */
export function celebrateMoments(
  core: Core,
  { alerts, gifts, goals, giveaways, modules }: PartyOptions,
  celebrate: () => void,
): void {
  const moments = new PartyMemory()
  const isOurs = (creatorId: string) => creatorId === core.account.creatorId

  alerts.polled.moments.add(({ creatorId, event }) => {
    const isMoment = alertPartyMoment(event, Date.now()) !== undefined
    // The memory is asked last, so an event that is too small or belongs to another creator never
    // reaches it. The prefix keeps alert ids and gift receipts apart.
    if (isMoment && isOurs(creatorId) && moments.first(`alert:${creatorId}:${event.id}`)) celebrate()
  })
  gifts.completed.add(({ creatorId, receipt }) => {
    const isMoment = directGiftPartyMoment(receipt, Date.now())
    if (isMoment && isOurs(creatorId) && moments.first(`direct:${creatorId}:${receipt.key}`)) celebrate()
  })

  // Kept for each creator, so a change of profile doesn't compare one creator's goals with
  // another's.
  const reached = new Map<string, GoalCounts>()
  goals.set.add(({ creatorId, state }) => {
    const counts = goalReachedCounts(state.goals)
    const isSeen = isOurs(creatorId) && !modules.isSwitchedOff('goal')
    if (isSeen && goalNewlyReached(reached.get(creatorId), counts)) celebrate()
    // Stored even when no party may start. Otherwise a goal reached while goals are off would look
    // new at the first count after they are switched on.
    reached.set(creatorId, counts)
  })
  // The event brings both states with it, so nothing has to be remembered here.
  goals.subscription.add(({ creatorId, before, after }) => {
    if (isOurs(creatorId) && communityGoalReached(before, after)) celebrate()
  })
  giveaways.provideCrowd(celebrate)
}
