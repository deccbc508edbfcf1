import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { Module, ModuleId } from '../../../base/core/service-contract.ts'
import type { Widget } from '../../overlay-widgets/overlay/widget.ts'
import { LIVE_CREATOR, LIVE_MODULES } from '../../overlay-widgets/studio-state.ts'

/**
 * Notices in the app's answers when another creator is in force or a feature is switched off, and lets the widgets drop
 * what they still had of it. An answer may lack either.
 */
export function watchEndedFeatures(drop: NonNullable<Widget['drop']>): (answer: UnknownRecord) => void {
  let creator: unknown
  let off: readonly ModuleId[] = []

  return (answer) => {
    const next = answer[LIVE_CREATOR] ?? creator
    const isAnother = creator !== undefined && next !== creator
    creator = next
    if (isAnother) drop(() => true)

    const modules = answer[LIVE_MODULES] as readonly Module[] | undefined
    if (!modules) return
    const before = off
    off = modules.filter(({ enabled }) => !enabled).map(({ id }) => id)
    if (off.some((feature) => !before.includes(feature))) drop((feature) => off.includes(feature))
  }
}
