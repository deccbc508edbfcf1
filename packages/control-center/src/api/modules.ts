/*
 * Lets a creator turn features on and off, guarded in two ways. The request handler first compares
 * the revision the client last saw with the stored one, and then refuses a switch that would cut
 * off something still running, such as an open giveaway. A switch that passes replaces the
 * module's whole record in the creator's list. Asked without an id, the same endpoint just returns
 * the list.
 */
import { randomUUID } from 'node:crypto'
import { askedChoice, askedFlag, askedText } from '../asked.ts'
import { MODULE_IDS, type ModuleId, record, type WidgetModulePreference } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'
import type { Feeds } from '../stream/feeds.ts'
import { roundState } from '../stream/giveaway-round.ts'

export function switchModule(creator: Creator, id: ModuleId, enabled: boolean): void {
  // The new revision makes every revision handed out for this module earlier stale, which is what
  // the handler's comparison relies on.
  const changed: WidgetModulePreference = { id, enabled, revision: randomUUID(), changedAt: new Date().toISOString() }
  creator.modules = creator.modules.map((module) => (module.id === id ? changed : module))
}

/** Why a feature can't be switched just now. */
function hindrance({ set }: Creator, feeds: Feeds, id: ModuleId, enabled: boolean): string | undefined {
  if (id === 'crowdrace' && enabled) return 'Crowd Race is not available yet.'
  // Without a closing time this becomes NaN, and NaN > Date.now() is false, so a creator with no
  // drop is not held back.
  const dropEnds = Number(record(set.alerts?.pointDropEntry).closesAt)
  if (id === 'pointgames' && !enabled && dropEnds > Date.now()) return 'Stop the current round first.'
  if (id !== 'giveaways' || enabled) return undefined
  const { giveaway, latestDraw } = roundState(feeds.round, false)
  // The pending draw is checked before the status, since a giveaway that is already closed can
  // still have a winner to wait for.
  if (latestDraw?.outcome === 'pending') return 'Finish the current winner claim window first.'
  return giveaway && giveaway.status !== 'closed' ? 'Close the current giveaway first.' : undefined
}

/** Switches a feature where nothing is under way that needs it. */
export function requestSwitch(creator: Creator, feeds: Feeds, id: ModuleId, enabled: boolean): void {
  const sentence = hindrance(creator, feeds, id, enabled)
  if (sentence) throw new Refusal(409, sentence)
  // Asking for the state a module already has leaves its revision alone, so other open pages are
  // not made stale for nothing.
  if (creator.modules.find((module) => module.id === id)!.enabled !== enabled) switchModule(creator, id, enabled)
}

export function moduleAnswers(service: Service): Answers<'widget-modules'> {
  return {
    'widget-modules'(asked, { creator, feeds }) {
      if (asked.id === undefined) return { modules: creator.modules }
      const id = askedChoice(asked, 'id', MODULE_IDS)
      const enabled = askedFlag(asked, 'enabled')
      const current = creator.modules.find((module) => module.id === id)!
      if (askedText(asked, 'revision', 100) !== current.revision) {
        throw new Refusal(409, 'Module changed elsewhere. Refresh and try again.')
      }
      requestSwitch(creator, feeds, id, enabled)
      service.keep()
      return { modules: creator.modules }
    },
  }
}
