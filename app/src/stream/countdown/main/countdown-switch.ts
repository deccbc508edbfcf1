import type { AccountScope, Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'

/** The creator, and the countdown's switch, under which something was asked for. */
export interface CountdownScope {
  readonly scope: AccountScope
  /** The creator is there and has the feature switched on. */
  readonly on: boolean
  /** Both are as they were. Switched off and on again, a countdown shows nothing that was asked for before. */
  holds(): boolean
}

export function countdownScope(core: Pick<Core, 'account'>, modules: Pick<WidgetModules, 'list'>): CountdownScope {
  const switchOf = () => modules.list.find(({ id }) => id === 'countdown')
  const scope = core.account.scope()
  const asked = switchOf()
  const on = scope.creatorId !== '' && asked?.enabled === true
  const isSame = () => switchOf()?.enabled === true && switchOf()?.revision === asked?.revision
  return { scope, on, holds: () => on && scope.current() && isSame() }
}
