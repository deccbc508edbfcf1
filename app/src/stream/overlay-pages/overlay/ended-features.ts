import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { Widget } from '../../overlay-widgets/overlay/widget.ts'
import { LIVE_CREATOR, LIVE_MODULES } from '../../overlay-widgets/studio-state.ts'

/**
 * Notices in the app's answers when another creator is in force or a feature is switched off, and lets the widgets drop
 * what they still had of it. An answer may lack either.
 */
export function watchEndedFeatures(drop: NonNullable<Widget['drop']>): (answer: UnknownRecord) => void {
  let creator: unknown
  let known: readonly WidgetModulePreference[] = []

  return (answer) => {
    const next = answer[LIVE_CREATOR] ?? creator
    const isAnother = creator !== undefined && next !== creator
    creator = next
    if (isAnother) {
      drop(() => true)
      known = []
    }

    const modules = answer[LIVE_MODULES] as readonly WidgetModulePreference[] | undefined
    if (!modules) return
    const before = new Map(known.map((module) => [module.id, module]))
    known = modules
    /** Switched off, or off and on again between two answers: then it has another revision. */
    const ended = modules.filter(({ id, enabled, revision }) => {
      const was = before.get(id)
      return was?.enabled !== false && (!enabled || (was !== undefined && was.revision !== revision))
    })
    if (ended.length > 0) drop((feature) => ended.some(({ id }) => id === feature))
  }
}
