import type { Module } from '../../core/service-contract.ts'
import type { WidgetModules } from '../../overlay-studio/main/index.ts'

/** The switch of the community goal, on which every goal depends. */
export function goalModule({ list }: Pick<WidgetModules, 'list'>): Module | undefined {
  return list.find(({ id }) => id === 'goal')
}
