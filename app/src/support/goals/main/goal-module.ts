import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'

/** Where the feed stood when counting was asked for, and the switch under which that was. */
export interface GoalStart {
  position: number
  revision: string
}

/** The switch of the community goal, on which every goal depends. */
export function goalModule({ list }: Pick<WidgetModules, 'list'>): WidgetModulePreference | undefined {
  return list.find(({ id }) => id === 'goal')
}
