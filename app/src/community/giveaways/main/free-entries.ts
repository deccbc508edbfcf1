/*
 * Hands the free entry reveals in each alert answer to a receiver and puts the draws it publishes
 * on the giveaway stage. Whether giveaways are on and the wheel is wanted is read anew for each
 * answer.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { FreeGiveawayRevealReceiver } from '../free-giveaway-reveal.ts'
import { shownName } from '../giveaway-answers.ts'
import type { GiveawayStage } from './giveaway-stage.ts'

export interface FreeEntryOptions {
  modules: Pick<WidgetModules, 'moduleEnabledLocal' | 'isSwitchedOff'>
  alerts: Pick<Alerts, 'heard'>
}

/** Shows whom the service has drawn from a public free entry. It tells of them with the alerts. */
export function showFreeEntries(
  { serviceClock }: Pick<Core, 'serviceClock'>,
  stage: GiveawayStage,
  { modules, alerts }: FreeEntryOptions,
): void {
  const freeEntries = new FreeGiveawayRevealReceiver({
    now: () => serviceClock.now(),
    publish({ entrants, winner, eligibleCount, celebration }) {
      // With `freeEntry` set, the stage keeps its banner and open entries; a draw without it ends
      // both.
      stage.draw({
        entrants: entrants.map(shownName),
        winner: shownName(winner),
        freeEntry: { publicFreeEntry: true, eligibleCount, celebration },
      })
    },
  })
  alerts.heard.add(({ creatorId, answer: { freeEntryReveals } }) => {
    // The flag goes along with each reveal instead of ending the loop, so the receiver hears of
    // reveals while giveaways are off, too.
    const enabled = modules.moduleEnabledLocal('giveaways') && !stage.isUnwanted
    for (const reveal of Array.isArray(freeEntryReveals) ? freeEntryReveals : []) {
      freeEntries.receive(creatorId, reveal, enabled)
    }
  })
}
