import type { AccountScope, Core } from '../../core/main/index.ts'
import type { ModuleId } from '../../core/service-contract.ts'
import type { WidgetModules } from './widget-modules.ts'

/** The creator, and a feature's switch, under which something was asked for. */
export interface FeatureScope {
  readonly scope: AccountScope
  /** The creator is there and has the feature switched on. */
  readonly on: boolean
  /** Both are as they were. Switched off and on again, a feature does nothing that was asked for before. */
  holds(): boolean
}

export function featureScope(
  core: Pick<Core, 'account'>,
  modules: Pick<WidgetModules, 'list'>,
  feature: ModuleId,
): FeatureScope {
  const switchOf = () => modules.list.find(({ id }) => id === feature)
  const scope = core.account.scope()
  const asked = switchOf()
  const on = scope.creatorId !== '' && asked?.enabled === true
  const isSame = () => switchOf()?.enabled === true && switchOf()?.revision === asked?.revision
  return { scope, on, holds: () => on && scope.current() && isSame() }
}
